#pragma once

#include <functional>

#include "display/settings.h"
#include "display/stage.h"

namespace qor {

// The root of everything that the program shows. Starts the application when the stage has its real size.
class Qor_BetaSprite : public Container {
public:
    explicit Qor_BetaSprite(std::function<void(Qor_BetaSprite&)> startApplication);

    void _addView(DisplayObject& view) { m_holder.add(view); }
    void _addViewAt(DisplayObject& view, int) { _addView(view); }  // the index is ignored
    void _removeView(DisplayObject& view);

    Signal<UncaughtError&> _uncaughtError;  // not emitted in debug and test builds

private:
    void start();
    void onError(UncaughtError& error) { _uncaughtError(error); }

    std::function<void(Qor_BetaSprite&)> m_startApplication;
    Container m_holder;
};

}  // namespace qor

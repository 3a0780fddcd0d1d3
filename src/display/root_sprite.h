#pragma once

#include <functional>

#include "display/settings.h"
#include "display/stage.h"

namespace qor {

// The root of everything that the program shows. It waits until the stage has its real size, initialises
// SettingsMaster, and then starts the application, which adds its views here.
class Qor_BetaSprite : public Container {
public:
    // `startApplication` is called once, when the stage is ready.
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

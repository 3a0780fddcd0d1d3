#pragma once

#include <functional>

#include "display/settings.h"
#include "display/stage.h"

namespace qor {

// The root of everything that the program shows. It waits for the stage's real size, finds out about the
// device and then lets the application begin, whose views it holds from then on.
class Qor_BetaSprite : public Container {
public:
    // `begin` makes the application's context, as the last step of the start.
    explicit Qor_BetaSprite(std::function<void(Qor_BetaSprite&)> begin);

    void _addView(DisplayObject& view) { m_holder.add(view); }
    void _addViewAt(DisplayObject& view, int) { _addView(view); }  // views stack in the order of adding
    void _removeView(DisplayObject& view);

    Signal<UncaughtError&> _uncaughtError;  // what nobody caught; silent while the build doesn't catch it

private:
    void start();
    void onError(UncaughtError& error) { _uncaughtError(error); }

    std::function<void(Qor_BetaSprite&)> m_begin;
    Container m_holder;
};

}  // namespace qor

/*
 * Subscribes to the events of a stage and emits them again through its own signals, so that users
 * of this object needn't subscribe to the stage itself.
 */
#include "display/global_stage.h"

#include "base/errors.h"

namespace qor {

GlobalStage::GlobalStage(Stage* stage) : m_stage(stage) {
    // This check comes before the first subscription, which would dereference the pointer.
    if (!stage) throw ArgumentError("stage is null");
    stage->enterFrame.add(*this, &GlobalStage::onFrame);
    stage->resized.add(*this, &GlobalStage::onResized);
    stage->pointerLeft.add(*this, &GlobalStage::onPointerLeft);
    stage->press.add(*this, &GlobalStage::onPress);
    stage->release.add(*this, &GlobalStage::onRelease);
    stage->move.add(*this, &GlobalStage::onMove);
    stage->click.add(*this, &GlobalStage::onClick);
    stage->touchBegin.add(*this, &GlobalStage::onTouchBegin);
    stage->touchMove.add(*this, &GlobalStage::onTouchMove);
    stage->touchEnd.add(*this, &GlobalStage::onTouchEnd);
    stage->keyDown.add(*this, &GlobalStage::onKeyDown);
    stage->keyUp.add(*this, &GlobalStage::onKeyUp);
}

void GlobalStage::_dispose() {
    detach();
    // From here on the getters return 0 or null and the setters do nothing, because they all check
    // m_stage.
    m_stage = nullptr;
    _onEnterFrame.removeAll();
}

void GlobalStage::_setFrameRate(unsigned framesPerSecond) {
    // This changes the rate of the stage itself, and so of everything on it.
    if (m_stage) m_stage->frameRate = framesPerSecond;
}

void GlobalStage::_setStageFocus(Interactive* object) {
    if (m_stage) m_stage->input.focus(object);
}

}  // namespace qor

#include "stage/animation.h"

#include "base/angles.h"
#include "stage/gstage.h"

namespace qor {

struct Animation::Part : Render {
    Part(Animation& of, const ComplexElement& settings, std::shared_ptr<const RenderPrototype> picture)
        : Render(std::move(picture)), animation(of), look(settings), shift(settings.shift) {}
    void ended() { animation.partEnded(*this); }

    Animation& animation;
    const ComplexElement& look;
    IntPoint shift;
};

Animation::Animation(Gstage& stage, const AnimationSettings& settings, StageLayer layer, IntPoint at,
                     double angle, std::string_view color)
    : m_stage(stage), m_settings(settings), m_position(at) {
    const std::vector<ComplexElement>& elements = settings.elements;
    if (settings.anyOne)
        place(elements[screenDice().between(0, static_cast<int>(elements.size()) - 1)], layer, color);
    else
        for (const ComplexElement& element : elements) place(element, layer, color);
    _setAngle(angle);
    _setPosition(at);
    if (settings.burns) stage._burn(at);
}

Animation::~Animation() { invalidate(); }

void Animation::detach() {
    _remove();
    Releasable::detach();
}

void Animation::place(const ComplexElement& look, StageLayer layer, std::string_view color) {
    const Quality& quality = m_stage._getQuality();
    if (!quality._getShowedGraphics(look.kind)) return;
    RenderManager& pictures = m_stage._getPictures();
    Own<Part> part = make<Part>(*this, look, pictures._getRenderPrototype(look.picture, color));
    part->_setRegistrationPoint(look.registrationPoint);
    part->_setLoobDefinition(look.loop);
    part->smooth = quality.smooths(look.smooth);
    if (quality._blendMode()) part->blend = look.blend;
    if (look.still) {
        part->gotoAndStop(look.startFrame);
    } else {
        part->gotoAndPlay(look.startFrame);
        pictures._addRenderToUpdating(*part);
        if (m_settings.autoRemove) part->_ended.add(*part, &Part::ended);
    }
    // Where its place among the others depends on y, it must have one.
    part->y = m_position._y + look.shift._y;
    const int own = look.layerDynamic ? layer - m_settings.elements[0].layer + look.layer : look.layer;
    m_stage._addGraphicsContainerToStage(*part, nearestLayer(own));
    m_parts.push_back(std::move(part));
}

void Animation::_setPosition(IntPoint at) {
    m_position = at;
    for (const Own<Part>& part : m_parts) part->moveTo(at + part->shift);
}

void Animation::_setAngle(double bearing) {
    const int step = m_settings.byDegree;
    const double turn = step == 0 ? bearing : static_cast<int>(bearing / step) * step;
    for (const Own<Part>& part : m_parts) {
        if (part->look.turns) part->rotation = turn;
        if (!part->look.orbits) continue;
        const Point across = _angleToPoint(turn - 90), along = _angleToPoint(turn);
        const IntPoint shift = part->look.shift;
        part->shift = {toInt32(across.x * shift._x + along.x * shift._y),
                       toInt32(across.y * shift._x + along.y * shift._y)};
    }
    _setPosition(m_position);
}

void Animation::_setScale(double x, double y) {
    for (const Own<Part>& part : m_parts)
        if (part->look.stretches) {
            part->scaleX = x;
            part->scaleY = y;
        }
}

void Animation::_skipAllLoopsOnTimeLine(int loop) {
    for (const Own<Part>& part : m_parts) part->goContinualPlayInAdvacedLoop(m_settings.loopIndexs[loop]);
}

void Animation::_finish() {
    if (_getTotalLoop() == 0)
        _remove();
    else
        _skipAllLoopsOnTimeLine(_getTotalLoop() - 1);
}

void Animation::_breakOff() {
    if (_getTotalLoop() == 0) return _remove();
    for (const Own<Part>& part : m_parts) part->goToSegment(m_settings.loopIndexs.back() + 1);
}

void Animation::_remove() { m_parts.clear(); }

void Animation::partEnded(const Part& part) {
    std::erase_if(m_parts, [&](const Own<Part>& own) { return own.get() == &part; });
}

}  // namespace qor

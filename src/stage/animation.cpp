/*
 * Builds an effect from the elements in its settings, each a picture that is placed on the stage
 * separately. The animation keeps one position and angle and derives every picture's place from
 * them. Pictures leave the list when they end or when the owner removes them, and an empty list
 * marks the whole animation as removed.
 */
#include "stage/animation.h"

#include "base/angles.h"
#include "stage/gstage.h"

namespace qor {

// One picture of the animation. `shift` starts as a copy of the configured shift, and _setAngle()
// replaces it for pictures that orbit.
struct Animation::Element : Render {
    Element(Animation& owner, const ComplexElement& look, std::shared_ptr<const RenderPrototype> picture)
        : Render(std::move(picture)), animation(owner), settings(look), shift(look.shift) {}
    // The animation gives up this element during the call, so nothing may use the element
    // afterwards.
    void ended() { animation.removeElement(*this); }

    Animation& animation;
    const ComplexElement& settings;
    IntPoint shift;  // from the animation's position to this picture, in pixels
};

Animation::Animation(Gstage& stage, const AnimationSettings& settings, StageLayer layer, IntPoint at,
                     double angle, std::string_view color)
    : m_stage(stage), m_settings(settings), m_position(at) {
    const std::vector<ComplexElement>& elements = settings.elements;
    // The settings need at least one element here, as there would be nothing to pick from.
    if (settings.showsOneAtRandom)
        addElement(elements[screenRandom().between(0, static_cast<int>(elements.size()) - 1)], layer, color);
    else
        for (const ComplexElement& element : elements) addElement(element, layer, color);
    _setAngle(angle);
    _setPosition(at);
    if (settings.leavesScorchMark) stage._burn(at);
}

Animation::~Animation() { invalidate(); }

void Animation::detach() {
    _remove();
    Releasable::detach();
}

void Animation::addElement(const ComplexElement& settings, StageLayer layer, std::string_view color) {
    const Quality& quality = m_stage._getQuality();
    // A kind that the quality settings hide gets no picture. If this applies to all elements, the
    // animation counts as removed from the start.
    if (!quality._getShowedGraphics(settings.kind)) return;
    RenderManager& pictures = m_stage._getPictures();
    Own<Element> element =
        make<Element>(*this, settings, pictures._getRenderPrototype(settings.picture, color));
    element->_setRegistrationPoint(settings.registrationPoint);
    element->_setLoobDefinition(settings.loop);
    element->smooth = quality.smooths(settings.smooth);
    if (quality._blendMode()) element->blend = settings.blend;
    if (settings.still) {
        element->gotoAndStop(settings.startFrame);
    } else {
        element->gotoAndPlay(settings.startFrame);
        pictures._addRenderToUpdating(*element);
        // Still pictures never get this handler, so they stay until _remove() is called.
        if (m_settings.autoRemove) element->_ended.add(*element, &Element::ended);
    }
    element->y = m_position._y + settings.shift._y;  // set y first: _addGraphicsContainerToStage sorts by it
    // A relative layer keeps its distance from the first configured element. With `layer` 10, a
    // first element on 4 and this one on 6, the result is 12.
    const int ownLayer =
        settings.layerIsRelative ? layer - m_settings.elements[0].layer + settings.layer : settings.layer;
    m_stage._addGraphicsContainerToStage(*element, clampLayer(ownLayer));
    m_elements.push_back(std::move(element));
}

void Animation::_setPosition(IntPoint at) {
    m_position = at;
    for (const Own<Element>& element : m_elements) element->moveTo(at + element->shift);
}

void Animation::_setAngle(double bearing) {
    const int step = m_settings.angleStep;
    // Rounds towards zero to a multiple of the step: with step 45, a bearing of 100 becomes 90 and
    // -100 becomes -90.
    const double turn = step == 0 ? bearing : static_cast<int>(bearing / step) * step;
    for (const Own<Element>& element : m_elements) {
        if (element->settings.rotates) element->rotation = turn;
        if (!element->settings.orbits) continue;
        // These serve as the turned x and y axes. With across (0, 1) and along (-1, 0), a shift of
        // (10, 5) becomes (-5, 10). Starting from the configured shift keeps rounding errors from
        // adding up over repeated calls.
        const Point across = _angleToPoint(turn - 90), along = _angleToPoint(turn);
        const IntPoint shift = element->settings.shift;
        element->shift = {toInt32(across.x * shift._x + along.x * shift._y),
                          toInt32(across.y * shift._x + along.y * shift._y)};
    }
    _setPosition(m_position);
}

void Animation::_setScale(double x, double y) {
    for (const Own<Element>& element : m_elements)
        if (element->settings.stretches) {
            element->scaleX = x;
            element->scaleY = y;
        }
}

// `loop` must be less than _getTotalLoop(). If heldSegments is {1, 3}, loop 1 means segment 3.
void Animation::_skipAllLoopsOnTimeLine(int loop) {
    for (const Own<Element>& element : m_elements)
        element->goContinualPlayInAdvacedLoop(m_settings.heldSegments[loop]);
}

void Animation::_finish() {
    if (_getTotalLoop() == 0)
        _remove();
    else
        _skipAllLoopsOnTimeLine(_getTotalLoop() - 1);
}

// If heldSegments is {1, 3}, this jumps to segment 4, whereas _finish() lets the current segment
// play out.
void Animation::_breakOff() {
    if (_getTotalLoop() == 0) return _remove();
    for (const Own<Element>& element : m_elements) element->goToSegment(m_settings.heldSegments.back() + 1);
}

void Animation::_remove() { m_elements.clear(); }

void Animation::removeElement(const Element& element) {
    std::erase_if(m_elements, [&](const Own<Element>& own) { return own.get() == &element; });
}

}  // namespace qor

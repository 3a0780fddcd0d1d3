#pragma once

#include <functional>

#include "base/maths.h"
#include "display/display_object.h"
#include "stage/pictures/render_loop.h"
#include "stage/pictures/render_prototype.h"

namespace qor {

class RenderManager;

// Generates random numbers for pictures and sounds. The simulation has its own generator.
Random& screenRandom();

// Plays the frames of a picture, one per tick. Handlers of `_ended` may destroy the Render.
class Render : public DisplayObject {
public:
    explicit Render(std::shared_ptr<const RenderPrototype> prototype);
    ~Render() override;
    void detach() override;

    bool smooth = false;  // smooths the picture when it is scaled or rotated

    // Emitted when the animation reaches its end, and in every tick while it stays there.
    Signal<> _ended;
    // Runs the callback at the first frame of the list, then at the second, and so on. After the last frame,
    // the list starts again.
    void _setCallBackWhenRenderOnFrame(std::function<void()> callback, std::vector<int> frames);

    void _setLoobDefinition(RenderLoopDefinition loop) { m_loop = std::move(loop); }
    // Sets which point of the picture lies at this object's position, as a fraction of the picture's size:
    // {0.5, 0.5} is the centre.
    void _setRegistrationPoint(Point fraction);

    void play() { m_playing = 1; }
    void stop() { m_playing = 0; }
    void gotoAndStop(int frame);
    void gotoAndPlay(int frame);
    void gotoAndPlayRandomFrame();
    // The segments from 0 to `segment` no longer repeat, but still play to their end.
    void goContinualPlayInAdvacedLoop(int segment) { m_loop._removeLoopFromToIndex(0, segment); }

    void goToSegment(int segment) {
        m_loop._startSegment(segment);
        m_current = m_loop._getStartLoop();
    }

    int currentFrame() const { return m_current; }
    int totalFrames() const { return m_prototype->totalFrames(); }
    const RenderPrototype& prototype() const { return *m_prototype; }

    void _update();  // called by RenderManager in each tick

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

private:
    friend class RenderManager;

    void goTo(int frame);
    void followLoop();
    void followSegments();

    std::shared_ptr<const RenderPrototype> m_prototype;
    RenderManager* m_updater = nullptr;  // calls _update; null if this object isn't updated
    size_t m_updateIndex = 0;            // this object's index in m_updater's list
    Point m_topLeft;                     // the frame's top left corner, relative to the object's position
    RenderLoopDefinition m_loop;
    int m_current = 1;  // while playing, the frame that is shown in the next tick
    int m_shown = 1;
    int m_playing = 1;

    std::function<void()> m_callback;
    std::vector<int> m_callbackFrames;
    size_t m_nextCallback = 0;  // index in m_callbackFrames
};

}  // namespace qor

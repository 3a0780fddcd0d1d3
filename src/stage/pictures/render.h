#pragma once

#include <functional>

#include "base/maths.h"
#include "display/display_object.h"
#include "stage/pictures/render_loop.h"
#include "stage/pictures/render_prototype.h"

namespace qor {

class RenderManager;

// Chance for what is only seen or heard; the battle's own dice are none of the screen's business.
Random& screenDice();

// Plays the frames of a picture, one for each tick of the battle. Let go like any display object, also in its
// own signals.
class Render : public DisplayObject {
public:
    explicit Render(std::shared_ptr<const RenderPrototype> prototype);
    ~Render() override;
    void detach() override;

    bool smooth = false;  // when scaled or turned

    Signal<> _ended;  // RenderLoopDefinition says when; once it has ended, at each further tick
    // Calls when the first of these frames is reached, then the next one, and so on from the first again.
    void _setCallBackWhenRenderOnFrame(std::function<void()> call, std::vector<int> frames);

    void _setLoobDefinition(RenderLoopDefinition loop) { m_loop = std::move(loop); }
    // Another origin than the picture's own, in parts of its size: {0.5, 0.5} is the centre.
    void _setRegistrationPoint(Point part);

    void play() { m_playing = 1; }
    void stop() { m_playing = 0; }
    void gotoAndStop(int frame);
    void gotoAndPlay(int frame);
    void gotoAndPlayRandomFrame();
    // Lets the segments up to this one run out.
    void goContinualPlayInAdvacedLoop(int segment) { m_loop._removeLoopFromToIndex(0, segment); }

    void goToSegment(int segment) {
        m_loop._startSegment(segment);
        m_current = m_loop._getStartLoop();
    }

    int currentFrame() const { return m_current; }
    int totalFrames() const { return m_prototype->totalFrames(); }
    const RenderPrototype& prototype() const { return *m_prototype; }

    void _update();  // one tick; RenderManager does it

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

private:
    friend class RenderManager;

    void goTo(int frame);
    void followLoop();
    void followSegments();

    std::shared_ptr<const RenderPrototype> m_prototype;
    RenderManager* m_updating = nullptr;  // who moves it on
    size_t m_place = 0;                   // in its list
    Point m_corner;
    RenderLoopDefinition m_loop;
    int m_current = 1;  // the next frame, while playing
    int m_shown = 1;
    int m_playing = 1;

    std::function<void()> m_frameReached;
    std::vector<int> m_frames;  // that it is called at
    size_t m_nextFrame = 0;
};

}  // namespace qor

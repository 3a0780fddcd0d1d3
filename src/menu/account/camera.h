#pragma once

#include <sys/types.h>

#include <memory>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

// Records from the player's camera through GStreamer's command-line program. The picture stays black if that
// program or the camera is missing.
class Camera {
public:
    static constexpr int SIZE = 400;

    Camera();
    ~Camera();
    Camera(const Camera&) = delete;

    void update();  // call once a frame
    bool hasPicture() const { return m_hasPicture; }
    const std::shared_ptr<BitmapData> picture = std::make_shared<BitmapData>(SIZE, SIZE);

private:
    pid_t m_process = 0;
    int m_pipe = -1;
    std::vector<uint8_t> m_nextFrame = std::vector<uint8_t>(SIZE * SIZE * 4);
    size_t m_received = 0;  // bytes of `m_nextFrame`
    bool m_hasPicture = false;
};

}  // namespace qor

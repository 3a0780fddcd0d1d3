#pragma once

#include <sys/types.h>

#include <memory>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

// The player's camera, which films as long as this lives. Another program reads it, and is only looked for
// now: without that program, or without a camera, nothing is ever seen.
class Camera {
public:
    static constexpr int SIZE = 400;

    Camera();
    ~Camera();
    Camera(const Camera&) = delete;

    void update();  // once a frame
    bool hasFilmed() const { return m_hasFilmed; }
    const std::shared_ptr<BitmapData> picture = std::make_shared<BitmapData>(SIZE, SIZE);

private:
    pid_t m_process = 0;
    int m_films = -1;  // the end of its pipe
    std::vector<uint8_t> m_next = std::vector<uint8_t>(SIZE * SIZE * 4);
    size_t m_received = 0;  // bytes of it
    bool m_hasFilmed = false;
};

}  // namespace qor

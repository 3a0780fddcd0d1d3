#include "sound/sound.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <fstream>
#include <mutex>
#include <thread>

#include "base/errors.h"

namespace qor {
namespace {

class OggFile {
public:
    explicit OggFile(const std::filesystem::path& name) {
        const bool open = ov_fopen(name.c_str(), &m_file) == 0;
        const vorbis_info* const info = open ? ov_info(&m_file, -1) : nullptr;
        if (!info || info->rate != Sound::RATE || info->channels > 2) {
            if (open) ov_clear(&m_file);
            throw DataError(name.string() + " isn't a mono or stereo Ogg Vorbis file at 44.1 kHz");
        }
        channels = info->channels;
        frames = std::max<int64_t>(ov_pcm_total(&m_file, -1), 0);
    }
    ~OggFile() { ov_clear(&m_file); }
    OggFile(const OggFile&) = delete;
    OggFile& operator=(const OggFile&) = delete;

    // Returns the number of decoded frames, or 0 at the end of the file or after an error.
    int64_t read(int16_t* to, int64_t maxFrames) {
        const auto bytes = static_cast<int>(std::min<int64_t>(maxFrames * channels * 2, 1 << 16));
        long done;
        do {
            int section;
            done = ov_read(&m_file, reinterpret_cast<char*>(to), bytes, 0, 2, 1, &section);
        } while (done == OV_HOLE);
        return std::max(done, 0L) / (2 * channels);
    }
    bool restart() { return ov_pcm_seek(&m_file, 0) == 0; }

    int channels = 0;
    int64_t frames = 0;

private:
    OggVorbis_File m_file;
};

// A sound that a background thread decodes while it is playing. `m_samples` is a ring buffer. If the sound is
// repeated, frame numbers continue to grow.
class Stream : public Sound {
public:
    explicit Stream(std::unique_ptr<OggFile> file)
        : Sound(file->channels, file->frames, BUFFER_FRAMES), m_file(std::move(file)) {}

    std::span<const int16_t> next(int64_t frame, int64_t wanted) const override {
        m_played.store(m_returned, std::memory_order_release);
        const int64_t index = m_returned % BUFFER_FRAMES,
                      available = m_decoded.load(std::memory_order_acquire) - m_returned;
        const int64_t count = std::min({wanted, m_frames - frame, available, BUFFER_FRAMES - index});
        m_returned += count;
        return std::span(m_samples).subspan(index * m_channels, count * m_channels);
    }

private:
    static constexpr int64_t BUFFER_FRAMES = 1 << 17;  // three seconds of sound

    void decode(const std::stop_token& stop) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any stopped;
        int64_t done = 0, repetitionStart = 0;  // frame numbers
        while (!stop.stop_requested()) {
            const int64_t index = done % BUFFER_FRAMES,
                          room = BUFFER_FRAMES - (done - m_played.load(std::memory_order_acquire));
            if (room < BUFFER_FRAMES / 2) {
                stopped.wait_for(lock, stop, std::chrono::milliseconds(100), [] { return false; });
                continue;
            }
            const int64_t count =
                m_file->read(&m_samples[index * m_channels], std::min(room, BUFFER_FRAMES - index));
            if (count == 0) {
                // Repeat the sound. Stop if the last repetition gave no samples: the file is damaged.
                if (done == repetitionStart || !m_file->restart()) return;
                repetitionStart = done;
            }
            done += count;
            m_decoded.store(done, std::memory_order_release);
        }
    }

    const std::unique_ptr<OggFile> m_file;
    std::atomic<int64_t> m_decoded = 0;
    mutable std::atomic<int64_t> m_played = 0;  // frames before this number may be overwritten
    mutable int64_t m_returned = 0;             // frames before this number were returned by next()
    std::jthread m_decoder{[this](const std::stop_token& stop) { decode(stop); }};
};

}  // namespace

Sound::Sound(int channels, int64_t frames, int64_t bufferedFrames)
    : m_channels(channels), m_frames(frames), m_samples(bufferedFrames * channels) {}

Sound::Sound(int channels, std::vector<int16_t> samples)
    : m_channels(channels),
      m_frames(static_cast<int64_t>(samples.size()) / channels),
      m_samples(std::move(samples)) {}

std::shared_ptr<const Sound> Sound::read(const std::filesystem::path& name) {
    OggFile file(name);
    std::vector<int16_t> samples(file.frames * file.channels);
    for (int64_t done = 0, more = 1; done < file.frames && more > 0; done += more)
        more = file.read(&samples[done * file.channels], file.frames - done);
    return std::make_shared<const Sound>(file.channels, std::move(samples));
}

std::shared_ptr<const Sound> Sound::stream(const std::filesystem::path& name) {
    return std::make_shared<const Stream>(std::make_unique<OggFile>(name));
}

std::span<const int16_t> Sound::next(int64_t frame, int64_t wanted) const {
    return std::span(m_samples).subspan(frame * m_channels, std::min(wanted, m_frames - frame) * m_channels);
}

bool isSoundFileIntact(const std::filesystem::path& name) {
    std::ifstream file(name, std::ios::binary);
    ogg_sync_state pages;
    ogg_sync_init(&pages);
    ogg_page page;
    int found = 0;
    bool ended = false;
    while (found >= 0 && file) {
        constexpr int step = 1 << 16;
        file.read(ogg_sync_buffer(&pages, step), step);
        ogg_sync_wrote(&pages, static_cast<long>(file.gcount()));
        while ((found = ogg_sync_pageout(&pages, &page)) > 0) ended = ogg_page_eos(&page);
    }
    ogg_sync_clear(&pages);
    return found == 0 && ended;
}

}  // namespace qor

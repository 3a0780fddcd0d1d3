#include "sound/sound.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <fstream>

#include "base/errors.h"

namespace qor {

struct Sound::OggFile {
    explicit OggFile(const std::filesystem::path& name) : open(ov_fopen(name.c_str(), &file) == 0) {}
    ~OggFile() {
        if (open) ov_clear(&file);
    }
    OggFile(const OggFile&) = delete;
    OggFile& operator=(const OggFile&) = delete;

    OggVorbis_File file;
    bool open;
};

Sound::Sound(int channels, int64_t frames)
    : m_channels(channels),
      m_frames(frames),
      m_samples(std::make_unique_for_overwrite<int16_t[]>(frames * channels)) {}

Sound::Sound(int channels, const std::vector<int16_t>& samples)
    : Sound(channels, static_cast<int64_t>(samples.size()) / channels) {
    std::copy_n(samples.begin(), m_frames * channels, m_samples.get());
    m_ready = m_frames;
}

std::shared_ptr<Sound> Sound::prepare(OggFile& ogg, const std::filesystem::path& name) {
    const vorbis_info* info = ogg.open ? ov_info(&ogg.file, -1) : nullptr;
    if (!info || info->rate != RATE || info->channels > 2)
        throw DataError(name.string() + " is no sound of one or two channels at 44.1 kHz");
    return std::shared_ptr<Sound>(
        new Sound(info->channels, std::max<int64_t>(ov_pcm_total(&ogg.file, -1), 0)));
}

std::shared_ptr<const Sound> Sound::read(const std::filesystem::path& name) {
    OggFile ogg(name);
    const std::shared_ptr<Sound> sound = prepare(ogg, name);
    sound->decode(ogg, {});
    return sound;
}

std::shared_ptr<const Sound> Sound::stream(const std::filesystem::path& name) {
    auto ogg = std::make_unique<OggFile>(name);
    const std::shared_ptr<Sound> sound = prepare(*ogg, name);
    sound->m_decoder = std::jthread([self = sound.get(), file = std::move(ogg)](const std::stop_token& stop) {
        self->decode(*file, stop);
    });
    return sound;
}

void Sound::decode(OggFile& ogg, const std::stop_token& stop) {
    int64_t done = 0;
    while (done < m_frames && !stop.stop_requested()) {
        char* rest = reinterpret_cast<char*>(&m_samples[done * m_channels]);
        const int64_t room = std::min<int64_t>((m_frames - done) * m_channels * 2, 1 << 16);
        int section;
        const long bytes = ov_read(&ogg.file, rest, static_cast<int>(room), 0, 2, 1, &section);
        if (bytes == OV_HOLE) continue;
        if (bytes <= 0) break;
        done += bytes / (2 * m_channels);
        m_ready.store(done, std::memory_order_release);
    }
    std::fill(&m_samples[done * m_channels], &m_samples[m_frames * m_channels], 0);
    m_ready.store(m_frames, std::memory_order_release);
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

#pragma once

#include <vorbis/vorbisenc.h>

#include <fstream>
#include <string>
#include <vector>

namespace qor {

// Writes sound in two channels at the mixer's rate to an Ogg file.
class OggWriter {
public:
    explicit OggWriter(const std::string& file);  // throws DataError when it can't be written
    ~OggWriter();
    OggWriter(const OggWriter&) = delete;
    OggWriter& operator=(const OggWriter&) = delete;

    void write(const std::vector<float>& leftAndRight);

private:
    void encode();
    void writePages(bool all);

    std::ofstream m_file;
    vorbis_info m_info;
    vorbis_comment m_comment;
    vorbis_dsp_state m_encoder;
    vorbis_block m_block;
    ogg_stream_state m_stream;
};

}  // namespace qor

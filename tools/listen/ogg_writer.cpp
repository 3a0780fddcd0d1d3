/*
 * Encodes sound as Vorbis and packs it into an Ogg stream. Samples go into the encoder, encode()
 * turns its finished blocks into packets, and writePages() writes the pages that the packets fill.
 * The file is complete only after the destructor, which ends the stream.
 */
#include "tools/listen/ogg_writer.h"

#include "base/errors.h"
#include "sound/sound.h"

namespace qor {

OggWriter::OggWriter(const std::string& file) : m_file(file, std::ios::binary) {
    if (!m_file) throw DataError(file + " can't be written");
    constexpr float QUALITY = 0.6f;
    vorbis_info_init(&m_info);
    vorbis_encode_init_vbr(&m_info, 2, Sound::RATE, QUALITY);
    vorbis_comment_init(&m_comment);
    vorbis_analysis_init(&m_encoder, &m_info);
    vorbis_block_init(&m_encoder, &m_block);
    ogg_stream_init(&m_stream, 1);

    ogg_packet headers[3];
    vorbis_analysis_headerout(&m_encoder, &m_comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers) ogg_stream_packetin(&m_stream, &header);
    // The headers are flushed so that the sound starts on a page of its own, as Ogg Vorbis
    // requires.
    writePages(true);
}

OggWriter::~OggWriter() {
    // Zero frames mark the end, so that encode() gets the remaining blocks. The states are cleared
    // afterwards, each before the one it was built on.
    vorbis_analysis_wrote(&m_encoder, 0);
    encode();
    writePages(true);
    ogg_stream_clear(&m_stream);
    vorbis_block_clear(&m_block);
    vorbis_dsp_clear(&m_encoder);
    vorbis_comment_clear(&m_comment);
    vorbis_info_clear(&m_info);
}

void OggWriter::write(const std::vector<float>& leftAndRight) {
    const int frames = static_cast<int>(leftAndRight.size() / 2);
    if (frames == 0) return;  // to the encoder it would be the end
    float** channels = vorbis_analysis_buffer(&m_encoder, frames);
    // Splits the alternating samples by channel: value 5 goes to channel 1, frame 2.
    for (int i = 0; i < 2 * frames; ++i) channels[i % 2][i / 2] = leftAndRight[i];
    vorbis_analysis_wrote(&m_encoder, frames);
    encode();
}

void OggWriter::encode() {
    ogg_packet packet;
    while (vorbis_analysis_blockout(&m_encoder, &m_block) == 1) {
        vorbis_analysis(&m_block, nullptr);
        vorbis_bitrate_addblock(&m_block);
        while (vorbis_bitrate_flushpacket(&m_encoder, &packet)) ogg_stream_packetin(&m_stream, &packet);
    }
    writePages(false);
}

void OggWriter::writePages(bool all) {
    ogg_page page;
    // ogg_stream_pageout() gives a page only when enough data has gathered; ogg_stream_flush()
    // also gives a partly filled one.
    while (all ? ogg_stream_flush(&m_stream, &page) : ogg_stream_pageout(&m_stream, &page)) {
        m_file.write(reinterpret_cast<const char*>(page.header), page.header_len);
        m_file.write(reinterpret_cast<const char*>(page.body), page.body_len);
    }
}

}  // namespace qor

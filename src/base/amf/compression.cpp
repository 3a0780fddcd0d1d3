/*
 * Packs and unpacks byte blocks with zlib, growing the output step by step when unpacking, so that
 * a small input can't claim more memory than the limit allows.
 */
#include "base/amf/compression.h"

#include <zlib.h>

#include <algorithm>

namespace qor::amf {

Bytes compress(std::span<const uint8_t> bytes) {
    // This is the largest size the result can have. zlib then sets `size` to the real length, to
    // which the buffer is cut.
    uLongf size = compressBound(bytes.size());
    Bytes compressed(size);
    if (::compress(compressed.data(), &size, bytes.data(), bytes.size()) != Z_OK)
        throw Error("zlib can't compress " + std::to_string(bytes.size()) + " bytes");
    compressed.resize(size);
    return compressed;
}

Bytes decompress(std::span<const uint8_t> compressed, size_t limit) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw Error("zlib can't start");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    stream.next_in = const_cast<uint8_t*>(compressed.data());
    stream.avail_in = static_cast<uInt>(compressed.size());

    Bytes bytes;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        const size_t done = bytes.size();
        if (done > limit) throw DataError("compressed data exceed " + std::to_string(limit) + " bytes");
        // The buffer doubles up to one byte more than the limit, and that byte reveals data that
        // are too long. With a limit of 10000, the sizes are 4096, 8192 and 10001.
        bytes.resize(std::min(limit + 1, std::max<size_t>(2 * done, 4096)));
        stream.next_out = bytes.data() + done;
        stream.avail_out = static_cast<uInt>(bytes.size() - done);
        result = inflate(&stream, Z_NO_FLUSH);
        bytes.resize(bytes.size() - stream.avail_out);
        // Input that breaks off also ends here, because inflate reports an error once it can make
        // no progress.
        if (result != Z_OK && result != Z_STREAM_END) throw DataError("compressed data are damaged");
    }
    if (bytes.size() > limit) throw DataError("compressed data exceed " + std::to_string(limit) + " bytes");
    return bytes;
}

}  // namespace qor::amf

/*
 * Packs bytes into a zlib stream and unpacks them again, with a limit on the unpacked size.
 */
#include "base/amf/zip.h"

#include <zlib.h>

#include <algorithm>

namespace qor::amf {

Bytes pack(std::span<const uint8_t> bytes) {
    // This is the largest size that zlib can need for the input. compress() replaces it by the
    // real size, to which the buffer is then cut.
    uLongf size = compressBound(bytes.size());
    Bytes packed(size);
    if (compress(packed.data(), &size, bytes.data(), bytes.size()) != Z_OK)
        throw Error("zlib can't pack " + std::to_string(bytes.size()) + " bytes");
    packed.resize(size);
    return packed;
}

Bytes unpack(std::span<const uint8_t> packed, size_t limit) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw Error("zlib can't start");
    // Calls inflateEnd() on every way out, including the exceptions below.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    stream.next_in = const_cast<uint8_t*>(packed.data());
    stream.avail_in = static_cast<uInt>(packed.size());

    // The output grows with what has come, never by what the data claim.
    Bytes bytes;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        const size_t done = bytes.size();
        if (done > limit) throw DataError("packed data of more than " + std::to_string(limit) + " bytes");
        // The buffer doubles, but ends one byte above the limit to reveal data that are too long.
        // With a limit of 10,000 it grows to 4096, 8192 and 10,001 bytes.
        bytes.resize(std::min(limit + 1, std::max<size_t>(2 * done, 4096)));
        stream.next_out = bytes.data() + done;
        stream.avail_out = static_cast<uInt>(bytes.size() - done);
        result = inflate(&stream, Z_NO_FLUSH);
        bytes.resize(bytes.size() - stream.avail_out);
        // Input that ends too early also gets here: inflate() can't progress and returns
        // Z_BUF_ERROR.
        if (result != Z_OK && result != Z_STREAM_END) throw DataError("packed data are damaged");
    }
    // The stream can end exactly with the extra byte, and then the check in the loop doesn't run
    // again.
    if (bytes.size() > limit) throw DataError("packed data of more than " + std::to_string(limit) + " bytes");
    return bytes;
}

}  // namespace qor::amf

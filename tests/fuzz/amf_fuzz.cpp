// Reads random bytes as serialized objects. They must be read or refused, and stay the same when written
// again.
#include <cstdio>
#include <cstdlib>

#include "base/amf/compression.h"
#include "base/amf/fields.h"
#include "base/amf/remoting.h"

namespace qor::amf {
namespace {

// A record with a field of each type.
struct Sample : Record {
    // The fields have no names in the data, so write and read must handle them in the same order
    // and with matching types.
    void write(Output& out) const override {
        out.writeObjects(m_parts);
        out.writeObject(m_next);
        out.writeText(m_name);
        out.writeFloat(m_size);
        out.writeBool(m_flag);
        _serializeVectorOfBools(m_flags, out);
        out.writeValue(m_rest);
    }
    void read(Input& in) override {
        // Accepts objects of any registered class, so a Sample can contain further samples as well
        // as plain objects.
        m_parts = in.readObjects<Object>();
        m_next = in.readOptional<Sample>();
        m_name = in.readText();
        m_size = in.readFloat();
        m_flag = in.readBool();
        m_flags = _deserializeVectorOfBools(in);
        m_rest = in.readValue();
    }
    std::vector<std::shared_ptr<Object>> m_parts;
    std::shared_ptr<Sample> m_next;
    std::string m_name;
    float m_size = 0;
    bool m_flag = false;
    std::vector<bool> m_flags;
    Value m_rest;
};

// Lists its fields once, by name; as they are passed by reference, the same list can serve for
// reading and writing.
struct Plain : NamedRecord {
    void members(Members& members) override {
        members("a", m_flag);
        members("b", m_count);
        members("c", m_size);
        members("d", m_name);
        members("e", m_next);
        members("f", m_rest);
    }
    bool m_flag = false;
    int m_count = 0;
    double m_size = 0;
    std::string m_name;
    std::shared_ptr<Plain> m_next;
    Value m_rest;
};

// Aborts instead of throwing: the fuzzer reports an abort, while a DataError would pass as refused
// input.
void require(bool holds, const char* what) {
    if (holds) return;
    std::fprintf(stderr, "%s\n", what);
    std::abort();
}

void tryValues(std::span<const uint8_t> data) {
    Input in(data);
    while (in.bytesLeft() > 0) {
        const Value value = in.readValue();
        // The comparison starts from these bytes and not from the input, because the same value
        // may be encoded in more than one way.
        const Bytes written = toBytes(value);
        Input again(written);
        const Value copied = again.readValue();
        require(again.bytesLeft() == 0, "a written value has bytes left over");
        require(toBytes(copied) == written, "a value changes when it is written and read");
    }
}

// Compares only lengths: what the packet writes must be used up completely when it is read again.
void tryPacket(std::span<const uint8_t> data) {
    Input in(data);
    Packet packet;
    packet.read(in);
    Output out;
    packet.write(out);
    Input again(out.bytes());
    packet.read(again);
    require(again.bytesLeft() == 0, "a written packet has bytes left over");
}

void tryPacked(std::span<const uint8_t> data) {
    const Bytes bytes = decompress(data, MAX_PEER_DATA);
    require(bytes.size() <= MAX_PEER_DATA, "more was unpacked than allowed");
    // Compares the unpacked bytes, as another packer may have produced different packed data for
    // the same content.
    require(decompress(compress(bytes), MAX_PEER_DATA) == bytes, "bytes change when they are packed");
    tryValues(bytes);
}

}  // namespace
}  // namespace qor::amf

// The first byte selects the function that reads the rest.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace qor::amf;
    // The fuzzer calls this function many times in one process, but the classes may be registered
    // only at the first call.
    static const bool ready = [] {
        aliases().add<Sample>("S", "Sample");
        aliases().add<Plain>("P", "Plain");
        return true;
    }();
    // Without the check for 0, the first byte wouldn't exist and size - 1 would wrap round to a
    // huge number.
    if (!ready || size == 0) return 0;
    const std::span<const uint8_t> rest(data + 1, size - 1);
    try {
        // Of the 256 possible first bytes, 32 select packets, 32 packed data and 192 plain values;
        // 9, for example, gives 1 and selects packed data.
        if (data[0] % 8 == 0)
            tryPacket(rest);
        else if (data[0] % 8 == 1)
            tryPacked(rest);
        else
            tryValues(rest);
    } catch (const qor::DataError&) {
    }
    return 0;
}

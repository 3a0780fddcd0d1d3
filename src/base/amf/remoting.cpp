/*
 * Writes and reads packets of headers and messages, whose values are stored in AMF 0 behind their
 * size. writeAmf0() handles simple values and plain arrays itself and passes everything else to
 * the AMF 3 writer behind the marker 0x11. readAmf0() accepts more types than writeAmf0()
 * produces, such as AMF 0 objects and dates. It calls itself for nested values, directly or
 * through readNamed(), and both pass the depth on.
 */
#include "base/amf/remoting.h"

namespace qor::amf {
namespace {

// Every level of nesting is a recursive call, so this bounds the use of the stack. The outermost
// value has depth 0, and a value at depth 101 is refused.
constexpr int MAX_DEPTH = 100;

void writeAmf0(Output& out, const Value& value) {
    if (value.isNumber()) {
        out.writeByte(0x00);
        // An int comes back from readAmf0() as a double, so receivers should use toInt() or
        // toReal() instead of testing for an int.
        out.writeDouble(value.toReal());
    } else if (const bool* flag = std::get_if<bool>(&value.data())) {
        out.writeByte(0x01);
        out.writeBool(*flag);
    } else if (const std::string* text = std::get_if<std::string>(&value.data())) {
        // The short form has a 16-bit length, and writeText() throws above it. A text of 65,536
        // bytes therefore gets the marker 0x0C and a 32-bit length.
        const bool isLong = text->size() > 65535;
        out.writeByte(isLong ? 0x0C : 0x02);
        if (!isLong) return out.writeText(*text);
        out.writeUint(static_cast<uint32_t>(text->size()));
        out.writeRaw(text->data(), text->size());
    } else if (value.isNull()) {
        // isNull() is true for both null and undefined, so the comparison tells which marker is
        // right.
        out.writeByte(value == Value(Undefined{}) ? 0x06 : 0x05);
    } else if (const auto array = value.object<Array>(); array && array->named.empty()) {
        // This form has only a count and the items. An array with named members goes to the AMF 3
        // branch below, which keeps the names.
        out.writeByte(0x0A);
        out.writeUint(static_cast<uint32_t>(array->items.size()));
        for (const Value& item : array->items) writeAmf0(out, item);
    } else {
        out.writeByte(0x11);
        out.writeValue(value);
    }
}

Value readAmf0(Input& in, int depth = 0);

// Reads pairs of name and value until an empty name, which must be followed by the end marker
// 0x09. `depth` is the depth of the values, so callers pass their own depth plus 1.
void readNamed(Input& in, NamedValues& named, int depth) {
    for (std::string name = in.readText();; name = in.readText()) {
        if (name.empty()) {
            if (in.readByte() != 0x09) throw DataError("a member has no name");
            return;
        }
        Value value = readAmf0(in, depth);
        named.emplace_back(std::move(name), std::move(value));
    }
}

Value readAmf0(Input& in, int depth) {
    if (depth > MAX_DEPTH) throw DataError("objects are nested too deeply");
    const uint8_t marker = in.readByte();
    switch (marker) {
        case 0x00:
            return in.readDouble();
        case 0x01:
            return in.readBool();
        case 0x02:
            return in.readText();
        case 0x03:
        case 0x10: {
            const auto object = std::make_shared<GenericObject>();
            // Only marker 0x10 has a class name in front of the members. The name is just kept:
            // the result is a GenericObject even if the alias is registered.
            if (marker == 0x10) object->alias = in.readText();
            readNamed(in, object->members, depth + 1);
            return object;
        }
        case 0x05:
            return nullptr;
        case 0x06:
            return Undefined{};
        case 0x08: {
            const auto array = std::make_shared<Array>();
            in.readUint();  // approximate length; an end marker follows the last item
            // All items of this type have names, even if these are numbers. They go to `named`,
            // and `items` stays empty.
            readNamed(in, array->named, depth + 1);
            return array;
        }
        case 0x0A: {
            const auto array = std::make_shared<Array>();
            // The array grows item by item, so the count from the data doesn't decide how much
            // memory is reserved in advance.
            for (uint32_t count = in.readUint(); count > 0; --count)
                array->items.push_back(readAmf0(in, depth + 1));
            return array;
        }
        case 0x0B: {
            const double time = in.readDouble();
            // The two bytes must be consumed although they aren't used, or the next value would be
            // read from the wrong position.
            in.readShort();  // time zone, always 0
            return std::make_shared<Date>(time);
        }
        case 0x0C:
            return in.readUtf8(in.readUint());
        case 0x11:
            // Switches to AMF 3 for this one value. What follows it is AMF 0 again.
            return in.readValue();
        default:
            throw DataError("unknown AMF 0 type " + std::to_string(marker));
    }
}

// Writes the size of a value in bytes, then the value.
void writeSized(Output& out, const Value& value) {
    // The size comes before the value, so the value is first written to a buffer of its own. This
    // Output starts without known texts and objects, so references in the value never point
    // outside it.
    Output body;
    writeAmf0(body, value);
    out.writeUint(static_cast<uint32_t>(body.bytes().size()));
    out.writeRaw(body.bytes().data(), body.bytes().size());
}

Value readSized(Input& in) {
    in.readUint();  // size in bytes; ignored, because some senders don't know it
    return readAmf0(in);
}

}  // namespace

void Packet::write(Output& out) const {
    out.writeShort(static_cast<uint16_t>(version));
    out.writeShort(static_cast<uint16_t>(headers.size()));
    for (const Header& header : headers) {
        out.writeText(header.name);
        out.writeBool(header.mustUnderstand);
        writeSized(out, header.value);
    }
    out.writeShort(static_cast<uint16_t>(messages.size()));
    for (const Message& message : messages) {
        out.writeText(message.target);
        out.writeText(message.response);
        writeSized(out, message.value);
    }
}

// Replaces the whole content, so a reused packet keeps no old headers or messages. If reading
// throws, the packet holds only what was read until then.
void Packet::read(Input& in) {
    *this = {};
    version = in.readShort();
    if (version != 0 && version != 3) throw DataError("unknown packet version " + std::to_string(version));
    for (int count = in.readShort(); count > 0; --count) {
        Header& header = headers.emplace_back();
        header.name = in.readText();
        header.mustUnderstand = in.readBool();
        header.value = readSized(in);
    }
    for (int count = in.readShort(); count > 0; --count) {
        Message& message = messages.emplace_back();
        message.target = in.readText();
        message.response = in.readText();
        message.value = readSized(in);
    }
}

}  // namespace qor::amf

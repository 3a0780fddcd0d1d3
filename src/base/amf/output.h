#pragma once

#include <functional>
#include <map>
#include <string_view>
#include <type_traits>
#include <unordered_map>

#include "base/amf/value.h"

namespace qor::amf {

// Writes numbers, texts and AMF values in big-endian order. Texts and objects that an AMF value contains
// several times are only written once, then as references.
class Output {
public:
    const Bytes& bytes() const { return m_bytes; }
    Bytes take() { return std::move(m_bytes); }

    void writeByte(uint8_t value) { m_bytes.push_back(value); }
    void writeBool(bool value) { writeByte(value); }
    void writeInt(int32_t value) { writeUint(static_cast<uint32_t>(value)); }
    void writeShort(uint16_t value);
    void writeUint(uint32_t value);
    void writeLong(uint64_t value);
    void writeFloat(float value);
    void writeDouble(double value);
    void writeText(std::string_view text);  // throws ArgumentError above 65,535 bytes
    void writeRaw(const void* data, size_t size);

    void writeValue(const Value& value);

    // These functions write an object, or null. Repeated objects are recognised by their address. So if no
    // shared_ptr holds an object, don't move or destroy it before the outermost value has been written.
    template <class T>
    void writeObject(const std::shared_ptr<T>& object) {
        if (object) m_kept.push_back(object);
        writeObject(object.get());
    }
    template <class T>
    void writeObject(const std::unique_ptr<T>& object) {
        writeObject(object.get());
    }
    template <class T>
    void writeObject(const T* object) {
        if constexpr (std::is_convertible_v<const T*, const Object*>)
            writePointer(object);
        else
            writePointer(object ? &dynamic_cast<const Object&>(*object) : nullptr);
    }
    template <class T>
    requires std::is_polymorphic_v<T>
    void writeObject(const T& object) { writeObject(&object); }
    template <class T>
    requires std::is_polymorphic_v<T>
    void writeObject(const T&&) = delete;

    // Writes an int32 count, then the objects.
    template <class List>
    void writeObjects(const List& list) {
        writeInt(static_cast<int32_t>(list.size()));
        for (const auto& object : list) writeObject(object);
    }

private:
    struct Nested;

    void writePointer(const Object* object);
    void writeBody(const Object& object);
    void writeInstance(const Object& object);
    void writeTraits(const std::string& alias, uint8_t flags, const NamedValues& members, size_t sealed);
    void writeNumber29(uint32_t value);
    void writeCount(size_t count);
    void writeShared(std::string_view text);
    void writeNamed(const NamedValues& named, size_t from);

    Bytes m_bytes;
    int m_depth = 0;

    // Strings and classes written so far, with the index that references use.
    std::map<std::string, uint32_t, std::less<>> m_texts;
    std::unordered_map<std::string, uint32_t> m_traits;
    // Objects by address: the index that references to them use, and whether they are completely written.
    std::unordered_map<const void*, std::pair<uint32_t, bool>> m_objects;
    // Keeps written objects alive, so that no new object gets the same address.
    std::vector<std::shared_ptr<const void>> m_kept;
};

}  // namespace qor::amf

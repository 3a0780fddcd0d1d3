/*
 * Encodes numbers, texts and AMF values as big-endian bytes that are appended to m_bytes.
 * writeValue() handles simple values, while writePointer() writes an object's marker and then
 * either a reference or the contents through writeBody(), which comes back to writeValue() for
 * nested values. Repeated texts, classes and objects become indexes into tables that live until
 * the outermost value ends. Input rebuilds these tables while reading, so both sides must add
 * entries in the same order and clear them at the same point.
 */
#include "base/amf/output.h"

#include <bit>

#include "base/amf/record.h"
#include "base/type_name.h"

namespace qor::amf {
namespace {

// Input has the same limit and would refuse values that are nested more deeply.
constexpr int MAX_DEPTH = 100;
constexpr int MIN_INT = -(1 << 28);  // AMF ints have 29 bits; other numbers are written as doubles
constexpr int MAX_INT = (1 << 28) - 1;

}  // namespace

// Counts how deeply values are nested. When the outermost value is complete, the destructor clears the
// reference tables.
struct Output::Nested {
    // Throws before m_depth changes, since the destructor doesn't run if the constructor fails.
    explicit Nested(Output& output) : out(output) {
        if (out.m_depth >= MAX_DEPTH) throw IllegalOperationError("objects are nested too deeply");
        ++out.m_depth;
    }
    // Also runs when an exception passes through, so the next value starts with empty tables.
    // Objects are known by address, and an address may belong to another object by then.
    ~Nested() {
        if (--out.m_depth > 0) return;
        out.m_texts.clear();
        out.m_traits.clear();
        out.m_objects.clear();
        out.m_kept.clear();
    }
    Output& out;
};

void Output::writeShort(uint16_t value) {
    writeByte(static_cast<uint8_t>(value >> 8));
    writeByte(static_cast<uint8_t>(value));
}

void Output::writeUint(uint32_t value) {
    writeShort(static_cast<uint16_t>(value >> 16));
    writeShort(static_cast<uint16_t>(value));
}

void Output::writeFloat(float value) { writeUint(std::bit_cast<uint32_t>(value)); }

void Output::writeLong(uint64_t value) {
    writeUint(static_cast<uint32_t>(value >> 32));
    writeUint(static_cast<uint32_t>(value));
}

void Output::writeDouble(double value) { writeLong(std::bit_cast<uint64_t>(value)); }

void Output::writeText(std::string_view text) {
    // The length is stored in 16 bits and counts bytes, not characters. The check comes first, so
    // a text that is too long leaves no partial output.
    if (text.size() > 65535) throw ArgumentError("a text is longer than 65535 bytes");
    writeShort(static_cast<uint16_t>(text.size()));
    writeRaw(text.data(), text.size());
}

void Output::writeRaw(const void* data, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    m_bytes.insert(m_bytes.end(), bytes, bytes + size);
}

void Output::writeNumber29(uint32_t value) {
    if (value >= 1u << 29) throw ArgumentError("a number has more than 29 bits");
    // The fourth byte holds 8 bits instead of 7, so the shifts here are 22, 15 and 8 rather than
    // multiples of 7. The casts drop the bits that earlier bytes already hold.
    if (value >= 1u << 21) {
        writeByte(static_cast<uint8_t>(value >> 22 | 0x80));
        writeByte(static_cast<uint8_t>(value >> 15 | 0x80));
        writeByte(static_cast<uint8_t>(value >> 8 | 0x80));
        writeByte(static_cast<uint8_t>(value));
        return;
    }
    // Shorter numbers use 7 bits per byte, and the top bit says that more follow. 300 becomes 0x82
    // 0x2C, because 300 >> 7 is 2 and the remainder is 44.
    if (value >= 1u << 14) writeByte(static_cast<uint8_t>(value >> 14 | 0x80));
    if (value >= 1u << 7) writeByte(static_cast<uint8_t>(value >> 7 | 0x80));
    writeByte(value & 0x7F);
}

void Output::writeCount(size_t count) {
    // The low bit marks contents that follow directly, which leaves 28 bits for the count: a count
    // of 3 is written as 7.
    if (count >= 1u << 28) throw ArgumentError("a list or text is too long for AMF");
    writeNumber29(static_cast<uint32_t>(count) << 1 | 1);
}

void Output::writeShared(std::string_view text) {
    if (!text.empty()) {  // AMF has no references to the empty string
        const auto found = m_texts.find(text);
        // An even number is a reference: the text with index 1 is written as 2.
        if (found != m_texts.end()) return writeNumber29(found->second << 1);
        // The index is the number of texts stored before this one, which is also its position in
        // Input's table.
        m_texts.emplace(text, static_cast<uint32_t>(m_texts.size()));
    }
    writeCount(text.size());
    writeRaw(text.data(), text.size());
}

void Output::writeValue(const Value& value) {
    if (const auto* object = std::get_if<std::shared_ptr<Object>>(&value.data())) return writeObject(*object);
    const Nested nested(*this);
    struct Write {
        Output& out;
        void operator()(std::nullptr_t) const { out.writeByte(0x01); }
        void operator()(Undefined) const { out.writeByte(0x00); }
        void operator()(bool flag) const { out.writeByte(flag ? 0x03 : 0x02); }
        void operator()(int number) const {
            // A number such as 268435456 (1 << 28) doesn't fit, so it is read back as a double,
            // not as an int.
            if (number < MIN_INT || number > MAX_INT) return (*this)(static_cast<double>(number));
            out.writeByte(0x04);
            // Keeps the low 29 bits of the two's complement, so -1 becomes 0x1FFFFFFF. Input
            // extends the sign again.
            out.writeNumber29(static_cast<uint32_t>(number) & 0x1FFFFFFF);
        }
        void operator()(double real) const {
            out.writeByte(0x05);
            out.writeDouble(real);
        }
        void operator()(const std::string& text) const {
            out.writeByte(0x06);
            out.writeShared(text);
        }
        // Never called, because objects have returned above, but std::visit needs an overload for
        // each alternative.
        void operator()(const std::shared_ptr<Object>&) const {}
    };
    std::visit(Write{*this}, value.data());
}

void Output::writePointer(const Object* object) {
    const Nested nested(*this);
    if (!object) return writeByte(0x01);
    // The marker is written for references, too, because Input reads it before it can tell a
    // reference from contents.
    writeByte(object->marker());

    // Gives the address of the complete object, so an object that is reached through different
    // base classes is still recognized as the same one.
    const void* address = dynamic_cast<const void*>(object);
    // Gives the object its index before its contents are written, as Input does, so nested objects
    // get higher ones. The flag stays false until the contents are complete.
    const auto [held, isNew] = m_objects.try_emplace(address, static_cast<uint32_t>(m_objects.size()), false);
    if (isNew) {
        writeBody(*object);
        // Looks the entry up again, because nested objects may have been added to the table since
        // `held` was obtained.
        m_objects[address].second = true;
    } else if (held->second.second) {
        writeNumber29(held->second.first << 1);
    } else {
        // The object was found but isn't complete, so it is being written further up the call
        // stack. Input couldn't resolve such a reference either.
        throw IllegalOperationError("an object contains itself");
    }
}

void Output::writeBody(const Object& object) {
    const auto writeNumbers = [this](const auto& vector, auto write) {
        writeCount(vector.items.size());
        writeBool(vector.fixed);
        for (const auto item : vector.items) (this->*write)(item);
    };
    switch (object.marker()) {
        case 0x07:
        case 0x0B: {
            const std::string& text = static_cast<const Xml&>(object).text;
            writeCount(text.size());
            return writeRaw(text.data(), text.size());
        }
        case 0x08:
            // A date has no count, so its head is just the low bit that says it isn't a reference.
            writeNumber29(1);
            return writeDouble(static_cast<const Date&>(object).milliseconds);
        case 0x09: {
            const auto& array = static_cast<const Array&>(object);
            writeCount(array.items.size());
            // Input expects the named members between the count and the items. The empty name that
            // ends them is written even if there are none.
            writeNamed(array.named, 0);
            for (const Value& item : array.items) writeValue(item);
            return;
        }
        case 0x0A:
            return writeInstance(object);
        case 0x0C: {
            const Bytes& bytes = static_cast<const ByteArray&>(object).bytes;
            writeCount(bytes.size());
            return writeRaw(bytes.data(), bytes.size());
        }
        case 0x0D:
            return writeNumbers(static_cast<const IntVector&>(object), &Output::writeInt);
        case 0x0E:
            return writeNumbers(static_cast<const UintVector&>(object), &Output::writeUint);
        case 0x0F:
            return writeNumbers(static_cast<const RealVector&>(object), &Output::writeDouble);
        case 0x10: {
            const auto& vector = static_cast<const ObjectVector&>(object);
            writeCount(vector.items.size());
            writeBool(vector.fixed);
            writeShared(vector.type);
            for (const Value& item : vector.items) writeValue(item);
            return;
        }
        case 0x11: {
            const auto& dictionary = static_cast<const Dictionary&>(object);
            writeCount(dictionary.entries.size());
            writeBool(dictionary.weak);
            for (const auto& [key, value] : dictionary.entries) {
                writeValue(key);
                writeValue(value);
            }
            return;
        }
    }
}

void Output::writeInstance(const Object& object) {
    if (const auto* generic = dynamic_cast<const GenericObject*>(&object)) {
        // `sealed` may be larger than the number of members, and the loops below must not run past
        // the end.
        const size_t sealed = std::min(generic->sealed, generic->members.size());
        // 0x0B describes a class with dynamic members, 0x03 one without. The names of the first
        // `sealed` members go into the description, so only their values follow. Later members are
        // written with their names, and only if the object is dynamic.
        writeTraits(generic->alias, generic->dynamic ? 0x0B : 0x03, generic->members, sealed);
        for (size_t i = 0; i < sealed; ++i) writeValue(generic->members[i].second);
        if (generic->dynamic) writeNamed(generic->members, sealed);
        return;
    }

    // typeid gives the actual class of the object, so a derived class needs an alias of its own.
    const Aliases::Entry* entry = aliases().find(typeid(object));
    if (!entry) throw IllegalOperationError("no alias is registered for " + typeName(typeid(object)));
    if (const auto* record = dynamic_cast<const Record*>(&object)) {
        // 0x07 marks a class that writes its own fields. The description has no names, and the
        // reader must know the format.
        writeTraits(entry->alias, 0x07, {}, 0);
        return record->write(*this);
    }
    // members() isn't const, because Input uses it to fill a record. Here it doesn't change the record.
    auto* plain = const_cast<NamedRecord*>(dynamic_cast<const NamedRecord*>(&object));
    if (!plain) throw IllegalOperationError("'" + entry->alias + "' isn't the alias of a record");
    NamedValues values;
    // Collects all the values before anything is written, because the description with the names
    // has to come first.
    Members members(values, true);
    plain->members(members);
    writeTraits(entry->alias, 0x03, values, values.size());
    for (const auto& [name, value] : values) writeValue(value);
}

// Writes the description of a class: its alias and the names of its members. If the same description was
// written before, writes only a reference to it.
void Output::writeTraits(const std::string& alias, uint8_t flags, const NamedValues& members, size_t sealed) {
    // The lengths keep different classes apart: the names "ab", "c" add " 2 ab 1 c", while "a",
    // "bc" add " 1 a 2 bc". The flags belong to the key because the same names may occur with and
    // without dynamic members.
    std::string key = std::to_string(flags);
    const auto add = [&key](const std::string& text) {
        key += ' ' + std::to_string(text.size()) + ' ' + text;
    };
    add(alias);
    for (size_t i = 0; i < sealed; ++i) add(members[i].first);
    const auto [held, isNew] = m_traits.try_emplace(std::move(key), static_cast<uint32_t>(m_traits.size()));
    // The low bits 01 mean an object with contents whose class is a reference, so index 1 is
    // written as 5.
    if (!isNew) return writeNumber29(held->second << 2 | 1);
    if (sealed >= 1u << 25) throw ArgumentError("an object has too many members for AMF");
    // Two names with the flags 0x03 give 0x23. The shift by 4 leaves 25 of the 29 bits for the
    // number of names, hence the limit above.
    writeNumber29(static_cast<uint32_t>(sealed) << 4 | flags);
    writeShared(alias);
    for (size_t i = 0; i < sealed; ++i) writeShared(members[i].first);
}

// Writes the items from the index `from` on, each as a name and a value, then an empty name.
void Output::writeNamed(const NamedValues& named, size_t from) {
    for (size_t i = from; i < named.size(); ++i) {
        // Input takes an empty name as the end of the list and would read the rest as something
        // else.
        if (named[i].first.empty()) throw ArgumentError("a member has no name");
        writeShared(named[i].first);
        writeValue(named[i].second);
    }
    // Written as the single byte 0x01, a text of length 0.
    writeShared("");
}

}  // namespace qor::amf

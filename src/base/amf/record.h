#pragma once

#include "base/amf/aliases.h"
#include "base/amf/input.h"
#include "base/amf/output.h"

namespace qor::amf {

// A record that writes its own fields. Its class is registered under an alias (aliases.h) and can be made
// without arguments.
//
//     struct FinishPlace : amf::Record {
//         void write(amf::Output& out) const override {
//             out.writeInt(m_id);
//             out.writeObjects(m_tiles);
//         }
//         void read(amf::Input& in) override {
//             m_id = in.readInt();
//             m_tiles = in.readObjects<TileInfo>();
//         }
//         int m_id = 0;
//         std::vector<std::shared_ptr<TileInfo>> m_tiles;
//     };
struct Record : Object {
    virtual void write(Output& out) const = 0;
    virtual void read(Input& in) = 0;
};

// The list that servers send: it holds one value, an array.
struct ArrayCollection : Record {
    void write(Output& out) const override { out.writeValue(source); }
    void read(Input& in) override { source = in.readValue(); }
    Value source;
};

// The members of a plain record, named one after another: `members("_x", m_x);`. Read: a member that the
// stream lacks keeps its value, one that the record lacks is passed over.
class Members {
public:
    template <class T>
    void operator()(const char* name, T& field) {
        if (m_writing)
            m_values.emplace_back(name, field);
        else if (const Value* value = m_values.find(name))
            field = Convert<T>::from(*value);
    }

private:
    friend class Input;
    friend class Output;
    Members(Named& values, bool writing) : m_values(values), m_writing(writing) {}

    Named& m_values;
    bool m_writing;
};

// A record that travels as its named members, readable for those who don't know its class.
struct PlainRecord : Object {
    virtual void members(Members& members) = 0;
};

// One object or value alone, as bytes, and back. The reader ignores what follows it.
template <class T>
Bytes toBytes(const T& object) {
    Output out;
    out.writeObject(object);
    return out.take();
}
inline Bytes toBytes(const Value& value) {
    Output out;
    out.writeValue(value);
    return out.take();
}
template <class T>
std::shared_ptr<T> fromBytes(std::span<const uint8_t> bytes) {
    return Input(bytes).readObject<T>();
}

// A copy of all that the object holds. Ticks stay as they are.
template <class T>
std::shared_ptr<T> copy(const T& object) {
    return fromBytes<T>(toBytes(object));
}

}  // namespace qor::amf

#include "messages/envelope.h"

namespace qor {

void Fields::operator()(std::string& text) {
    if (m_out)
        m_out->writeText(text);
    else
        text = m_in->readText();
}

void Fields::operator()(int& number) {
    if (m_out)
        m_out->writeInt(number);
    else
        number = m_in->readInt();
}

void Fields::operator()(bool& flag) {
    if (m_out)
        m_out->writeBool(flag);
    else
        flag = m_in->readBool();
}

void Fields::operator()(double& real) {
    if (m_out)
        m_out->writeDouble(real);
    else
        real = m_in->readDouble();
}

void Fields::operator()(std::vector<int>& numbers) {
    if (m_in) {
        numbers = m_in->readList([this] { return int{m_in->readInt()}; });
        return;
    }
    m_out->writeInt(static_cast<int>(numbers.size()));
    for (const int number : numbers) m_out->writeInt(number);
}

void Fields::operator()(std::map<std::string, int>& counts) {
    if (m_out) {
        m_out->writeInt(static_cast<int>(counts.size()));
        for (const auto& [name, count] : counts) {
            m_out->writeText(name);
            m_out->writeInt(count);
        }
        return;
    }
    counts.clear();
    for (int left = m_in->readCount(); left > 0; --left) {
        const std::string name = m_in->readText();
        counts[name] = m_in->readInt();
    }
}

void OrderedRequest::all(Fields& fields) {
    own(fields);
    fields(Ticket);
    fields(V);
    fields(V2);
}

void OrderedResponse::all(Fields& fields) {
    own(fields);
    fields(Message);
    fields(StatusCode);
    fields(Ticket);
}

void NamedRequest::members(amf::Members& members) {
    own(members);
    members("Ticket", Ticket);
    members("V", V);
    members("V2", V2);
}

void NamedResponse::members(amf::Members& members) {
    own(members);
    members("Message", Message);
    members("StatusCode", StatusCode);
    members("Ticket", Ticket);
}

}  // namespace qor

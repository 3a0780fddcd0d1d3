/*
 * Wraps requests and responses in AMF packets and unwraps the server's answers. A call travels as
 * a RemotingMessage whose body is an array with the request, and an answer as an
 * AcknowledgeMessage or ErrorMessage that holds the response directly. The members functions give
 * the field names used in the packets, so these strings are part of the protocol.
 */
#include "messages/remoting.h"

#include "base/amf/remoting.h"

namespace qor {
namespace {

amf::Bytes writePacket(const std::string& target, const std::string& response, const amf::Value& value) {
    amf::Packet packet;
    packet.messages.push_back({target, response, value});
    amf::Output out;
    packet.write(out);
    return out.take();
}

}  // namespace

void RemotingMessage::members(amf::Members& members) {
    members("destination", destination);
    members("source", source);
    members("operation", operation);
    members("messageId", messageId);
    members("body", body);
}

void AcknowledgeMessage::members(amf::Members& members) {
    members("correlationId", correlationId);
    members("body", body);
}

void ErrorMessage::members(amf::Members& members) {
    // The inherited fields come first, so an error also carries correlationId and body.
    AcknowledgeMessage::members(members);
    members("faultCode", faultCode);
    members("faultString", faultString);
    members("faultDetail", faultDetail);
}

amf::Bytes writeCall(const std::string& destination, const std::string& operation,
                     const amf::Value& request) {
    const auto message = std::make_shared<RemotingMessage>();
    message->destination = destination;
    message->source = "Orvantia.Server.FluorineFxServices.Impls." + destination;
    message->operation = operation;
    message->messageId = "1";  // each packet holds one request, so the id needn't be unique
    message->body = std::make_shared<amf::Array>(std::vector<amf::Value>{request});
    // The response address "/1" comes back in the target of the answer, as "/1/onResult" or
    // "/1/onStatus".
    return writePacket("null", "/1", std::make_shared<amf::Array>(std::vector<amf::Value>{message}));
}

amf::Bytes writeAnswer(const std::string& response, const std::shared_ptr<AcknowledgeMessage>& message) {
    // Decides by the object's real type, because callers pass errors through a pointer to the base
    // class too.
    const bool isError = dynamic_cast<const ErrorMessage*>(message.get());
    const amf::Value value = message;
    return writePacket(response + (isError ? "/onStatus" : "/onResult"), "null", value);
}

std::shared_ptr<AcknowledgeMessage> readAnswer(std::span<const uint8_t> bytes) {
    amf::Packet packet;
    amf::Input in(bytes);
    packet.read(in);
    // The count is tested before the first message is touched. An empty packet, several messages
    // or a value of another type all end in the same DataError.
    const auto message =
        packet.messages.size() == 1 ? packet.messages[0].value.object<AcknowledgeMessage>() : nullptr;
    if (!message) throw DataError("not a gateway response");
    return message;
}

}  // namespace qor

#pragma once

#include "messages/envelope.h"

// Requests and responses are AMF packets with one message each, sent to the server's gateway over HTTP.
namespace qor {

inline const std::string GATEWAY_PATH = "/Gateway.aspx";
inline const std::string AVATARS_PATH = "/avatars/";  // followed by the player's name and ".jpg"

struct RemotingMessage : amf::NamedRecord {
    std::string destination, source, operation, messageId;
    amf::Value body;  // an array that holds the request

    void members(amf::Members& members) override;
};
// Some clients send this to check whether the gateway is available.
struct CommandMessage : amf::NamedRecord {
    std::string messageId;

    void members(amf::Members& members) override { members("messageId", messageId); }
};
struct AcknowledgeMessage : amf::NamedRecord {
    std::string correlationId;  // the messageId of the request
    amf::Value body;            // the response

    void members(amf::Members& members) override;
};
struct ErrorMessage : AcknowledgeMessage {
    std::string faultCode, faultString, faultDetail;

    void members(amf::Members& members) override;
};

// Returns the request packet for an operation such as "Login" of "LoginService".
amf::Bytes writeCall(const std::string& destination, const std::string& operation, const amf::Value& request);

// `response`: the response address from the request's packet, such as "/1".
amf::Bytes writeAnswer(const std::string& response, const std::shared_ptr<AcknowledgeMessage>& message);

// Reads the server's response, which may be an ErrorMessage. Throws DataError if it is invalid.
std::shared_ptr<AcknowledgeMessage> readAnswer(std::span<const uint8_t> bytes);

}  // namespace qor

#pragma once

#include "messages/envelope.h"

// How requests and answers travel: a packet with one message, sent to the server's gateway by HTTP.
namespace qor {

inline const std::string GATEWAY_PATH = "/Gateway.aspx";
inline const std::string AVATARS_PATH = "/avatars/";  // and the player's name with ".jpg"

struct RemotingMessage : amf::PlainRecord {
    std::string destination, source, operation, messageId;
    amf::Value body;  // a list that holds the request

    void members(amf::Members& members) override;
};
// What some clients send to see whether the gateway is there.
struct CommandMessage : amf::PlainRecord {
    std::string messageId;

    void members(amf::Members& members) override { members("messageId", messageId); }
};
struct AcknowledgeMessage : amf::PlainRecord {
    std::string correlationId;  // the id of the call
    amf::Value body;            // the response

    void members(amf::Members& members) override;
};
struct ErrorMessage : AcknowledgeMessage {
    std::string faultCode, faultString, faultDetail;

    void members(amf::Members& members) override;
};

// The call of one operation, such as "Login" of "LoginService".
amf::Bytes writeCall(const std::string& destination, const std::string& operation, const amf::Value& request);

// Where the answer goes; `message` is an AcknowledgeMessage or an ErrorMessage.
amf::Bytes writeAnswer(const std::string& response, const std::shared_ptr<AcknowledgeMessage>& message);

// Either of them; throws DataError where the bytes are something else.
std::shared_ptr<AcknowledgeMessage> readAnswer(std::span<const uint8_t> bytes);

}  // namespace qor

#pragma once

#include "base/amf/fields.h"
#include "base/texts.h"

namespace qor {

namespace GameMessage {
constexpr const char* CHAT_MESSAGE = "_sendChatMessageCallback";
}

// A chat message to the other players of a game.
struct ChatMessageStructure : OrderedRecord {
    static constexpr int LONGEST = 300;  // characters

    ChatMessageStructure(std::string sender = "", std::string message = "")
        : _sender(std::move(sender)), _message(std::move(message)) {}

    std::string _sender, _message;

protected:
    void serialize(Fields& fields) override {
        fields(_sender, _message);
        constexpr size_t LONGEST_LETTER = 4;  // bytes in UTF-8
        if (_message.size() > LONGEST * LONGEST_LETTER)
            throw DataError("a line of " + std::to_string(_message.size()) + " bytes");
        _message = singleLine(_message, _message.size());
    }
};

}  // namespace qor

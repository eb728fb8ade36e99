#pragma once

#include <string>
#include <unordered_set>

#include "components/msgdispatch/MessageFacts.h"
#include "foundation/portability/messages/Port_Message.h"
#include "foundation/portability/messages/Port_Msg.h"

// The messages that the previous run has left in its log.
class Port_DeltaMsg {
public:
    // Reads the log, as far as it can be read, and warns the user of a damaged one. A file that doesn't exist
    // is no more than the sign of a first run.
    explicit Port_DeltaMsg(const char* path);

    // Whether the previous run did without this message or issued it with other arguments. Only a message
    // with an entry in its catalogue can be told from others, so one without is always new.
    bool isNew(const char* application, const Port_Message* message, Port::MsgType type,
               const MessageArguments& arguments) const;

private:
    void load(const std::string& path);

    std::unordered_set<std::string> messages_;  // by all that tells them apart
};

#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "components/msgdispatch/MessageFacts.h"
#include "foundation/thread/Port_ThrMutex.h"

// The arguments that went into translated texts, for programs that first translate a message and later print
// its text: the log shows them all the same. For use from any thread.
class TranslationCache {
public:
    // Of equal texts the first one's arguments stay.
    void add(const char* application, int number, const wchar_t* text, MessageArguments arguments);
    // Null for a text that was not translated here.
    std::shared_ptr<const MessageArguments> find(const char* application, int number, const wchar_t* text);

private:
    Port_ThrMutex lock_;
    std::unordered_map<std::string, std::shared_ptr<const MessageArguments>> translations_;
};

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Script {

// The texts that name a pointer handle: "PtrHandleBase@identity", which is how it reads, and the long
// "PtrHandleBase@identity:pointer:interpreter", which names only a handle that has all three.
struct HandleText {
    std::uint64_t identity = 0;
    bool isLong = false;
    std::uint64_t pointer = 0;
    std::uint64_t interpreter = 0;

    static std::string shortFor(std::uint64_t identity);
    // What may stand behind the "::" of a command's name.
    static std::string_view inCommand(std::string_view name) {
        return name.starts_with("::") ? name.substr(2) : name;
    }
    // Nothing for any other text.
    static std::optional<HandleText> read(std::string_view text);

    // What to tell somebody who wanted this text as a handle; null when there is nothing to say.
    static const char* complaintAbout(std::string_view text);
};

}  // namespace Script

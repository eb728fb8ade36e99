#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Script {

// The numbers in the text of a pointer handle: "PtrHandleBase@identity" or, in the long form,
// "PtrHandleBase@identity:pointer:interpreter".
struct HandleText {
    std::uint64_t identity = 0;
    std::uint64_t pointer = 0;
    std::uint64_t interpreter = 0;

    std::string shortForm() const;
    std::string longForm() const;
    // Nothing for any other text.
    static std::optional<HandleText> readShort(std::string_view text);
    static std::optional<HandleText> readLong(std::string_view text);

    // What to tell somebody who wanted this text as a handle; null when there is nothing to say.
    static const char* complaintAbout(std::string_view text);

    bool operator==(const HandleText&) const = default;
};

}  // namespace Script

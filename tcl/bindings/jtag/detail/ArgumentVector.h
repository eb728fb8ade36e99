#pragma once

#include <string>
#include <tuple>
#include <vector>

#include "tcl/bindings/jtag/runtime/Parameters.h"
#include "tcl/text/Text.h"

namespace bindings {

// All further words are lists, and their elements together are `argc` and `argv`.
struct ArgumentVector : Parameter {
    static constexpr int kOptionalWords = Invocation::kAnyNumber;
    std::vector<std::string> texts;  // copies: a callback may turn the lists into other values
    std::vector<const char*> pointers;

    void read(Invocation& call) {
        while (call.hasNext()) {
            for (Tcl_Obj* const element : call.elements(call.next())) texts.push_back(tcl::textOf(element));
        }
        for (const std::string& text : texts) pointers.push_back(text.c_str());
    }
    auto values() const { return std::tuple(static_cast<std::uint32_t>(pointers.size()), pointers.data()); }
};

}  // namespace bindings

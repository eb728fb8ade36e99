#pragma once

#include <tcl.h>

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"
#include "tcl/bindings/jtag/runtime/Pel_TclArgs.h"
#include "tcl/bindings/jtag/runtime/Values.h"

namespace bindings {

// The most that a word may ask room for. Beyond that, results would be more than a Tcl value can hold, and
// Tcl answers such a wish by ending the process.
inline constexpr std::uint32_t kMostBits = 0x7FFFFFFF;
inline constexpr std::uint32_t kMostBytes = 1 << 29;
inline constexpr std::uint32_t kMostNumbers = 1 << 24;

// How many words a command takes.
struct WordCounts {
    int name;      // 1, or 2 with a subcommand
    int required;  // behind the name
    int optional;  // behind these; may be Pel_TclArgs::kAnyNumber
};

// One call of a command: hands out its words from left to right and collects its results. A word is known by
// its index, and what is wrong with one is thrown as by the reader that this class extends.
class DORVEL_API Invocation : public PelRT::Pel_TclArgs {
public:
    using NumberReader = std::uint32_t (Pel_TclArgs::*)(int) const;

    Invocation(Tcl_Interp* interp, std::span<Tcl_Obj* const> words, const char* usage, WordCounts counts);

    Tcl_Interp* interpreter() const { return interp_; }

    // The index of the next word, which then counts as taken.
    int next() { return next_++; }
    bool hasNext() const { return next_ < std::ssize(words_); }

    // Whether one of the optional words is exactly this.
    bool hasOption(std::string_view option) const;

    // Reads a decimal number that says how much room is needed, and refuses one above `most`.
    std::uint32_t count(int index, std::uint32_t most) const;

    // Reads a bit vector from hexadecimal digits, which are cut or filled up as by getHexBuffer.
    PelRT::Pel_ByteBuffer bits(int index, std::uint32_t bitCount) const;

    // A copy of a byte array with one zero byte more. Callbacks can't take it from under the engine, as they
    // could the word's own bytes.
    std::vector<std::uint8_t> bytesAndZero(int index) const;

    // Does the same for a byte array whose length the caller states. When that is wrong by more than one, the
    // session is told `complaint` with both lengths, and the command fails without a text.
    std::vector<std::uint8_t> bytesAndZero(int index, std::uint32_t statedLength,
                                           const char* complaint) const;

    // Reads a list of `least` to `most` numbers. A bad element is refused with a usage text of its own.
    std::vector<std::uint32_t> numbers(int index, int least, int most, NumberReader read,
                                       const char* elementUsage) const;

    // The elements of a list. A word that is no list is refused.
    std::span<Tcl_Obj*> elements(int index) const;

    // addResult keeps a value until giveResults makes it the command's result. Several values make a list.
    void addResult(Tcl_Obj* value);
    void giveResults() const;

private:
    Tcl_Interp* interp_;
    std::span<Tcl_Obj* const> words_;
    WordCounts counts_;
    int next_;
    HeldValue result_;
    int resultCount_ = 0;
};

}  // namespace bindings

#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "foundation/portability/commandline/UT_CMDOPCODES.h"
#include "platform/Export.h"

// One word of a command line, as the program's template understands it. Texts belong to the object.
class DORVEL_API UT_CMDARGINFO {
public:
    UT_CMDARGINFO(std::string text, std::optional<std::string> name, std::optional<std::int32_t> number,
                  int argvIndex)
        : text_(std::move(text)), name_(std::move(name)), number_(number), argvIndex_(argvIndex) {}

    // What the template calls the word; null when it is one of the template's fixed words.
    const char* getargname() const { return name_ ? name_->c_str() : nullptr; }
    // The word, with the extension that the template adds.
    const char* getargtxt() const { return text_.c_str(); }
    bool isnum() const { return number_.has_value(); }
    std::int32_t getargnum32() const { return number_.value_or(0); }
    // The same for small numbers: one beyond 32766 either way ends the process with a message and exit code
    // 19.
    std::int16_t getargnum() const;
    // The word's index behind the program's name, from 0; "-f FILE" counts as the words in that file.
    int getargvindex() const { return argvIndex_; }

private:
    std::string text_;
    std::optional<std::string> name_;
    std::optional<std::int32_t> number_;
    int argvIndex_;
};

// A switch as it was given, with its arguments. Where there is no such argument the answer is null or 0.
class DORVEL_API UT_CMDSWINFO {
public:
    UT_CMDSWINFO(std::string name, int argvIndex) : name_(std::move(name)), argvIndex_(argvIndex) {}

    const char* getswname() const { return name_.c_str(); }
    int getargvindex() const { return argvIndex_; }
    int getnumargs() const { return static_cast<int>(arguments_.size()); }
    bool hasargs() const { return !arguments_.empty(); }

    const UT_CMDARGINFO* getarg(int index) const;
    // The argument that the template calls `name`; of several the n-th one, counted from 0.
    const UT_CMDARGINFO* getarg(const char* name, int n) const;
    const char* getargtxt(int index) const;
    std::int32_t getargnum32(int index) const;
    std::int16_t getargnum(int index) const;

    void add(UT_CMDARGINFO argument) { arguments_.push_back(std::move(argument)); }

private:
    std::string name_;
    int argvIndex_;
    std::vector<UT_CMDARGINFO> arguments_;
};

// What a command line holds.
struct UT_ARGINFO {
    std::vector<UT_CMDSWINFO> switches;
    std::vector<UT_CMDARGINFO> arguments;  // the words that belong to no switch
    bool error = false;
    bool gaveUsage = false;
    std::string commandLine;  // as it was given
};

// The command line of a program, read as its template says (UT_CMDOPCODES). A program makes one first
// thing, and ends when iserror() or gaveusage(): the user has been told then what is wrong and what the
// program takes. For that, and for all messages, the program's main source includes Port_StartUp.h.
//
// The words behind the program's name are the command line. A pair "-f FILE" stands for the words in
// that file (UT_CMDFILE).
class DORVEL_API UT_CMDARGS {
public:
    // Flags.
    static constexpr unsigned short kNoProgramName = 1;   // the first word is an argument already
    static constexpr unsigned short kNoCommandFiles = 2;  // "-f" isn't replaced by the words in a file
    static constexpr unsigned short kNoInstallation = 4;  // the program works without, but has no help files

    // A user who needs help gets the file NAME.usg of the installation, and where there is none, what
    // `showUsage` prints, unless it is null. A fault in the template ends the process.
    UT_CMDARGS(int argc, const char* const* argv, const char* fmtstr, void (*showUsage)(),
               unsigned short flags);
    // Here the handler is told what is wrong with the command line.
    UT_CMDARGS(int argc, const char* const* argv, const char* fmtstr,
               std::unique_ptr<Port::CmdargErrHandler> handler, void (*showUsage)(), unsigned short flags);
    // The program says its release and name first, unless the switch "-intstyle" is given.
    UT_CMDARGS(const char* program, const char* version, int argc, const char* const* argv,
               const char* fmtstr, void (*showUsage)(), unsigned short flags);
    // Does the same. A user who asks for help on a topic gets what `showUsage` prints on it.
    UT_CMDARGS(int argc, const char* const* argv, const char* program, const char* version,
               const char* fmtstr, void (*showUsage)(const char* topic), unsigned short flags);
    // Reads all words, without command files, help files and installation.
    UT_CMDARGS(int argc, const char* const* argv, const UT_CMDOPCODES* opcodes);

    bool iserror() const { return info_.error; }
    bool gaveusage() const { return info_.gaveUsage; }

    // The switches in their order. An index that there isn't ends the process with exit code 19. By name, the
    // answer is the n-th switch of that name, counted from 0, or null.
    int getnumsw() const { return static_cast<int>(switches().size()); }
    const UT_CMDSWINFO* getsw(int index) const;
    const UT_CMDSWINFO* getsw(const char* name, int n) const;
    bool findsw(const char* name) const { return getsw(name, 0) != nullptr; }
    // The same for the words that belong to no switch.
    int getnumargs() const { return static_cast<int>(arguments().size()); }
    const UT_CMDARGINFO* getarg(int index) const;
    const UT_CMDARGINFO* getarg(const char* name, int n) const;

    // Puts the first word, or switch, out of sight of the functions above; reset brings all back.
    void shift() { firstArgument_ += getnumargs() > 0; }
    void shiftsw() { firstSwitch_ += getnumsw() > 0; }
    void reset() { firstArgument_ = 0; }
    void resetsw() { firstSwitch_ = 0; }

    // The command line as text, put together from what was understood, and as it was given; dump() prints
    // what was understood. They may hold passwords, so keep them out of logs.
    std::string getcmdline() const;
    const char* getorigcmdline() const { return info_.commandLine.c_str(); }
    void dump() const;

protected:
    // For a derived class with help of its own: the function gives it to a user who typed these words.
    // `error` tells that they are wrong; otherwise he has asked for help.
    using HelpFunction = std::function<void(std::span<const char* const> words, bool error)>;
    UT_CMDARGS(int argc, const char* const* argv, const char* fmtstr, unsigned short flags,
               const HelpFunction& giveHelp);
    // For a derived class that reads its command line by itself, into getinfo().
    UT_CMDARGS() = default;
    UT_ARGINFO& getinfo() { return info_; }

private:
    friend class UT_CMDCHK;
    void introduce(const char* program, const char* version) const;
    std::span<const UT_CMDSWINFO> switches() const { return std::span(info_.switches).subspan(firstSwitch_); }
    std::span<const UT_CMDARGINFO> arguments() const {
        return std::span(info_.arguments).subspan(firstArgument_);
    }

    UT_ARGINFO info_;
    int firstSwitch_ = 0;
    int firstArgument_ = 0;
};

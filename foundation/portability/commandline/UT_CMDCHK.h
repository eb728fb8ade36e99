#pragma once

#include <memory>
#include <string>

#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "platform/Export.h"

// Reads command lines as a template says. When one doesn't fit, the user is told why and what the program
// takes; one that begins with "-help", "-h" or "-?" asks for that, and so does an empty one where the
// program can't do without arguments.
class DORVEL_API UT_CMDCHK {
public:
    UT_CMDCHK() = default;
    // When `quiet` is set, the user is told nothing.
    explicit UT_CMDCHK(unsigned char quiet) : quiet_(quiet) {}
    // The program says its release and name before anything else.
    UT_CMDCHK(const char* program, const char* version);
    explicit UT_CMDCHK(std::unique_ptr<Port::CmdargErrHandler> handler) : handler_(std::move(handler)) {}

    // `argv` doesn't begin with the program's name. The answer is true when the command line fits or asks for
    // help. The second form answers what it has read; whether that fits tell iserror() and gaveusage().
    bool chkargs(int argc, const char* const* argv, const UT_CMDOPCODES& opcodes, UT_ARGINFO& info);
    std::unique_ptr<UT_CMDARGS> chkargs(int argc, const char* const* argv, const UT_CMDOPCODES& opcodes);

private:
    void giveUsage(const UT_CMDOPCODES& opcodes, const std::wstring* problem) const;

    std::string program_;
    std::string version_;
    bool quiet_ = false;
    std::unique_ptr<Port::CmdargErrHandler> handler_;
};

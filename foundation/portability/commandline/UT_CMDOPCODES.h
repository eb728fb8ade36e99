#pragma once

#include <memory>
#include <string>

#include "platform/Export.h"

struct UT_OPCODEINFO;

namespace Port {

// Receives what is wrong with a usage template or a command line, in place of the console.
class DORVEL_API CmdargErrHandler {
public:
    virtual void TemplateError(const char* message) = 0;
    // The message is null when nothing more is known than that the command line is wrong.
    virtual void CommandLineError(const wchar_t* message) = 0;
    virtual ~CmdargErrHandler();
};

}  // namespace Port

// The command line that a program takes, written as its user would read it:
//
//     tool [-l <logfile>] <input[.bit|.rbt]> {<more>}
//
//     name                   the program, as the first word
//     [ ... ]  { ... }       what may be left out; what may be repeated
//     [-n | -name <x>]       a switch under two names and what follows it; { } when it may be repeated
//     [--n]                  a switch "-n" that is accepted but not shown
//     <x>  <x:1,10>          any word; a number from 1 to 10
//     <x[.a|.b]>  <x<.a>>    a file with one of these extensions, .a when it has none; a file that gets
//                            .a when its name holds no dot
//     a | &b | c             one of these words, of which b is not shown
//     tool (...) | (...)     different forms of the whole
//
// "-help", "-h", "-?" and "-f" are taken: they ask for help and name a file with arguments.
class DORVEL_API UT_CMDOPCODES {
public:
    // A fault in the template ends the process with a message and exit code 19.
    explicit UT_CMDOPCODES(const char* fmtstr);
    // Here the handler is told of a fault in the template, and iserror() answers true.
    UT_CMDOPCODES(const char* fmtstr, std::unique_ptr<Port::CmdargErrHandler> handler);
    ~UT_CMDOPCODES();
    UT_CMDOPCODES(const UT_CMDOPCODES&) = delete;

    bool iserror() const;
    // The line that tells the user what to type.
    std::string usage() const;
    // Shows the template as it was understood, for its author.
    void dumpops() const;

    const UT_OPCODEINFO& getinfo() const { return *info_; }

private:
    std::unique_ptr<const UT_OPCODEINFO> info_;
};

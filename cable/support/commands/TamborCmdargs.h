#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "platform/Export.h"

namespace DorCommNS {

// The commands of the cable tools, from the entry COMMAND_FORMAT of "tambor.acd". For one thread at a time.
class DORVEL_API TamborCmdargs {
public:
    struct CommandFormat {
        std::string format;    // the template of its command line
        bool isBatch = false;  // it may stand in a batch file
    };

    // Reads the commands. Before this or getCmdargs() was called, the functions that look for commands find
    // none. Throws DataMismatchException for a command without a format.
    static void createCommandMap();

    // The template of a command's line; the second function knows only those for batch files. Empty when
    // there is no such command.
    static std::string findFormatString(const char* name);
    static std::string findBatchFormatString(const char* name);
    // The names of the batch commands in order: of all, or of those that begin with `prefix`, in small or
    // capital letters.
    static std::vector<std::string> findAllCommands() { return findMatchingCommands(""); }
    static std::vector<std::string> findMatchingCommands(const char* prefix);

    // Reads a command line whose first word, in any case, is the command. Throws ACDEntryNotFoundException
    // when there is no such command, and InvalidArgumentException without words or, if `strict`, for wrong
    // ones.
    static std::unique_ptr<UT_CMDARGS> getCmdargs(int argc, const char* const* argv, bool strict);
};

}  // namespace DorCommNS

#pragma once

#include "foundation/portability/commandline/UT_CMDARGS.h"

// The command line of a program that works on device families. It is read as UT_CMDARGS reads it, with the
// same flags; only the help is that of a family: behind "-help", "-h" or "-?" may stand a module's name, and
// the user gets the file PROGRAM.usg from its data, that of its friends or else that of the installation.
class DORVEL_API PM_CMDARGS : public UT_CMDARGS {
public:
    // `text` means nothing. Without any help file the user gets what `showUsage` prints, unless it is null.
    PM_CMDARGS(int argc, const char* const* argv, const char* usage, const char* text, void (*showUsage)(),
               unsigned short flags);

    // Whether help was asked for or the command line is wrong.
    bool pmgaveusage() const { return gaveusage(); }
};

#pragma once

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// The environment of the process, and the files of the installation (Port::DorvelPath).
//
// File names are answered as texts that stay valid until the same thread calls the same function
// again. Where a file is found in an earlier folder than the base installation, a message says that it
// hides the installed one: the first time, always or never, as DORVEL_VERBOSE_OVERRIDES has it (ONE,
// ALL, NONE).
class DORVEL_API Port_Env {
public:
    // The value of a variable, which stays valid when the variable changes; null when it isn't set. Names may
    // be scrambled (UT_STR::Encode); the form with a char* leaves the plain name in its argument.
    static const char* GetEnv(const char* name);
    static const char* GetEnv(char* name);
    // For variables that choose which files and code the system takes: the answer is null, too, in a process
    // that has more rights than the user who started it.
    static const char* GetTrustedEnv(const char* name);
    // `assignment` is "NAME=value". These answer 0, or -1 when it can't be done.
    static int PutEnv(const char* assignment);
    static int UnsetEnv(const char* name);

    // The value that DOR_TEST had at the first call, null when it wasn't set.
    static const char* IsTestMode();
    static int GetMachineType() { return kMachineType; }
    static bool IsNt() { return kMachineType & 0x100; }
    static bool IsSol() { return kMachineType & 4; }
    static bool IsLinux() { return kMachineType & 8; }
    // The folder of this platform below `bin` and `lib` of an installation.
    static const char* GetPlatformPath() { return "linux64"; }
    // The folder of the user's language: "usenglish" or "japanese", decided once.
    static const char* GetLang();

    // The first existing file of this name below a folder of the installation; empty when there is none.
    static Port::StringBase<char> GetFileName(const char* name);
    // These look for bin/<platform>/NAME, data/NAME, doc/<language>/help/NAME/NAME.map and
    // doc/<language>/kemhelp/NAME with the extension. When no folder has the file the answer is null
    // (mustExist) or the name that it would have in the base installation.
    static const char* GetExecFileName(const char* name, bool mustExist);
    static const char* GetDataFileName(const char* name, bool mustExist);
    static const char* GetHelpFileName(const char* name, bool mustExist);
    static const char* GetDocFileName(const char* name, const char* extension, bool mustExist);
    static const char* GetDocFileName(const char* name, bool mustExist) {
        return GetDocFileName(name, ".pdf", mustExist);
    }

    // Tells the user that `localFile` hides the installed file `name`; `note`, if any, goes before it.
    static void IssueOverrideMessage(const char* name, const char* localFile, const char* note);

    // Puts the folder for what a product keeps for this user and release, such as "$APPDATA/Dorvel/Kem/12.1",
    // into `path`. Without a product it is Kem's, without a version the installed one's. The folder may not
    // exist yet. When no name can be formed, the answer is false and `error` says why.
    static bool GetDorvelProductPathName(Port::StringBase<char>& path, Port::StringBase<char>& error,
                                         const char* product = nullptr, const char* version = nullptr);

private:
    static constexpr int kMachineType = 8;
};

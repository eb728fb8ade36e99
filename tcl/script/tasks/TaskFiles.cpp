#include "tcl/script/tasks/TaskFiles.h"

#include <tcl.h>

#include <map>
#include <memory>
#include <mutex>

#include "foundation/portability/components/PortDynamicLib.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"

namespace Script {
namespace {

struct Flavor {
    const char* prefix;
    const char* stubs;            // the folders that hold "lib"
    const char* implementations;  // and "bin"
};
constexpr Flavor kFlavors[] = {
    {"libGen", "", ""},
    {"libAdv", "", "dorvel/"},
    {"libSha", "dorvel/", "dorvel/"},
    {"lib", "dorvel/", "dorvel/"},
};

bool isKnown(TaskFlavor flavor) { return flavor >= 0 && flavor < std::ssize(kFlavors); }

String libraryName(TaskFlavor flavor, const char* task, const char* kind) {
    return isKnown(flavor) ? String(kFlavors[flavor].prefix, task, kind, PortDynamicLib::GetFileType())
                           : String();
}

String libraryFolder(TaskFlavor flavor, const char* Flavor::*root) {
    return isKnown(flavor) ? String(kFlavors[flavor].*root, "lib/", Port_Env::GetPlatformPath()) : String();
}

// Tcl turns a path into the system's encoding before it opens it, which in the C locale isn't UTF-8.
TclObject pathForTcl(const char* path) {
    Tcl_DString text;
    const TclObject converted = Tcl_ExternalToUtfDString(nullptr, path, -1, &text);
    Tcl_DStringFree(&text);
    return converted;
}

}  // namespace

String findInstalled(const String& folder, const std::vector<String>& names) {
    if (folder.empty()) return {};
    for (const String& installation : Port::DorvelPath::GetInstance()) {
        for (const String& name : names) {
            const String path = installation + "/" + folder + "/" + name;
            if (Port::File::isfile(path)) return path;
        }
    }
    return {};
}

String GetStubLibraryName(TaskFlavor flavor, const char* task) { return libraryName(flavor, task, "Stub"); }
String GetImplLibraryName(TaskFlavor flavor, const char* task) { return libraryName(flavor, task, ""); }

std::vector<String> GetScriptExtension(TaskFlavor flavor) {
    if (!isKnown(flavor)) return {};
    return {String(".tcl"), String(".tbc")};
}

std::vector<String> GetScriptName(TaskFlavor flavor, const char* task) {
    std::vector<String> names = GetScriptExtension(flavor);
    for (String& name : names) name = String(task) + name;
    return names;
}

String GetStubLibraryPath(TaskFlavor flavor) { return libraryFolder(flavor, &Flavor::stubs); }
String GetImplLibraryPath(TaskFlavor flavor) { return libraryFolder(flavor, &Flavor::implementations); }

String GetScriptPath(TaskFlavor flavor) {
    return isKnown(flavor) ? String(kFlavors[flavor].implementations, "bin/scripts") : String();
}

String GetScriptPathPm(const char* pm, TaskFlavor flavor) {
    return isKnown(flavor) ? String(pm, "/bin/scripts") : String();
}

String GetStubLibraryPathName(TaskFlavor flavor, const char* task) {
    return findInstalled(GetStubLibraryPath(flavor), {GetStubLibraryName(flavor, task)});
}

String GetImplLibraryPathName(TaskFlavor flavor, const char* task) {
    return findInstalled(GetImplLibraryPath(flavor), {GetImplLibraryName(flavor, task)});
}

String GetScriptPathName(TaskFlavor flavor, const char* task) {
    return findInstalled(GetScriptPath(flavor), GetScriptName(flavor, task));
}

String GetScriptPathNamePm(const char* pm, TaskFlavor flavor, const char* task) {
    return findInstalled(GetScriptPathPm(pm, flavor), GetScriptName(flavor, task));
}

String GetInitScriptPathName() { return findInstalled("bin/lib/tcl8.4", {"init.tcl"}); }
String GetDorvelInitScriptPathName() { return findInstalled("bin", {"dorvel-init.tcl"}); }

PortDynamicLib* LoadLibrary(const char* path, const char* initEntry, const char* exitEntry) {
    static std::recursive_mutex mutex;  // an entry may load further libraries
    static std::map<String, std::unique_ptr<PortDynamicLib>> libraries;
    const std::lock_guard lock(mutex);
    auto& library = libraries[path];
    if (!library) library = std::make_unique<PortDynamicLib>(path, initEntry, exitEntry);
    return library.get();
}

Tcl_Interp* createInterp() {
    Tcl_Interp* const interp = Tcl_CreateInterp();
    // Once, and not in a shell: it would undo what a script has chosen.
    static std::once_flag once;
    std::call_once(once, [] {
        if (!Tcl_GetNameOfExecutable()) Tcl_FindExecutable(nullptr);
    });
    return interp;
}

void deleteInterp(Tcl_Interp* interp) {
    for (const int stream : {TCL_STDOUT, TCL_STDERR}) {
        if (const Tcl_Channel channel = Tcl_GetStdChannel(stream)) Tcl_Flush(channel);
    }
    Tcl_DeleteInterp(interp);
}

int evalFile(Tcl_Interp* interp, const char* path) {
    return Tcl_EvalFile(interp, Tcl_GetString(pathForTcl(path)));
}

void useInstalledTclLibrary() {
    const std::string script(GetInitScriptPathName());
    if (!script.empty()) Port_Env::PutEnv(("TCL_LIBRARY=" + script.substr(0, script.rfind('/') + 1)).c_str());
}

int addPackageFolders(Tcl_Interp* interp, String* failed) {
    for (const String& installation : Port::DorvelPath::GetInstance()) {
        TclObject words[] = {"lappend", "auto_path", pathForTcl((installation + "/dorvel/bin/").c_str())};
        const TclObject command(std::size(words), words);
        if (Tcl_EvalObjEx(interp, command, TCL_EVAL_GLOBAL) == TCL_OK) continue;
        if (failed) *failed = command.text();
        return TCL_ERROR;
    }
    Tcl_ResetResult(interp);
    return TCL_OK;
}

}  // namespace Script

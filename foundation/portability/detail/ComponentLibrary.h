#pragma once

#include <string>
#include <vector>

namespace CitP {

struct LibraryLoad {
    bool loaded = false;
    std::string path;     // the file that was taken; empty when there is none of that name
    std::string failure;  // why it isn't loaded
};

// Loads the component library from the first of the folders that holds it, at last in the system's own
// way, and lets it register its factories unless it has done so since forgetComponentLibraries().
// Says nothing to the user.
LibraryLoad loadComponentLibrary(const std::string& name, const std::vector<std::string>& folders);

// The component factory has gone, and with it what the libraries have registered.
void forgetComponentLibraries();

// The folder of the running portability library, where the system's own components stand, too.
std::string ownLibraryFolder();

}  // namespace CitP

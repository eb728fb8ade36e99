#pragma once

#include <string>

namespace CitP {

// Where a library given by its name is looked for before the system searches in its own way.
enum class LibrarySearch {
    InstallationFirst,  // lib/linux64 of the installation's folders, then the folder of this library
    OwnFolderFirst,  // the other way round, so that an installation is needed only for what is absent there
};

struct LibraryLoad {
    bool loaded = false;
    std::string path;     // the file that was taken; empty when there is none of that name
    std::string failure;  // why it isn't loaded
};

// Loads a component library and lets it register its factories, unless it has done so since the last
// forgetComponentLibraries(). Says nothing to the user. See Factory::LoadLibraryFactory.
LibraryLoad loadComponentLibrary(const std::string& name, LibrarySearch search);

// The component factory has gone, and with it what the libraries have registered.
void forgetComponentLibraries();

}  // namespace CitP

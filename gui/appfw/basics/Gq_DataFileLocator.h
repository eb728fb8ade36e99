#pragma once

#include <vector>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// Finds files of the installation: first below the folders that the program has added, then along the
// install list. Each function answers the path of the first file that exists, or an empty text.
class DORVEL_API Gq_DataFileLocator {
public:
    using String = Port::StringBase<char>;

    static Gq_DataFileLocator* getInstance();

    void appendDirectory(const String& directory) { directories_.push_back(directory); }

    static String findFile(const String& relativeName);
    // Looks for data/NAME.
    static String findDataFile(const String& name);
    // Looks for data/helpmap/NAME, with ".map" when the name has no dot.
    static String findHelpMapFile(const String& name);
    // Looks for doc/LANGUAGE/NAME, else doc/usenglish/NAME.
    static String findDocFile(const String& name);
    // Looks for data/images/NAME.bmp, else data/images/NAME.xpm.
    static String findImageFile(const String& name);

private:
    Gq_DataFileLocator() = default;

    std::vector<String> directories_;
};

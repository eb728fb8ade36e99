#pragma once

#include <vector>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// The release of the installation, from its file "fileset.txt": dated facts under keys such as
// "version" and "product". A key that the file doesn't have gives an empty text.
//
// The file is read at the first question of each kind (a value, a list, an oldest value), and a
// question that names a file reads that one; all kinds then answer from what was read last.
class DORVEL_API Version {
public:
    using String = StringBase<char>;

    // The newest value. With a date, written as date(1) does, it is the value of exactly that second. The key
    // "summary" has no other value than its newest.
    static String getValue(const char* key, const char* date = nullptr);
    static String getValueInstall(const char* key, const char* filesetPath);
    // All values of the key, the newest first. The path, if not null, only counts when this question reads
    // the file.
    static std::vector<String> getValueList(const char* key, const char* filesetPath = nullptr);
    static String getOldestValue(const char* key);
    // Lets the next question of each kind read the file again.
    static void ResetCache();

    // print shows the line that a program begins with, printCopyright the copyright line, and init both.
    static void init(const char* program, const char* programVersion);
    static void print(const char* program, const char* programVersion);
    static void printCopyright();
    static const char* getCopyright();
    // The same as text, such as "Release 12.1 tessel M.1 (linux64)".
    static String toString(const char* program, const char* programVersion);

    // Splits "12.1" or "12.1.3 and more". Any other text gives false and changes nothing.
    static bool splitVersion(const char* text, String& major, String& minor, String& patch);
};

}  // namespace Port

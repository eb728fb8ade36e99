#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

class DORVEL_API Pel_Util {
public:
    Pel_Util() = delete;

    // Comparisons without regard to case: negative, 0 or positive.
    static std::int32_t stricmp(std::string_view a, std::string_view b);
    static std::int32_t strnicmp(std::string_view a, std::string_view b, std::size_t count);

    // Value of the first "key=value" entry with that key, in any case; empty when there is none.
    static std::string findKey(const std::vector<std::string>& entries, std::string_view key);
    static std::string findKey(std::uint32_t count, const char* const* entries, std::string_view key);

    // Removes white space (Pel_StrTok::WHITE_SPACE) at both ends.
    static std::string trimWhitespace(std::string_view text);
    static std::string& stripEndingCR(std::string& text);
    // Removes one pair of double quotes around a text.
    static std::string& unQuote(std::string& text);
    static void unQuote(std::vector<std::string>& texts);
    // The text in UTF-8; null gives the empty text.
    static std::string getLocalizedPortMsg(const wchar_t* text);

    // Paths and folders. What fails throws Pel_Exception.

    // 1 when there is a folder with this path, else 0.
    static std::int32_t isDirectory(const std::string& path);
    // Names of the files and folders in a folder, in ascending order of their bytes.
    static std::vector<std::string> getDirectoryFileList(const std::string& directory, bool withDotNames);
    // Makes a path absolute and removes its "." and ".." steps; a separator at the end stays.
    static std::string normalizePath(const std::string& path);
    // Finds the folder of a library, named with or without ".so": the current one, else the first of PATH
    // that has it.
    static std::string findLibInPath(const std::string& name);
    // The folder of the engine's libraries: that of this one, else the folder where findLibInPath finds
    // `name`.
    static std::string getEngineLibDirPath(const std::string& name);

    // Data folders of the engine and of the transceiver test cores, with a separator at the end. The engine's
    // is named by DOR_PEL_DATADIR, else by setUserDataDirPath (for the whole process), else it is the
    // installed one.
    static std::string getDataDirPath();
    static void setUserDataDirPath(const std::string& path);
    static std::string getZalmetDataDirPath();

    // The user's home folder, and the folder ".pel" in it, which is created when it is missing.
    static std::string getHomePath();
    static std::string createDotPelorinDir();
    // Creates an empty file in that folder which only the user can read, and answers its path. It is called
    // `name` with a number. Folders in `name`, and whatever isn't a letter, a digit or one of "._-", are left
    // out.
    static std::string createDotPelorinTempFile(const std::string& name);
};

}  // namespace PelRT

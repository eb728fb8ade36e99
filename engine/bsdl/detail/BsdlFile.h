#pragma once

#include <string>

// The path of a BSDL file, with '/' only, for a name that is a path or that names a part, such as
// "AB12-CD_34": its file is "ab12_cd_34.bsd" in the working directory or among the device data of "ab12".
// DorCommNS::FileNotExistException when there is none.
std::string resolveFileName(const std::string& name);

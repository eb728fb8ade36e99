#pragma once

#include <optional>
#include <string>

// The whole content of a file; nothing when it can't be read.
std::optional<std::string> fileText(const std::string& path);

// The first file of this name below a folder of the installation, "msg/usenglish/Pel.msg"; empty when there
// is none, or no installation.
std::string findInstalledFile(const std::string& name);

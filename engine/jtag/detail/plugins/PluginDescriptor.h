#pragma once

#include <string>
#include <vector>

namespace PelRT {

// The target types that a plug-in's descriptor file declares, in document order: the text of every
// <targetname> of an XML document that holds a <PelPlugin>. The text counts as it stands, white space
// included. Empty when the file is no valid descriptor; the trace log tells why.
std::vector<std::string> getPluginXMLInfo(const std::string& path);

}  // namespace PelRT

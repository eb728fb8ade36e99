#pragma once

#include <string>

namespace Port {

// The functions that hand out a text which stays valid until the same thread calls them again.
enum class KeptText {
    HelpFileName,
    DocFileName,
    ExecFileName,
    DataFileName,
    TemporaryName,
    SpawnMessage,
    kCount
};

char* keepForThread(KeptText of, std::string text);

}  // namespace Port

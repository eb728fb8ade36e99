#include <fstream>
#include <iostream>
#include <optional>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/files/Port_Env.h"
#include "personality/detail/DebugStream.h"
#include "platform/files/StandardNumbers.h"

namespace {

std::optional<std::ofstream> openDebugFile() {
    const char* const path = Port_Env::GetTrustedEnv("PM_DEBUG_FILE");
    if (!path || !*path) return std::nullopt;
    const platform::StandardNumbers reserved;
    return std::ofstream(path);
}

std::optional<std::ofstream> debugFile = openDebugFile();

}  // namespace

std::ostream& getDebugStream(bool prefix) {
    std::ostream& stream = debugFile ? *debugFile : std::cout;
    if (prefix) stream << '#';
    return stream;
}

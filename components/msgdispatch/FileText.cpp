#include "components/msgdispatch/FileText.h"

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"

std::optional<std::string> fileText(const std::string& path) {
    Port::Stream* const stream = Port::File::open(path, Port::Stream::Read, false);
    if (!stream) return {};
    std::string text;
    for (std::size_t room = 1 << 16;; room *= 2) {
        const std::size_t begin = text.size();
        text.resize(begin + room);
        const auto count = stream->read(reinterpret_cast<unsigned char*>(text.data()) + begin, room);
        text.resize(begin + static_cast<std::size_t>(count));
        if (count < static_cast<std::int64_t>(room)) break;
    }
    const bool whole = stream->geterror() == 0;
    Port::File::close(stream);
    return whole ? std::optional(std::move(text)) : std::nullopt;
}

std::string findInstalledFile(const std::string& name) {
    const char* const installation = Port_Env::GetEnv("DORVEL");
    if (!installation || !*installation) return {};  // the list would end the process
    for (const auto& folder : Port::DorvelPath::GetInstance()) {
        const std::string path = std::string(folder) + '/' + name;
        if (Port::File::isfile(path)) return path;
    }
    return {};
}

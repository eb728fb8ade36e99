#include "foundation/portability/files/UT_PATH.h"

#include <cstring>
#include <string_view>

#include "foundation/portability/text/UT_STR.h"
#include "foundation/portstd/Port_Text.h"

namespace {

void write(char* out, std::string_view text) {
    if (!out) return;
    std::memmove(out, text.data(), text.size());
    out[text.size()] = 0;
}

const char* lastPart(const char* path) {
    const char* slash = std::strrchr(path, '/');
    return slash ? slash + 1 : path;
}

constexpr std::string_view kDosCharacters =
    "!\"#$%&'()*-0123456789:?@ABCDEFGHIJKLMNOPQRSTUVWXYZ^_`abcdefghijklmnopqrstuvwxyz{}~";

bool isDosPart(std::string_view part) {
    if (part == "." || part == "..") return true;
    const std::size_t dot = part.rfind('.');
    const std::string_view base = part.substr(0, dot);
    const std::string_view extension = dot == part.npos ? std::string_view() : part.substr(dot + 1);
    return !base.empty() && base.size() <= 8 && extension.size() <= 3 &&
           base.find_first_not_of(kDosCharacters) == base.npos &&
           extension.find_first_not_of(kDosCharacters) == extension.npos;
}

}  // namespace

const char* UT_PATH::GetExt(const char* path, char* out) {
    if (!path) return nullptr;
    const char* dot = std::strrchr(lastPart(path), '.');
    write(out, dot ? dot + 1 : "");
    return dot ? dot + 1 : nullptr;
}

const char* UT_PATH::GetRoot(const char* path, char* out) {
    if (!path || !out) return write(out, ""), nullptr;
    const char* dot = std::strrchr(lastPart(path), '.');
    write(out, dot ? std::string_view(path, dot) : path);
    return dot ? dot + 1 : nullptr;
}

const char* UT_PATH::GetBase(const char* path, char* out) {
    if (!path) return write(out, ""), nullptr;
    const std::string_view part = lastPart(path);
    write(out, part == "." || part == ".." ? part : part.substr(0, part.rfind('.')));
    return part.data();
}

const char* UT_PATH::GetTail(const char* path, char* out) {
    if (!path) return nullptr;
    write(out, lastPart(path));
    return lastPart(path);
}

const char* UT_PATH::GetHead(const char* path, char* out) {
    const char* slash = path ? std::strrchr(path, '/') : nullptr;
    if (!slash || !out) return write(out, ""), nullptr;
    write(out, {path, slash});
    return slash + 1;
}

bool UT_PATH::IsDos(const char* path) {
    if (!path || !*path) return false;
    std::string_view rest(path);
    if (rest.size() >= 2 && UT_STR::IsAlpha(rest[0]) && rest[1] == ':') rest.remove_prefix(2);
    if (rest.empty()) return true;
    if (rest.starts_with('/')) rest.remove_prefix(1);
    for (;;) {
        const std::size_t slash = rest.find('/');
        if (!isDosPart(rest.substr(0, slash))) return false;
        if (slash == rest.npos) return true;
        rest.remove_prefix(slash + 1);
    }
}

char* UT_PATH::InternalPath(char* path) {
    Port::strrepl(path, '\\', '/');
    return Port::strlwr(path);
}

char* UT_PATH::ExternalPath(char* path) {
    Port::strrepl(path, '/', '\\');
    return path;
}

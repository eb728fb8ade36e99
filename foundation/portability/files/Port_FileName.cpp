/*
 * Splits a file name into mount, path, base and extension and puts full, normalized or shortened
 * names together from them. The setters bring their parts into a fixed form: a path is empty or
 * ends in '/', and an extension is empty or begins with '.'. The getters rely on this and mostly
 * just join the parts. The functions that need an absolute name ask for the current directory and
 * may store a path in the object on the way.
 */
#include "foundation/portability/files/Port_FileName.h"

#include <algorithm>
#include <string>
#include <vector>

#include "foundation/portability/detail/PathText.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"

namespace Port {
namespace {

std::string slashed(std::string_view text) {
    std::string result(text);
    std::ranges::replace(result, '\\', '/');
    return result;
}

// An empty text stays empty; with a separator it would turn into the root.
std::string asFolder(std::string text) {
    if (!text.empty() && !text.ends_with('/')) text += '/';
    return text;
}

// The root keeps its separator: without it, it would be no name at all.
std::string_view withoutTrailingSlash(std::string_view text) {
    if (text.size() > 1 && text.ends_with('/')) text.remove_suffix(1);
    return text;
}

bool beginsWithMount(std::string_view text) {
    return text.size() >= 2 && UT_STR::IsAlpha(text[0]) && text[1] == ':';
}

}  // namespace

FileName::FileName(Text mount, Text path, Text base, Text extension) {
    SetMount(mount);
    SetPath(path);
    SetBase(base);
    SetExtension(extension);
}

// Leaves out native_, which only holds the text for the object's own conversion to const char*.
FileName::FileName(const FileName& other) : parts_(other.parts_) {}

FileName& FileName::operator=(const FileName& other) {
    parts_ = other.parts_;
    return *this;
}

FileName& FileName::operator=(const char* fullName) {
    SetFullName(fullName);
    return *this;
}

// "C:\dir\file.tar.gz" becomes "C:", "/dir/", "file.tar" and ".gz". The text is copied before
// Empty(), so it may come from this object's own parts.
void FileName::SetFullName(Text text) {
    std::string name = slashed(text);
    Empty();
    if (beginsWithMount(name)) {
        SetMount(name.substr(0, 2));
        name.erase(0, 2);
    }
    std::string_view tail(name);
    tail.remove_prefix(name.rfind('/') + 1);
    // These two are folders, so "a/.." has the path "a/../" and no base.
    if (tail == "." || tail == "..") tail = {};
    SetPath(std::string_view(name).substr(0, tail.empty() ? name.npos : name.size() - tail.size()));

    const std::size_t dot = tail.rfind('.');
    // A dot in front starts no extension: ".profile" is all base.
    const bool extended = dot != tail.npos && dot != 0;
    SetBase(tail.substr(0, extended ? dot : tail.npos));
    if (extended) SetExtension(tail.substr(dot));
}

// "C" and "C:/" both become "C:", while "//server/" becomes "//server" without a colon. A text of
// separators alone leaves no mount.
void FileName::SetMount(Text text) {
    std::string mount = slashed(text);
    mount.erase(mount.find_last_not_of('/') + 1);
    if (!mount.empty() && !mount.starts_with("//") && !mount.ends_with(':')) mount += ':';
    parts_.mount = mount;
}

void FileName::SetPath(Text text) { parts_.path = withoutRepeatedSlashes(asFolder(slashed(text))); }

void FileName::SetBase(Text text) { parts_.base = text; }

void FileName::SetExtension(Text text) {
    parts_.extension = text;
    if (!text.empty() && !text.starts_with('.')) parts_.extension.Insert(0, '.');
}

void FileName::SetTail(Text text) {
    const std::size_t dot = text.rfind('.');
    SetBase(text.substr(0, dot));
    // A dot at the end is dropped and gives no extension. For an empty text size() - 1 wraps round
    // to npos, so the comparison is false there, too.
    SetExtension(dot < text.size() - 1 ? text.substr(dot + 1) : "");
}

void FileName::SetHead(Text text) { SetFullName(std::string(text) + '/'); }

void FileName::Empty() { parts_ = Parts(); }

void FileName::PushPathStart(Text folders) {
    if (isAbsolute()) {
        PORT_MESSAGE("Portability").issueStatus("Prepending components to an absolute path is invalid.\n");
        return;
    }
    parts_.path = asFolder(slashed(folders)) + std::string(parts_.path);
}

void FileName::PushPathEnd(Text folders) {
    if (folders.empty()) return;
    std::string added = slashed(folders);
    // The path brings its own separator, so "a/" and "/b" give "a/b/". With an empty path the
    // result is relative.
    if (added.starts_with('/')) added.erase(0, 1);
    parts_.path = asFolder(asFolder(std::string(parts_.path)) + added);
}

// "/a/b/" answers "a" and leaves "b/", so an absolute path becomes relative. An empty path answers
// an empty text, which ends the loop in GetAbbreviatedName().
FileName::String FileName::PopPathStart() {
    std::string_view path = parts_.path;
    if (path.starts_with('/')) path.remove_prefix(1);
    const String first = path.substr(0, path.find('/'));
    path.remove_prefix(std::min<std::size_t>(first.size() + 1, path.size()));
    parts_.path = String(path);
    return first;
}

// "/a/b/" answers "b" and leaves "/a/". The first character taken off is the separator that ends
// every stored path.
FileName::String FileName::PopPathEnd() {
    std::string_view path = parts_.path;
    if (path.empty()) return {};
    path.remove_suffix(1);
    const std::size_t start = path.rfind('/') + 1;
    const String last = path.substr(start);
    parts_.path = String(path.substr(0, start));
    return last;
}

FileName::String FileName::GetMount(bool) const { return parts_.mount; }

FileName::String FileName::GetHead(bool asStored, bool noTrailingSeparator) const {
    const String head = GetMount(asStored) + parts_.path;
    return noTrailingSeparator ? String(withoutTrailingSlash(head)) : head;
}

FileName::String FileName::GetName() const {
    return parts_.mount + parts_.path + parts_.base + parts_.extension;
}

// Null or an empty text asks whether there is no extension. The dot is optional: "txt" is compared
// from behind the stored one.
bool FileName::HasExtension(const char* extension) const {
    if (!extension || !*extension) return !HasExtension();
    const int dot = *extension == '.' ? 0 : 1;
    return HasExtension() && UT_STR::ICompare(parts_.extension.c_str() + dot, extension) == 0;
}

// The mount is left out, since the colon in "C:" would make it invalid.
bool FileName::IsValidPath() const {
    const std::string text(parts_.path + parts_.base + parts_.extension);
    return text.find_first_of("<>|:*?\"\n\t") == text.npos;
}

// Works on the text alone, without asking the file system. "a/b/../c/" becomes "a/c/", but
// "a/../b/" stays, as its first folder is fixed. In an absolute path a ".." that has nothing to
// take away is dropped: "/../a/" becomes "/a/".
FileName::String FileName::Normalize(bool asStored) const {
    const std::string_view path = parts_.path;
    const std::size_t fixed = isAbsolute() ? 0 : 1;  // the first folder of a relative path stays
    std::vector<std::string_view> folders;
    for (std::size_t at = 0; at < path.size();) {
        const std::string_view folder = path.substr(at, path.find('/', at) - at);
        at += folder.size() + 1;
        if (folder.empty() || folder == ".") continue;
        if (folder != "..") {
            folders.push_back(folder);
        } else if (folders.size() > fixed && folders.back() != "..") {
            folders.pop_back();
        } else if (!isAbsolute()) {
            folders.push_back(folder);
        }
    }
    std::string normalized(GetMount(asStored));
    if (isAbsolute()) normalized += '/';
    for (const std::string_view folder : folders) normalized.append(folder) += '/';
    return normalized.append(parts_.base).append(parts_.extension);
}

// Mount and path of the full name.
FileName::String FileName::fullHead(const char* defaultMount, const char* defaultPath) {
    std::string mount(parts_.mount);
    if (mount.empty() && defaultMount) {
        FileName standIn;
        standIn.SetMount(defaultMount);
        // SetMount() brings the default into its usual form first, so "C" gives "C:"; no more than
        // two characters are used.
        mount = std::string_view(standIn.parts_.mount).substr(0, 2);
    }
    // This stays in the object after the call, as does the current directory below when there is
    // no path.
    if (!HasPath() && defaultPath) SetPath(defaultPath);
    if (isAbsolute()) return mount.append(parts_.path);

    // No system that has mounts tells their current directories here.
    if (!mount.empty()) return HasPath() ? asFolder(mount).append(parts_.path) : mount;
    const std::string here = asFolder(std::string(File::getcwd()));
    if (!HasPath()) SetPath(here);
    return isAbsolute() ? parts_.path : here + parts_.path;
}

FileName::String FileName::GetFullName(bool, const char* defaultMount, const char* defaultPath,
                                       const char* defaultBase, const char* defaultExtension,
                                       bool noTrailingSeparator) {
    // Default base and extension go into a copy, so unlike the path they don't stay in the object.
    FileName tail(*this);
    if (!HasBase() && defaultBase) tail.SetBase(defaultBase);
    if (!HasExtension() && defaultExtension) tail.SetExtension(defaultExtension);
    const String name = fullHead(defaultMount, defaultPath) + tail.GetTail();
    return noTrailingSeparator ? String(withoutTrailingSlash(name)) : name;
}

FileName::operator const char*() {
    // Kept in the object so that the pointer outlives this call; the next conversion replaces the
    // text.
    native_ = MakeNative();
    return native_.c_str();
}

FileName::String FileName::GetAbsolutePath(bool asStored) {
    return FileName(MakeNative().c_str()).Normalize(asStored);
}

FileName::String FileName::GetNameAsURL() {
    const std::string name(GetAbsolutePath(false));
    return beginsWithMount(name) ? "file:///" + name.substr(0, 1) + '|' + name.substr(2) : "file:" + name;
}

FileName::String FileName::GetAbbreviatedName(int maxLength, bool keepLongTail) {
    // Without its last separator a folder has a tail of its own: "user" for "/home/user/".
    const String full(withoutTrailingSlash(MakeNative()));
    const auto room = static_cast<unsigned>(maxLength);  // a negative length is no limit
    if (full.size() <= room) return full;

    FileName rest(full.c_str());
    const String tail = rest.GetTail();
    if (tail.size() > room) return keepLongTail ? tail : String();
    const String start = rest.GetMount() + "/.../";
    // Drops folders from the front until the rest fits. With room for 18, "/home/user/docs/a.txt"
    // gives "/.../user/docs/a.txt" with 20 characters, then "/.../docs/a.txt" with 15, which is
    // the answer. If even "/.../a.txt" is too long, the tail alone is left.
    while (!rest.PopPathStart().empty()) {
        const String shortened = start + rest.GetPath() + tail;
        if (shortened.size() <= room) return shortened;
    }
    return tail;
}

}  // namespace Port

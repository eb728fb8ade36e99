#pragma once

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// The name of a file or folder, taken apart:
//   mount      "C:", only in names that come from a machine with drives
//   path       "/dir/sub/" or "sub/", always with its last '/'
//   base       "file.tar"
//   extension  ".gz", with its dot
// Texts may separate folders by '/' or '\'; the name itself and all results know only '/'.
// One thread at a time uses a name, also to read it: see GetFullName.
class DORVEL_API FileName {
public:
    using Text = StringArgument<char>;
    using String = StringBase<char>;

    static constexpr char GetPathSeparator() { return '/'; }

    FileName() = default;
    FileName(const char* fullName) { SetFullName(fullName); }
    FileName(Text mount, Text path, Text base, Text extension);
    FileName(const FileName& other);
    FileName& operator=(const FileName& other);
    FileName& operator=(const char* fullName);
    virtual ~FileName() = default;

    // Takes a whole name apart. The extension begins at the last dot, unless that is the first
    // character of the file's name (".profile"); "." and ".." belong to the path.
    void SetFullName(Text text);
    void SetMount(Text text);  // "C", "C:" or "C:/"
    void SetPath(Text text);   // with or without its last separator
    void SetBase(Text text);
    void SetExtension(Text text);  // with or without its dot
    // Sets base and extension from one text. Here ".profile" is an extension, and a dot at the end is lost.
    void SetTail(Text text);
    // Sets mount and path from the name of a folder. The name has no base and extension afterwards.
    void SetHead(Text text);
    void Empty();

    // Puts folders in front of the path. An absolute path has no room there: a message says so and
    // the name stays.
    void PushPathStart(Text folders);
    void PushPathEnd(Text folders);
    // Takes the first or last folder off the path and answers it; empty when there is none. Without
    // its first folder an absolute path becomes relative.
    String PopPathStart();
    String PopPathEnd();

    // `asStored`, here and below, would choose between a drive and the network share behind it; on this
    // system it changes nothing.
    String GetMount(bool asStored = true) const;
    String GetPath() const { return parts_.path; }
    String GetBase() const { return parts_.base; }
    String GetExtension() const { return parts_.extension; }
    String GetTail() const { return parts_.base + parts_.extension; }
    String GetHead(bool asStored, bool noTrailingSeparator) const;
    String GetName() const;  // all four parts, as they are

    bool HasMount() const { return !parts_.mount.empty(); }
    bool HasPath() const { return !parts_.path.empty(); }
    bool HasBase() const { return !parts_.base.empty(); }
    bool HasExtension() const { return !parts_.extension.empty(); }
    // Whether the name has this extension, with or without its dot and whatever its case. Null and ""
    // ask for a name without one.
    bool HasExtension(const char* extension) const;
    bool IsEmpty() const { return !HasMount() && !HasPath() && !HasBase() && !HasExtension(); }
    // Whether other systems would take the name as well: none of < > | : * ? " and no line feed or tab
    // behind the mount.
    bool IsValidPath() const;

    // The name without its "." and ".." steps. A ".." stays where the path doesn't tell what it leads
    // to: at the start of a relative path and behind its first folder.
    String Normalize(bool asStored) const;

    // The name seen from the current directory, with a text in place of each part that is missing. A
    // name without a path keeps the one that it was given here, so it means the same file from then on.
    String GetFullName(bool asStored, const char* defaultMount, const char* defaultPath,
                       const char* defaultBase, const char* defaultExtension, bool noTrailingSeparator);
    // The full name without defaults: what the operating system opens.
    String MakeNative() { return MakeCanonical(true); }
    String MakeCanonical(bool asStored) {
        return GetFullName(asStored, nullptr, nullptr, nullptr, nullptr, false);
    }
    // The text of MakeNative(), valid until the next conversion of this object.
    operator const char*();
    // The full name, normalized.
    String GetAbsolutePath(bool asStored);
    String GetNameAsURL();  // "file:/dir/file.txt"
    // The native name in at most `maxLength` characters, for display: first folders give way to "...".
    // When not even the file's own name fits, that name (keepLongTail) or nothing.
    String GetAbbreviatedName(int maxLength, bool keepLongTail);

private:
    struct Parts {
        String mount, path, base, extension;
    };

    bool isAbsolute() const { return parts_.path[0] == '/'; }
    String fullHead(const char* defaultMount, const char* defaultPath);

    Parts parts_;
    String native_;
};

}  // namespace Port

#pragma once

#include "platform/Export.h"

// Functions on the texts of paths whose folders are separated by '/'.
//
// Each answers a place inside `path`. `out`, if not null, receives the part that the function is named for;
// it needs as much room as the path and is emptied when the path has no such part. The comments name first
// what `out` receives, then the place.
class DORVEL_API UT_PATH {
public:
    // "txt" of "dir/file.txt", and the place of "txt". The answer is null when the last part has no dot.
    static const char* GetExt(const char* path, char* out);
    // "dir/file.tar" of "dir/file.tar.gz", and the place of "gz". Without `out` the answer is null.
    static const char* GetRoot(const char* path, char* out);
    // "file.tar" of "dir/file.tar.gz", and the place of "file.tar.gz". "." and ".." stay whole.
    static const char* GetBase(const char* path, char* out);
    // "file.tar.gz" of "dir/file.tar.gz", and its place.
    static const char* GetTail(const char* path, char* out);
    // "dir" of "dir/file.tar.gz", and the place of "file.tar.gz". The answer is null for a path without a
    // '/', and without `out`.
    static const char* GetHead(const char* path, char* out);

    static char* GetExt(char* path, char* out) { return same(&GetExt, path, out); }
    static char* GetRoot(char* path, char* out) { return same(&GetRoot, path, out); }
    static char* GetBase(char* path, char* out) { return same(&GetBase, path, out); }
    static char* GetTail(char* path, char* out) { return same(&GetTail, path, out); }
    static char* GetHead(char* path, char* out) { return same(&GetHead, path, out); }

    // Whether DOS could have made the path: names of up to 8 characters with extensions of up to 3.
    static bool IsDos(const char* path);
    // These change the path itself and answer it: they make "c:/dir" of "C:\Dir", and "c:\dir" of "c:/dir".
    static char* InternalPath(char* path);
    static char* ExternalPath(char* path);

private:
    using Function = const char*(const char*, char*);
    static char* same(Function* function, char* path, char* out) {
        return const_cast<char*>(function(path, out));
    }
};

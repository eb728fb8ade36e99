/*
 * Provides seeds and readers for segmented files, pointer files and name caches. The seeds are
 * made by the program's own writers in a temporary folder and read back as bytes. The readers take
 * such a file apart again under a Survival object, whose refusal ends the run quietly.
 */
#include <deque>

#include "foundation/portability/files/Port_File.h"
#include "tests/fuzz/Survival.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"
#include "utilities/files/UT_IFILE.h"
#include "utilities/files/UT_PTRFILE.h"
#include "utilities/text/UT_NCH_CACHE.h"
#include "utilities/text/Util_NameCache.h"

namespace {

// What `write` writes into a pointer file.
template <class Write>
std::string pointerFile(Write write) {
    const platform::TestFolder folder;
    UT_PTRFILE file(Port::Stream::Write);
    Port::File::open(folder / "file", &file, true);
    write(file);
    // Closed before the folder reads the file, so that nothing written is still held back by the
    // stream.
    Port::File::close(&file);
    return folder.read("file");
}

template <class Cache>
void readNames(const char* path) try {
    const Survival survival;
    Cache names;
    UT_PTRFILE file(Port::Stream::Read);
    Port::File::open(path, &file, false);
    names.read(&file);
    names.clean();
} catch (const Survival::Refused&) {
}

}  // namespace

std::vector<std::string> segmentedFileSeeds() {
    const platform::TestFolder folder;
    UT_IFILE file;
    file.create((folder / "file").c_str());
    // One name comes twice, so that the file has segments that their name alone can't tell apart.
    for (const char* name : {"first", "second", "first"}) {
        *file.putdataseg(name, 1, 2) << "bytes of " << name;
        file.enddataseg();
    }
    file.unload();
    return {folder.read("file")};
}

void readSegmentedFile(std::string_view, const char* path) try {
    const Survival survival;
    UT_IFILE file;
    if (!file.load(path)) return;
    for (UT_IFILESEGINFO segment; file.getnextseginfo(segment);) {
        std::string bytes(static_cast<std::size_t>(segment.getsize()), '\0');
        Port::Stream* const stream = file.getdataseg(segment.getname(), -1, nullptr);
        stream->read(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size());
    }
    file.unload();
} catch (const Survival::Refused&) {
}

std::vector<std::string> pointerFileSeeds() {
    return {pointerFile([](UT_PTRFILE& file) {
        const char objects[5] = {};
        for (int i = 0; i < 5; ++i) {
            // Each record is an object's own number and two references, as readPointerFile
            // expects. Record 1 is 1, 2, 3, which points ahead to objects that are still to come;
            // record 0 is 0, 1, 0, which points to itself.
            for (const int other : {i, (i + 1) % 5, i * 3 % 5}) file.writeptr(&objects[other]);
        }
    })};
}

void readPointerFile(std::string_view, const char* path) try {
    const Survival survival;
    struct Object {
        void* fields[2];
    };
    // A deque leaves its elements in place when it grows at the end. The addresses given to
    // registerptr and fixptr must hold until the last pointer is fixed, which a growing vector
    // would not allow.
    std::deque<Object> objects;
    UT_PTRFILE file(Port::Stream::Read);
    Port::File::open(path, &file, false);
    for (void* number; file.readptr(number) == 4;) {
        Object& object = objects.emplace_back();
        file.registerptr(number, &object);
        for (void*& field : object.fields) {
            // The field takes the number from the file first; fixptr then gets the address of the
            // field, as the object meant may come later.
            file.readptr(field);
            file.fixptr(&field);
        }
    }
    while (file.checkptrs()) continue;
    file.flush_fixtable();
} catch (const Survival::Refused&) {
}

std::vector<std::string> nameCacheSeeds() {
    return {pointerFile([](UT_PTRFILE& file) {
        UT_NCH_CACHE names;
        for (const char* name : {"", "net", "net_0", "a much longer name", "another long name"})
            names.add(name, 2);
        names.write(&file, false);
    })};
}

// Each call opens the file anew and catches its own refusal, so the second cache reads the same
// bytes whatever became of the first.
void readNameCache(std::string_view, const char* path) {
    readNames<UT_NCH_CACHE>(path);
    readNames<Util::NameCache::Cache>(path);
}

#include <minizip/zip.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

#include "foundation/streams/ZipArchive.h"
#include "tests/fuzz/formats.h"

// One member that is packed and one that is not.
std::vector<std::string> archiveSeeds() {
    char path[] = "/tmp/fuzz.XXXXXX";
    ::close(::mkstemp(path));
    const zipFile zip = zipOpen64(path, APPEND_STATUS_CREATE);
    for (const int method : {0, Z_DEFLATED}) {
        const char* name = method ? "packed" : "stored";
        zipOpenNewFileInZip64(zip, name, nullptr, nullptr, 0, nullptr, 0, nullptr, method, 9, 0);
        zipWriteInFileInZip(zip, "some text, some more text", 25);
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    ::unlink(path);
    return {bytes};
}

void readArchive(std::string_view, const char* path) {
    ksl::iostreams::ZipArchive archive(path);
    char buffer[100];
    for (const char* name : {"stored", "packed"}) {
        archive.openMember(name);
        while (archive.read(buffer, sizeof buffer) > 0) continue;
        archive.moveTo(archive.size() / 2);
        archive.read(buffer, sizeof buffer);
    }
}

#include <fcntl.h>
#include <unistd.h>

#include "foundation/portability/streams/Port_Compress.h"
#include "tests/fuzz/formats.h"

namespace {

std::string record(unsigned char enciphered, unsigned char base64, const std::string& text) {
    Port_Compress compress;
    compress.SetCompressFlags(enciphered, base64);
    std::string bytes(500, 0);
    const auto size = compress.Compress(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size(),
                                        reinterpret_cast<const unsigned char*>(text.data()), text.size());
    return bytes.substr(0, size);
}

}  // namespace

// Records of every form one behind the other.
std::vector<std::string> recordSeeds() {
    return {record(0, 0, "one") + record(1, 0, "another one, another one") + record(0, 1, "three") +
            record(1, 1, "the fourth")};
}

void readRecords(std::string_view bytes, const char* path) {
    static Port_Compress compress;
    std::vector<unsigned char> out(300);
    compress.UnCompress(out.data(), out.size(), reinterpret_cast<const unsigned char*>(bytes.data()),
                        bytes.size());
    const int descriptor = ::open(path, O_RDONLY);
    const Port::FileDesc file(descriptor);
    Port_Compress::GetNumRecords(file);
    Port::FileDesc(file).lseek(0, SEEK_SET);
    compress.Read(file, out.data(), out.size());
    ::close(descriptor);
}

#include "foundation/streams/chain_builders.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <optional>

#include "foundation/streams/detail/Container.h"
#include "foundation/streams/detail/Hybrid.h"
#include "foundation/streams/detail/PlainChain.h"

namespace ksl::iostreams {
namespace {

using filter::Stages;
using std::ios_base;

constexpr int kReading = ios_base::in | ios_base::binary;

enum class Cipher { None, Des, Aes, Hybrid };

struct Version {
    std::string_view tag;
    Cipher cipher;
};

constexpr Version kVersions[] = {
    {"DvrV37EB", Cipher::None}, {"DvrV33EB", Cipher::Des},    {"DvrV38EB", Cipher::Des},
    {"DvrV80EB", Cipher::Des},  {"DvrV50EB", Cipher::Aes},    {"DvrV51EB", Cipher::Aes},
    {"DvrV60EB", Cipher::Aes},  {"DvrV61EB", Cipher::Aes},    {"DvrV62EB", Cipher::Aes},
    {"DvrV64EB", Cipher::Aes},  {kHybridTag, Cipher::Hybrid},
};
// Compressed records and older containers, whose payload is that of version 3.7.
constexpr std::string_view kLikeVersion37[] = {"DvrV37DB", "DvrV32DB", "DvrV34EB", "DvrV35EB", "DvrV36EB"};

std::string textOf(std::string_view tag) { return {tag[4], '.', tag[5]}; }

const Version* versionOf(std::string_view tag) {
    if (std::ranges::find(kLikeVersion37, tag) != std::end(kLikeVersion37)) return &kVersions[0];
    const auto found = std::ranges::find(kVersions, tag, &Version::tag);
    return found == std::end(kVersions) ? nullptr : found;
}

// The first eight bytes of a file, empty when it has fewer; nothing when they can't be read. A pipe gives
// none: they couldn't be put back.
std::optional<std::string> tagOf(device::file_source& source) {
    const auto position = source.seek(0, ios_base::cur);
    if (position < 0) return std::string();
    errno = 0;
    std::string tag(kTagSize, '\0');
    const bool isWhole = source.seek(0, ios_base::beg) == 0 && readAll(source, tag.data(), kTagSize);
    if (errno != 0 || source.seek(position, ios_base::beg) != position) return std::nullopt;
    return isWhole ? tag : std::string();
}

// What is in a file that somebody may only write to: appending has to know it.
device::file_source contentOf(const location& file) {
    if (file.path || (::fcntl(file.descriptor, F_GETFL) & O_ACCMODE) != O_WRONLY) return {file, kReading};
    return {("/proc/self/fd/" + std::to_string(file.descriptor)).c_str(), kReading};
}

std::string tagOf(const location& file) {
    device::file_source source = contentOf(file);
    return source.is_open() ? tagOf(source).value_or("") : std::string();
}

// Whether a file that is to go on has anything to go on from. What was written to a pipe or a device has
// gone.
bool hasContent(const location& file) {
    struct stat status;
    const int answer = file.path ? ::stat(file.path, &status) : ::fstat(file.descriptor, &status);
    return answer == 0 ? S_ISREG(status.st_mode) && status.st_size > 0 : errno != ENOENT;
}

Descriptor openSink(const location& file, int mode) {
    if (file.path) return Descriptor(file.path, ios_base::openmode(mode) | ios_base::out);
    Descriptor sink(file.descriptor);
    if (mode & ios_base::ate) sink.seek(0, ios_base::end);
    return sink;
}

// The key in the first block; empty when there is none or it isn't meant for this installation.
std::vector<std::uint8_t> sessionKeyIn(device::file_source& source) {
    Block wrapped;
    source.seek(0, ios_base::beg);
    return readBlock(source, wrapped) ? filter::unwrapSessionKey(wrapped) : std::vector<std::uint8_t>();
}

// `sessionKey` is a hybrid container's.
template <template <class> class Stage>
void addCipher(Stages& stages, const Version& version, std::vector<std::uint8_t> sessionKey) {
    using filter::dp_aes_keys, filter::dp_des_keys;
    const auto text = textOf(version.tag);
    switch (version.cipher) {
        case Cipher::None:
            break;
        case Cipher::Des:
            stages.push_back(std::make_unique<Stage<dp_des_keys>>(dp_des_keys(text)));
            break;
        case Cipher::Aes:
            stages.push_back(std::make_unique<Stage<dp_aes_keys>>(dp_aes_keys(text)));
            break;
        case Cipher::Hybrid:
            stages.push_back(std::make_unique<Stage<dp_aes_keys>>(dp_aes_keys(std::move(sessionKey))));
            break;
    }
}

void pushReader(const Version& version, device::file_source source, filtering_stream<input>& stream) {
    std::vector<std::uint8_t> sessionKey;
    if (version.cipher == Cipher::Hybrid) {
        sessionKey = sessionKeyIn(source);
        if (sessionKey.empty()) return;
    }
    Stages stages;
    addCipher<filter::dp_decrypt>(stages, version, std::move(sessionKey));
    stages.push_back(std::make_unique<filter::dp_decompress>());
    stream.push(
        std::make_unique<filter::dp_reader>(std::string(version.tag), std::move(source), std::move(stages)));
}

// The file is touched last: a missing key or a damaged container leaves it as it was.
void pushWriter(const Version& version, const location& file, int mode, filtering_stream<output>& stream) {
    std::int64_t plainSize = 0;
    std::vector<std::uint8_t> sessionKey;
    if (mode & ios_base::app && hasContent(file)) {
        device::file_source existing = contentOf(file);
        const BlockIndex index(existing);
        if (!index.isWhole()) return;
        plainSize = index.plainSize();
        if (version.cipher == Cipher::Hybrid) {
            sessionKey = sessionKeyIn(existing);
            if (sessionKey.empty()) return;
        }
    }
    std::optional<Block> keyBlock;
    if (version.cipher == Cipher::Hybrid && sessionKey.empty())
        sessionKey = filter::makeSessionKey(keyBlock.emplace());

    Stages stages;
    stages.push_back(std::make_unique<filter::dp_compress>());
    addCipher<filter::dp_encrypt>(stages, version, std::move(sessionKey));

    Descriptor sink = openSink(file, mode);
    if (!sink.isOpen()) return;
    if (!file.path && !(mode & ios_base::app) && !sink.truncateHere()) return;
    if (keyBlock && !filter::writeBlock(sink, version.tag, *keyBlock)) return;
    stream.push(std::make_unique<filter::dp_writer>(std::string(version.tag), std::move(sink),
                                                    std::move(stages), plainSize));
}

}  // namespace

void basic_file::operator()(const location& file, filtering_stream<input>& stream) const {
    device::file_source source(file, mode_);
    if (source.is_open()) stream.push(std::make_unique<PlainInput>(std::move(source)));
}

void basic_file::operator()(const location& file, filtering_stream<output>& stream) const {
    auto sink = openSink(file, mode_);
    if (sink.isOpen()) stream.push(std::make_unique<PlainOutput>(std::move(sink)));
}

void dp_version::operator()(const location& file, filtering_stream<input>& stream) const {
    device::file_source source(file, mode_);
    if (source.is_open()) pushReader(*versionOf(tag_), std::move(source), stream);
}

void dp_version::operator()(const location& file, filtering_stream<output>& stream) const {
    pushWriter(*versionOf(tag_), file, mode_, stream);
}

void dp_autodetect::operator()(const location& file, filtering_stream<input>& stream) const {
    device::file_source source(file, mode_);
    if (!source.is_open()) return;
    const auto tag = tagOf(source);
    if (!tag) return;
    if (const Version* version = versionOf(*tag)) return pushReader(*version, std::move(source), stream);
    const bool isPipe = source.seek(0, ios_base::cur) < 0;
    auto plain = std::make_unique<PlainInput>(std::move(source));
    if (isPipe) plain->refuse([](std::string_view begin) { return versionOf(begin) != nullptr; });
    stream.push(std::move(plain));
}

void dp_autodetect::operator()(const location& file, filtering_stream<output>& stream) const {
    std::optional<std::string> tag = "";
    if (hasContent(file)) {
        device::file_source existing = contentOf(file);
        tag = existing.is_open() ? tagOf(existing) : std::nullopt;
    }
    if (!tag) return;
    if (const Version* version = versionOf(*tag)) {
        pushWriter(*version, file, mode_, stream);
    } else {
        basic_file{mode_}(file, stream);
    }
}

bool dp::is_dp_format(const location& file) { return tagOf(file).starts_with("DvrV"); }

bool dp::is_encrypted(const location& file) {
    const auto tag = tagOf(file);
    return tag.starts_with("DvrV") && tag[6] == 'E';
}

std::string dp::get_version(const location& file) {
    const auto tag = tagOf(file);
    return tag.starts_with("DvrV") ? textOf(tag) : std::string();
}

}  // namespace ksl::iostreams

/*
 * Takes a device's name, register length, IDCODE and BYPASS instruction from its BSDL description.
 * The reader works from a path, so readBsdlText() writes its text to a temporary file and then
 * goes the way of readBsdlFile().
 */
#include "engine/jtag/detail/devices/BsdlDevice.h"

#include <filesystem>
#include <fstream>

#include "engine/bsdl/BsdlReader.h"
#include "engine/jtag/detail/session/Session.h"
#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/files/Port_File.h"

namespace PelRT {
namespace {

// Removes the file at the end of the scope, also when the reading throws. A removal that fails is
// only reported to the session and doesn't change the outcome.
class TemporaryFile {
public:
    TemporaryFile(const Session& session, const std::string& name)
        : session_(session), path_(Pel_Util::createDotPelorinTempFile(name)) {}
    ~TemporaryFile() {
        if (Port::File::remove(path_)) return;
        session_.sendMessage(PEL_MSG_ERROR,
                             "Could not remove temporary file: " + path_ +
                                 ".\nTry deleting file manually from the .pelorin directory.\n");
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;

    const std::string& path() const { return path_; }

private:
    const Session& session_;
    const std::string path_;
};

// Ones only, which every device understands, where the description doesn't list the instruction.
std::string bypassOf(const BsdlReader& device) {
    constexpr const char* kBypass = "BYPASS";
    // With a register of 4 bits and no BYPASS listed, the result is "1111".
    return device.getNumberInstructionOpcode(kBypass) > 0 ? device.getInstructionOpcode(kBypass)
                                                          : std::string(device.getInstructionLength(), '1');
}

}  // namespace

BsdlDevice readBsdlFile(const std::string& path) {
    // In place of a file that it can't open, the reader would take the installation's for a part of that
    // name.
    const std::string name = Port::FilePath(path).text();
    std::error_code ignored;
    // The error code only keeps is_regular_file() from throwing, since a failure answers false
    // anyway. Opening a stream then shows whether the file can be read.
    if (!std::filesystem::is_regular_file(name, ignored) || !std::ifstream(name)) {
        throw Pel_Exception("Unable to open BSDL file: '" + path + "'");
    }
    const BsdlReader::Holder reader(BsdlReader::CreateBsdlReader(path));
    if (!reader) throw Pel_Exception("Could not obtain a BsdlReader\n");
    return {reader->getCompName(), reader->getInstructionLength(), reader->getIdcode(), bypassOf(*reader)};
}

BsdlDevice readBsdlText(const Session& session, const std::string& fileName, std::string_view text) {
    // Lives until the result has been made. The device holds strings of its own, so it doesn't
    // need the file afterwards.
    const TemporaryFile file(session, fileName);
    // The flush brings a write error, such as a full disk, to light here. The stream is a
    // temporary that closes at the end of the condition, so the file is complete before it is read
    // again.
    if (!(std::ofstream(file.path(), std::ios::binary) << text).flush()) {
        throw Pel_Exception("Could not create temporary file: " + file.path() + "\n");
    }
    return readBsdlFile(file.path());
}

}  // namespace PelRT

// How the environment takes in files.
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/files/detail/FileReader.h"
#include "utilities/files/UT_PTRFILE.h"
#include "utilities/text/UT_NCH_CACHE.h"

using namespace netlist;

namespace {

// What `read` answers or, after RN_INVALID_DATA, nothing. By the time of the report the file has left no
// trace.
template <class Read>
auto readFile(RN_ENVIRONMENT& environment, UT_PTRFILE* file, Read read)
    -> std::optional<std::invoke_result_t<Read, FileReader&>> {
    try {
        require(file);
        FileReader reader(environment, *file);
        return read(reader);
    } catch (const DamagedFile&) {
        environment.get_namecache()->clean();
    }
    report(RN_INVALID_DATA);
    return std::nullopt;
}

}  // namespace

RN_DESIGN* RN_ENVIRONMENT::create_design(UT_PTRFILE* file, bool top_only) {
    auto design = readFile(*this, file, [&](FileReader& reader) { return reader.readDesign(top_only); });
    if (!design) return nullptr;
    designs_.l_append(design->get());
    return design->release();
}

RN_LIBRARY* RN_ENVIRONMENT::create_library(UT_PTRFILE* file) {
    auto library = readFile(*this, file, [](FileReader& reader) { return reader.readLibrary(); });
    if (!library) return nullptr;
    libraries_.l_append(library->get());
    return library->release();
}

bool RN_ENVIRONMENT::is_rnl_file(Port::Stream* stream) {
    if (!stream) return false;
    const bool matches = stream->readuint32() == kMagicNumber;
    stream->seekstart();
    return matches;
}

RN_FILE_TYPE RN_ENVIRONMENT::get_file_type(UT_PTRFILE* file) {
    const auto type = readFile(*this, file, [](FileReader& reader) { return reader.readHeader(); });
    if (file) file->seekstart();
    if (!type) return RN_CUT_FILE;
    expect(*type <= RN_LIBRARY_FILE, RN_INVALID_DATA);
    return *type;
}

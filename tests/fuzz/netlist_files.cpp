#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>

#include "foundation/portability/files/Port_File.h"
#include "tests/fuzz/Survival.h"
#include "tests/fuzz/formats.h"
#include "tests/support/HandMadeNetlist.h"
#include "tests/support/TestFolder.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/utilities/Rnl_DRC.h"
#include "tools/netlist/utilities/filters/Rnl_PropFilter.h"
#include "utilities/files/UT_PTRFILE.h"

namespace {

// What has been read must pass every check but that of the roots' pin names, which may end the process.
void abortAtFailedCheck(RN_STATUS code, const char*, int) {
    if ((code & RN_CLASS_BITS) == RN_CLASS_CHECK && code != RN_DESIGN_CHECK_FAILED) std::abort();
}

void use(RN_DESIGN& design) {
    for (const RN_BLOCK* const block : design.blocks()) {
        const RN_PRIMITIVE* const primitive = block->get_primitive();
        if (!primitive || primitive->get_width() != 0) block->check(&design);
    }
    for (const RN_NETWORK* const network : design.networks()) network->check();
    Port::Stream nowhere(Port::Stream::Write);
    design.dump(nowhere, 0, true, false, true, true);
    Rnl_DRC().run(&design);
    rn_env->create_library(nullptr, true)->create_design(&design);
    for (RN_BLOCK* const block : design.blocks()) design.eliminate_block(block, true, true);
    for (RN_BLOCK* const block : design.blocks()) design.delete_block(block, nullptr);
}

// The parser copies stray characters to standard output.
class SilentOutput {
public:
    SilentOutput() {
        const int nowhere = ::open("/dev/null", O_WRONLY);
        Port::File::getCout().flush();
        ::dup2(nowhere, STDOUT_FILENO);
        ::close(nowhere);
    }
    ~SilentOutput() {
        Port::File::getCout().flush();
        ::dup2(before_, STDOUT_FILENO);
        ::close(before_);
    }
    SilentOutput(const SilentOutput&) = delete;

private:
    const int before_ = ::dup(STDOUT_FILENO);
};

}  // namespace

std::vector<std::string> netlistSeeds() {
    const platform::TestFolder folder;
    RN_ENVIRONMENT environment;
    UT_PTRFILE in(Port::Stream::Read);
    Port::File::open(folder.write("design", presentDesignFile().bytes()), &in, false);
    RN_DESIGN* const design = environment.create_design(&in, false);
    RN_BLOCK* const root = design->get_log_root();
    RN_BLOCK* const unit = design->copy_block(root->children().first(), design->get_phys_root(), true, true);
    design->create_conn(design->create_signal(unit, "inner"), unit, 0);
    design->create_conn(design->create_signal(unit->get_parent(), "outer"), unit, 0);
    for (std::uint32_t type = 0; type <= RN_PROP_TIMINGSTR; ++type)
        unit->create_prop("any", RN_PROP_TYPE{type});

    RN_LIBRARY* const library = environment.create_library("cells", false);
    library->create_design(design)->clear_properties();
    library->create_design("empty")->clear_properties();
    library->alias_design("abc", "alias");
    library->clear_properties();
    UT_PTRFILE out(Port::Stream::Write);
    Port::File::open(folder / "library", &out, true);
    environment.write_library(&out, library);
    Port::File::close(&out);
    return {presentDesignFile().bytes(), oldDesignFile(1).bytes(), oldDesignFile(9).bytes(),
            oldDesignFile(13).bytes(), folder.read("library")};
}

void readNetlist(std::string_view, const char* path) try {
    const Survival survival;
    RN_ENVIRONMENT environment(nullptr, abortAtFailedCheck);
    UT_PTRFILE file(Port::Stream::Read);
    Port::File::open(path, &file, false);
    if (environment.get_file_type(&file) == RN_DESIGN_FILE) {
        if (RN_DESIGN* const design = environment.create_design(&file, false)) use(*design);
    } else if (const RN_LIBRARY* const library = environment.create_library(&file)) {
        for (const RN_LIBLINK* const link : library->links()) use(*link->design);
    }
} catch (const Survival::Refused&) {
}

std::vector<std::string> propertyFilterSeeds() {
    return {
        "#include \"/dev/null\" { A = X, B = Y }\n#include / { }\nX NODATA Y STRING { = on } FALSE TRUE\n",
        "// rules\nX INTEGER Y FLOAT { scale: 0.5, 1 = 2.5, 3 } FALSE TRUE\r\n"
        "X STRING Y STRING { \"a b\" = c, = d, e = } TRUE FALSE\nX STRING Y TIMINGSTR TRUE X TIMING Y STRING "
        "no\n"
        "X FLOAT Y INTEGER { scale: 1e300 } FALSE FALSE X PINREF Y PINREF FALSE\n",
    };
}

void readPropertyFilter(std::string_view bytes, const char* path) try {
    const Survival survival;
    const SilentOutput silence;
    const RN_ENVIRONMENT environment;
    const auto direction =
        bytes.size() % 2 ? Rnl_PropFilter::RNL_TO_EXTERNAL : Rnl_PropFilter::EXTERNAL_TO_RNL;
    const Rnl_PropFilter filter(path, nullptr, nullptr, direction);
    filter.dump(Port::File::getCout());
    using Text = RN_PROPERTY::Text;
    for (const RN_PROPERTY::Value& value : std::initializer_list<RN_PROPERTY::Value>{1,
                                                                                     2.5,
                                                                                     Text{"a b"},
                                                                                     Text{"2,7,FALL,late"},
                                                                                     Text(),
                                                                                     RN_PROP_TIMING_DATA(),
                                                                                     RN_PROP_PINREF_DATA(),
                                                                                     {}}) {
        for (const char* name : {"X", "Y"}) {
            RN_PROPERTY* translation = nullptr;
            filter.map_prop(RN_PROPERTY::make(name, value).get(), translation);
            delete translation;
        }
    }
} catch (const Survival::Refused&) {
}

// Builds a delay line of two stages, writes it, reads it, flattens it, checks it, filters its properties and
// prints it.
//   ./run netlist_tour examples/netlist/import.filter /tmp/delay_line.rnl
#include <cstdio>
#include <memory>
#include <string_view>

#include "foundation/portability/files/Port_File.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/utilities/Rnl_DRC.h"
#include "tools/netlist/utilities/filters/Rnl_PropFilter.h"
#include "utilities/files/UT_PTRFILE.h"

namespace {

enum Pin : std::uint16_t { Clock, In, Out };

// A design whose root has the three pins, each with a signal of its name inside.
RN_DESIGN* createFrame(const char* name) {
    RN_DESIGN* const design = rn_env->create_design(name, RN_SMALL_DESIGN);
    RN_LOGBLOCK* const root = design->create_logblock(nullptr, 0, name);
    for (const auto& [pin, type] : {std::pair{"clock", RN_PIN_IN}, {"in", RN_PIN_IN}, {"out", RN_PIN_OUT}}) {
        design->create_conn(design->create_signal(root, pin), root, root->add_pin(type, pin, false));
    }
    return design;
}

RN_SIGNAL* signalAt(const RN_DESIGN* design, Pin pin) {
    return design->get_log_root()->get_pin(pin)->get_child_signal();
}

// One flip-flop, whose SPEED is that of the instance that it is grafted into.
RN_DESIGN* createStage() {
    RN_DESIGN* const stage = createFrame("stage");
    RN_LOGPRIM* const bit = stage->create_logprim(stage->get_log_root(), RN_PRIM_FF, RN_NO_WIDTH, "bit");
    for (const auto& [pin, kind] : {std::pair{Clock, RN_KIND_CLK}, {In, RN_KIND_IN}, {Out, RN_KIND_OUT}}) {
        stage->create_conn(signalAt(stage, pin), bit, bit->get_prim_index(kind, 0));
    }
    bit->create_parameter("SPEED", "SPEED");
    return stage;
}

RN_DESIGN* createDelayLine() {
    RN_DESIGN* const stage = createStage();
    RN_DESIGN* const line = createFrame("delay_line");
    const auto addStage = [&](const char* name, const char* speed, RN_SIGNAL* from, RN_SIGNAL* to) {
        RN_BLOCK* const instance = line->instantiate(line->get_log_root(), stage, false);
        instance->set_name(name);
        instance->create_prop("SPEED", speed);
        line->create_conn(signalAt(line, Clock), instance, Clock);
        line->create_conn(from, instance, In);
        line->create_conn(to, instance, Out);
        line->graft(instance, stage, true, false, nullptr, true);
    };
    RN_SIGNAL* const between = line->create_signal(line->get_log_root(), "between");
    addStage("first", "FAST", signalAt(line, In), between);
    addStage("second", "SLOW", between, signalAt(line, Out));
    return line;
}

// Null when the file can't be opened or closed. Any other fault ends the process with a message.
RN_DESIGN* writeAndRead(RN_DESIGN* design, const char* path) {
    UT_PTRFILE out(Port::Stream::Write);
    if (!Port::File::open(path, &out, true)) return nullptr;
    rn_env->write_design(&out, design);
    if (!Port::File::close(&out)) return nullptr;
    UT_PTRFILE in(Port::Stream::Read);
    return Port::File::open(path, &in, false) ? rn_env->create_design(&in, false) : nullptr;
}

void translateProperties(RN_OBJECT& object, const Rnl_PropFilter& filter) {
    for (RN_PROPERTY* const property : object.properties()) {
        RN_PROPERTY* made = nullptr;
        filter.map_prop(property, made);
        const std::unique_ptr<RN_PROPERTY> translation(made);
        object.delete_prop(property);
        if (translation) object.create_prop(translation.get(), nullptr);
    }
}

int fail(const char* message) {
    Port::File::getCerr() << message << '\n';
    return 1;
}

}  // namespace

int main(int argc, char** argv) {
    constexpr const char* kUsage = "Usage: netlist_tour FILTER_FILE NEW_DESIGN_FILE";
    const std::string_view word = argc > 1 ? argv[1] : "";
    if (word == "-h" || word == "--help") return std::puts(kUsage) < 0;
    if (argc != 3) return fail(kUsage);
    RN_ENVIRONMENT environment;
    RN_DESIGN* const design = writeAndRead(createDelayLine(), argv[2]);
    if (!design) return fail("The design file can't be written.");

    for (RN_BLOCK* const instance : design->get_log_root()->children().elements()) {
        design->eliminate_block(instance, true, false);
    }

    Port::Stream& out = Port::File::getCout();
    Rnl_DRC checker;
    checker.setCheck(Rnl_DRC::CHECK_NET_DRIVER, Rnl_DRC::STATUS_ERROR);
    checker.run(design);
    out << checker.getNumErrors() << " errors, " << checker.getNumWarnings() << " warnings\n";

    Rnl_PropFiltStatus status = PROPFILT_OK;
    const Rnl_PropFilter filter(argv[1], &status, nullptr, Rnl_PropFilter::EXTERNAL_TO_RNL);
    if (status != PROPFILT_OK) return 1;
    for (RN_BLOCK* const block : design->blocks()) translateProperties(*block, filter);

    environment.set_dump_diffable(true);
    design->dump(out, 0, true, false, false, true);
    return out.geterror() == 0 ? 0 : fail("The design can't be printed.");
}

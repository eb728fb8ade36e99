#pragma once

#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"
#include "tools/netlist/database/NetDb.h"
#include "utilities/files/UT_PTRFILE.h"

// Asserts that the statement ends the process with 2 and this message.
#define EXPECT_FATAL(statement, message) EXPECT_EXIT(statement, testing::ExitedWithCode(2), message)

// For unit tests: an environment with the design "demo" and its logical root "top". Statuses are collected,
// and a test fails that leaves one unasked.
class NetlistTest : public testing::Test {
protected:
    using Statuses = std::vector<RN_STATUS>;
    using Names = std::vector<std::string>;

    ~NetlistTest() override { EXPECT_EQ(statuses(), Statuses()); }

    // Those since the last call.
    static Statuses statuses() { return std::exchange(collected_, {}); }

    // A block with pins of these names, of the parent's side and in the parent's design.
    static RN_BLOCK* block(RN_DESIGN* design, RN_BLOCK* parent, const char* name, const Names& pins = {}) {
        RN_BLOCK* made = nullptr;
        if (parent && parent->is_physical()) {
            made = design->create_physblock(parent, 0, name);
        } else {
            made = design->create_logblock(parent, 0, name);
        }
        for (const std::string& pin : pins)
            made->get_nonprimitive()->add_pin(RN_PIN_NOTYPE, pin.c_str(), false);
        return made;
    }
    RN_BLOCK* block(RN_BLOCK* parent, const char* name, const Names& pins = {}) {
        return block(design_, parent, name, pins);
    }
    RN_LOGPRIM* cell(RN_BLOCK* parent, RN_PRIMITIVE_TYPE type, const char* name = nullptr) {
        return design_->create_logprim(parent, type, RN_NO_WIDTH, name);
    }

    // A signal of this owner, or a global one, that reaches these pins.
    using Ends = std::vector<std::pair<RN_BLOCK*, std::uint16_t>>;
    static RN_SIGNAL* wire(RN_DESIGN* design, RN_BLOCK* owner, const char* name, const Ends& ends = {}) {
        RN_SIGNAL* const signal =
            owner ? design->create_signal(owner, name) : design->create_global_signal(name);
        for (const auto& [end, pin] : ends) design->create_conn(signal, end, pin);
        return signal;
    }
    RN_SIGNAL* wire(RN_BLOCK* owner, const char* name, const Ends& ends = {}) {
        return wire(design_, owner, name, ends);
    }

    template <class Object>
    static Names namesOf(const RN_LIST<Object>& objects) {
        Names names;
        for (const Object* const object : objects) names.push_back(netlist::orEmpty(object->get_name()));
        return names;
    }
    static Names pinsOf(const RN_BLOCK* owner) {
        Names names;
        for (std::uint16_t pin = 0; pin < owner->get_pin_count(); ++pin)
            names.push_back(owner->get_pin(pin)->get_name());
        return names;
    }

    // What the function writes to its stream.
    template <class Write>
    std::string written(Write write) const {
        UT_PTRFILE file(Port::Stream::Write);
        Port::File::open(folder_ / "written", &file, true);
        write(file);
        Port::File::close(&file);
        return folder_.read("written");
    }
    // What the function makes of a stream of these bytes.
    template <class Read>
    auto reading(const std::string& bytes, Read read) const {
        UT_PTRFILE file(Port::Stream::Read);
        Port::File::open(folder_.write("read", bytes), &file, false);
        return read(file);
    }

    std::string bytesOf(RN_DESIGN* design) {
        return written([&](UT_PTRFILE& file) { EXPECT_TRUE(environment_.write_design(&file, design)); });
    }
    RN_DESIGN* designFrom(const std::string& bytes, bool topOnly = false) {
        return reading(bytes, [&](UT_PTRFILE& file) { return environment_.create_design(&file, topOnly); });
    }
    std::string propertiesOf(const RN_OBJECT* object) const {
        return written([&](Port::Stream& out) { object->dump(out, 0, true); });
    }
    std::string sortedDumpOf(RN_DESIGN* design) {
        environment_.set_dump_sort(true);
        environment_.set_dump_diffable(true);
        return written([&](Port::Stream& out) { design->dump(out, 0, true, false, true, true); });
    }

    // A check that fails ends the process.
    static bool isSound(RN_DESIGN* design) {
        bool sound = design->check();
        for (RN_BLOCK* const root : std::vector<RN_BLOCK*>{design->get_log_root(), design->get_phys_root()}) {
            if (!root) continue;
            for (const RN_BLOCK* const each : root->subtree()) sound &= each->check(design);
        }
        for (const RN_SIGNAL* const signal : design->global_signals()) sound &= signal->check(nullptr);
        for (const RN_NETWORK* const network : design->networks()) sound &= network->check();
        return sound;
    }

    const platform::TestFolder folder_;
    RN_ENVIRONMENT environment_{nullptr, &collect};
    RN_DESIGN* const design_ = environment_.create_design("demo", RN_SMALL_DESIGN);
    RN_LOGBLOCK* const top_ = design_->create_logblock(nullptr, 0, "top");

private:
    // Those that end the process are shown too, for tests of that.
    static void collect(RN_STATUS code, const char*, int) {
        collected_.push_back(code);
        if (code & (RN_CLASS_FATAL | RN_CLASS_CHECK)) std::fprintf(stderr, "status %u\n", code);
    }

    static inline Statuses collected_;
};

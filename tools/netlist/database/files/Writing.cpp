// How each class writes its record; detail/FileFormat.h has the overview.
#include <zlib.h>

#include <cstring>

#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/FileFormat.h"
#include "tools/netlist/database/detail/Overloads.h"
#include "utilities/files/UT_PTRFILE.h"
#include "utilities/text/UT_NCH_CACHE.h"

using namespace netlist;

namespace {

void writeHeader(UT_PTRFILE* file, RN_FILE_TYPE type) {
    file->writeuint32(kMagicNumber);
    file->writestring(kMajorVersion);
    file->writestring(kMinorVersionText);
    file->writeuint8(type);
}

void writeTiming(UT_PTRFILE* file, const RN_PROP_TIMING_DATA& timing) {
    file->writeint32(timing.first);
    file->writeint32(timing.second);
    file->writeuint8(static_cast<std::uint8_t>(timing.edge));
}

template <class Object>
void writeAll(UT_PTRFILE* file, const RN_LIST<Object>& objects) {
    file->writeuint32(objects.get_count());
    for (const Object* const object : objects) object->write(file);
}

// A stream shows a lost write only when it is flushed, and one that has no file to write to never does.
bool everythingArrived(UT_PTRFILE* file) {
    const bool canWrite = !(file->get_access() & Port::Stream::Read) && file->getfid() >= 0;
    file->flush();
    return expect(file->geterror() == 0 && canWrite, RN_WRITE_FAILED);
}

}  // namespace

std::uint32_t netlist::checkValueOf(const UT_NCH_CACHE& names) {
    const auto addIfMarked = [](void** item, void* data) {
        const auto& name = *static_cast<const UT_NCH_NAME*>(*item);
        auto& value = *static_cast<std::uint32_t*>(data);
        if (name.mcnt == 0) return;
        const auto* const text = reinterpret_cast<const Bytef*>(name.get_name());
        value = static_cast<std::uint32_t>(crc32_z(~value, text, std::strlen(name.get_name())));
    };
    std::uint32_t value = 0xFFFFFFFF;
    names.traverse(addIfMarked, &value, UT_BTR_TREE::LeftNodeRight);
    return value;
}

void RN_PROPERTY::write(UT_PTRFILE* file) const {
    file->writeptr(name_.record());
    const Overloads writeValue{
        [](std::monostate) {},
        [&](int number) { file->writeint32(number); },
        [&](double number) { file->writedouble(number); },
        [&](const Text&) {},
        [&](const Parameter&) {},
        [&](const RN_OBJECT*) { file->writeptr(nullptr); },
        [&](const RN_PROP_TIMING_DATA& timing) { writeTiming(file, timing); },
        [&](const TimingText& both) { writeTiming(file, both.timing); },
        [&](const RN_PROP_PINREF_DATA& reference) {
            file->writeuint16(reference.pin_index);
            file->writeuint8(static_cast<std::uint8_t>(reference.pin_edge));
            writeTiming(file, {reference.first, reference.second, reference.edge});
        },
    };
    std::visit(writeValue, value_);
    if (text()) file->writeptr(text()->record());
}

void RN_OBJECT::write(UT_PTRFILE* file, bool no_name) const {
    if (!no_name) file->writeptr(name_.record());
    auto lasting = properties();
    std::erase_if(lasting, [](const RN_PROPERTY* property) { return property->get_temp(); });
    file->writeuint16(static_cast<std::uint16_t>(lasting.size()));
    for (const RN_PROPERTY* const property : lasting) {
        file->writeuint8(static_cast<std::uint8_t>(property->get_type()));
        property->write(file);
    }
}

void RN_INSTANCE::write(UT_PTRFILE* file, bool no_name) const {
    RN_OBJECT::write(file, no_name);
    file->writeint32(tag_);
}

void RN_NETWORK::write(UT_PTRFILE* file) const {
    RN_INSTANCE::write(file, true);
    file->writeptr(this);
}

void RN_BASESIGNAL::write(UT_PTRFILE* file) const {
    RN_OBJECT::write(file, false);
    file->writeptr(this);
}

void RN_SIGNAL::write(UT_PTRFILE* file) const {
    RN_BASESIGNAL::write(file);
    file->writeptr(network_);
}

void RN_PIN::write(UT_PTRFILE* file) const {
    RN_OBJECT::write(file, false);
    file->writeptr(ties_[Outside].signal);
    file->writeptr(ties_[Inside].signal);
    // move_mapping leaves pins tied to the block that their own has left; no reader would take that.
    const auto [mapSignal, conn] = ties_[Mapping];
    const bool isLeftOver = conn && conn->get_block()->physical_home() != mapSignal->get_owner();
    file->writeptr(isLeftOver ? nullptr : mapSignal);
    file->writeuint8(type_);
    file->writeuint8(mapInverted_);
}

void RN_PIN_PRIMITIVE::write(UT_PTRFILE* file) const {
    RN_PIN::write(file);
    file->writeuint8(static_cast<std::uint8_t>(kind_));
    file->writeuint8(inverted_);
}

void PinPart::write(UT_PTRFILE* file) const {
    file->writeuint16(get_pin_count());
    for (const auto& pin : pins_) pin->write(file);
}

void RN_PRIMITIVE::write(UT_PTRFILE* file) const {
    file->writeuint8(type_);
    PinPart::write(file);
}

void RN_BLOCK::write(UT_PTRFILE* file) const {
    RN_INSTANCE::write(file, false);
    file->writeptr(this);
    file->writeptr(parent_);
    writeAll(file, signals_);
}

void RN_BASELOGBLOCK::write(UT_PTRFILE* file) const {
    RN_BLOCK::write(file);
    file->writeptr(physicalParent_);
    file->writeuint8(user_);
}

void RN_BASEPHYSBLOCK::write(UT_PTRFILE* file) const {
    RN_BLOCK::write(file);
    const auto signals = mapSignalsByPin();
    file->writeuint16(static_cast<std::uint16_t>(signals.size()));
    for (const RN_MAPSIGNAL* const signal : signals) signal->write(file);
}

void RN_DESIGN::markHierarchy() {
    for (RN_BLOCK* const block : blocks()) {
        block->add_name_marks(false);
        for (const RN_SIGNAL* const signal : block->signals()) signal->add_name_marks(false);
        for (std::uint16_t index = 0; index < block->get_pin_count(); ++index) {
            const RN_PIN& pin = *block->get_pin(index);
            pin.add_name_marks(false);
            if (pin.get_map_signal() && block->is_physical()) pin.get_map_signal()->add_name_marks(false);
        }
    }
    for (const RN_NETWORK* const network : networks_) network->add_name_marks(true);
    for (const RN_SIGNAL* const signal : globals_) signal->add_name_marks(false);
}

// In tree order, since a reader takes the order of each block's children from it.
void RN_DESIGN::write_hierarchy(UT_PTRFILE* file) const {
    file->writeptr(logicalRoot_);
    file->writeptr(physicalRoot_);
    for (const int tag : {nextLogicalTag_, nextPhysicalTag_, nextNetworkTag_}) file->writeint32(tag);
    const auto all = blocksInTreeOrder();
    file->writeuint32(static_cast<std::uint32_t>(all.size()));
    for (const RN_BLOCK* const block : all) {
        file->writeuint8(block->get_block_type());
        block->write(file);
    }
    writeAll(file, networks_);
    writeAll(file, globals_);
}

void RN_LIBRARY::mark_cache() const {
    add_name_marks(false);
    for (const RN_LIBLINK* const link : links_) {
        link->design->add_name_marks(false);
        link->design->markHierarchy();
    }
    for (const RN_LIBALIAS* const alias : aliases()) alias->name.mark();
}

void RN_LIBRARY::write(UT_PTRFILE* file) const {
    RN_OBJECT::write(file, false);
    file->writeuint8(caseSensitive_);
    file->writeuint32(get_design_count());
    for (const RN_LIBLINK* const link : links_) {
        link->design->write(file, false);
        link->design->write_hierarchy(file);
        file->writeint32(link->count);
        file->writeptr(link);
    }
    file->writeuint32(get_alias_count());
    for (const RN_LIBALIAS* const alias : aliases()) {
        file->writestring(alias->name.text());
        file->writeptr(alias->link);
    }
}

bool RN_ENVIRONMENT::write_design(UT_PTRFILE* file, RN_DESIGN* design) {
    if (!expect(design, RN_BAD_DESIGN) || !design->check() || !expect(file, RN_WRITE_FAILED)) return false;
    writeHeader(file, RN_DESIGN_FILE);
    names_->clear_marks();
    design->add_name_marks(false);
    names_->write(file, true);
    design->write(file, false);

    names_->clear_marks();
    design->markHierarchy();
    names_->write(file, true);
    design->add_name_marks(false);
    file->writeuint32(checkValueOf(*names_));
    design->write_hierarchy(file);
    return everythingArrived(file);
}

bool RN_ENVIRONMENT::write_library(UT_PTRFILE* file, RN_LIBRARY* library) {
    if (!expect(library, RN_NOT_A_MEMBER) || !expect(file, RN_WRITE_FAILED)) return false;
    if (!expect(library->check(), RN_LIBRARY_CHECK_FAILED)) return false;
    // A reader compares names as the file says.
    if (!expect(library->namesAreClear(library->get_case_sense()), RN_BAD_NAME)) return false;
    writeHeader(file, RN_LIBRARY_FILE);
    names_->clear_marks();
    library->mark_cache();
    names_->write(file, true);
    library->write(file);
    return everythingArrived(file);
}

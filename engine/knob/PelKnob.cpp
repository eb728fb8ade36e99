#include "engine/api/PelKnob.h"

#include <memory>
#include <string>
#include <utility>

#include "engine/container/StringContainers.h"
#include "engine/core/Pel_CoreComm.h"
#include "engine/core/Pel_CoreList.h"
#include "engine/jtag/TargetCall.h"
#include "engine/knob/PelKnob_Core.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "engine/util/Pel_Exception.h"

using namespace PelRT;

namespace {

std::string placeOf(const PEL_CORE_REF& ref) {
    return "Device:" + std::to_string(ref.deviceIndex) +
           ", user chain number:" + std::to_string(ref.userRegNumber) +
           ", core index:" + std::to_string(ref.coreIndex);
}

const PEL_CORE_REF& given(const TargetCall& call, const PEL_CORE_REF* ref) {
    call.require(ref, "PelKnob arg. failed:coreRef!=0");
    return *ref;
}

PelKnob_Core* findCore(std::uint32_t handle, const PEL_CORE_REF& ref) {
    return dynamic_cast<PelKnob_Core*>(Pel_CoreList::getCore(handle, ref));
}

// Runs the work of a function on a core that PelKnob_initCore made known.
template <class Work>
std::int32_t onCore(std::uint32_t handle, const PEL_CORE_REF* ref, Work work) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        PelKnob_Core* const core = findCore(handle, given(call, ref));
        if (!core) call.refuse("Data structures not initialized for Knob core " + placeOf(*ref) + ".");
        work(call, *core);
    });
}

// What a core is, with its whole status word. `function` refuses what is no virtual I/O core.
PEL_CORE_INFO readStatus(std::uint32_t handle, const PEL_CORE_REF& ref, Pel_ByteBuffer& status,
                         const char* function) {
    PEL_CORE_INFO info;
    Pel_CoreComm::getCoreStatus(handle, ref, &info, status, Pel_CoreComm::CORE_STATUS_WORD_BITLEN);
    if (info.core_type != Pel_Core::CORE_TYPE_KNOB) {
        const std::string message =
            std::string(function) + "() for the wrong core type or non-existant core.";
        PelJtag_session_sendMessage(handle, PEL_MSG_ERROR, message.c_str());
        throw Pel_AbortException();
    }
    return info;
}

template <class Take>
std::int32_t giveInfo(std::uint32_t handle, const PEL_CORE_REF* ref, bool hasRoom, Take take) {
    return targetCall(handle, [&](TargetCall& call) {
        call.require(hasRoom, "Arg. to function PelKnob_getCoreInfo() failed:coreInfo!=0");
        call.lock();
        Pel_ByteBuffer status;
        const PEL_CORE_INFO info = readStatus(handle, given(call, ref), status, "PelKnob_getCoreInfo");
        take(PelKnob_Core::getKnobCoreStatus(info, status));
    });
}

struct PortType {
    std::uint32_t signalType;
    const char* name;
};
constexpr PortType kAsyncInput{Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_INPUT, "SIGNAL_TYPE_KNOB_ASYNC_INPUT"};
constexpr PortType kSyncInput{Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_INPUT, "SIGNAL_TYPE_KNOB_SYNC_INPUT"};
constexpr PortType kAsyncOutput{Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_OUTPUT,
                                "SIGNAL_TYPE_KNOB_ASYNC_OUTPUT"};
constexpr PortType kSyncOutput{Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_OUTPUT, "SIGNAL_TYPE_KNOB_SYNC_OUTPUT"};

// A caller's count of bits is the width of the port, or 0 to leave it out.
void requireWidth(const TargetCall& call, const PelKnob_Core& core, std::uint32_t count, const PortType& port,
                  const std::string& function, const std::string& argument) {
    if (count == 0 || count == core.getCorePhysicalSignalCount(port.signalType)) return;
    call.refuse(function + "() arg. failed:(" + argument +
                " == core->getCorePhysicalSignalCount(Pel_SignalBase::" + port.name + ")) || (" + argument +
                " == 0)");
}

struct InfoField {
    const char* name;
    std::uint32_t PELKNOB_CORE_INFO::*value;
};
constexpr InfoField kInfoFields[] = {
    {"manufacturer_id", &PELKNOB_CORE_INFO::manufacturer_id},
    {"core_type", &PELKNOB_CORE_INFO::core_type},
    {"core_major_version", &PELKNOB_CORE_INFO::core_major_version},
    {"core_minor_version", &PELKNOB_CORE_INFO::core_minor_version},
    {"core_revision", &PELKNOB_CORE_INFO::core_revision},
    {"cg_major_version", &PELKNOB_CORE_INFO::cg_major_version},
    {"cg_minor_version", &PELKNOB_CORE_INFO::cg_minor_version},
    {"cg_minor_version_alpha", &PELKNOB_CORE_INFO::cg_minor_version_alpha},
    {"async_input_count", &PELKNOB_CORE_INFO::async_input_count},
    {"sync_input_count", &PELKNOB_CORE_INFO::sync_input_count},
    {"async_output_count", &PELKNOB_CORE_INFO::async_output_count},
    {"sync_output_count", &PELKNOB_CORE_INFO::sync_output_count},
};

}  // namespace

std::int32_t PelKnob_isKnobCore(std::uint32_t handle, const PEL_CORE_REF* coreRef, std::uint32_t* result) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        call.require(result, "PelKnob_isKnobCore() arg. failed:result!=0");
        *result = 0;
        PEL_CORE_INFO info;
        Pel_ByteBuffer status;
        Pel_CoreComm::getCoreStatus(handle, given(call, coreRef), &info, status, 64);
        *result = info.core_type == Pel_Core::CORE_TYPE_KNOB;
    });
}

std::int32_t PelKnob_initCore(std::uint32_t handle, const PEL_CORE_REF* coreRef) {
    return targetCall(handle, [&](TargetCall& call) {
        call.lock();
        const PEL_CORE_REF& ref = given(call, coreRef);
        Pel_CoreList::removeCore(handle, ref);
        Pel_ByteBuffer status;
        const PEL_CORE_INFO info = readStatus(handle, ref, status, "PelKnob_initCore");
        auto core =
            std::make_unique<PelKnob_Core>(ref, info, status.uPtr(), Pel_CoreComm::CORE_STATUS_WORD_BITLEN);
        if (!core->initFromStatusWord(handle)) {
            call.refuse(placeOf(ref) + ", core status word in not valid for a Knob core.");
        }
        Pel_CoreList::addCore(handle, std::move(core));
    });
}

std::int32_t PelKnob_terminateCore(std::uint32_t handle, const PEL_CORE_REF* coreRef) {
    return targetCall(handle, [&](TargetCall& call) {
        const PEL_CORE_REF& ref = given(call, coreRef);
        if (findCore(handle, ref)) Pel_CoreList::removeCore(handle, ref);
    });
}

std::int32_t PelKnob_getInfo(std::uint32_t handle, const PEL_CORE_REF* coreRef, PELKNOB_CORE_INFO* coreInfo) {
    if (coreInfo) *coreInfo = {};
    return giveInfo(handle, coreRef, coreInfo, [&](const PELKNOB_CORE_INFO& info) { *coreInfo = info; });
}

std::int32_t PelKnob_getCoreInfo(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                 PEL_CSTR_HASH_MAP* coreInfo) {
    return giveInfo(handle, coreRef, coreInfo && coreInfo->container, [&](const PELKNOB_CORE_INFO& info) {
        PelCstrHashMap::Texts& texts = coreInfo->container->change();
        for (const InfoField& field : kInfoFields) texts[field.name] = std::to_string(info.*field.value);
    });
}

std::int32_t PelKnob_defineSignal(std::uint32_t handle, const PEL_CORE_REF* coreRef, const char* name,
                                  std::uint32_t flags, std::uint32_t bitIndex) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        call.require(name, "PelKnob_defineSignal() arg. failed:name!=0");
        core.defineSignal(name, flags, {bitIndex});
    });
}

std::int32_t PelKnob_defineBus(std::uint32_t handle, const PEL_CORE_REF* coreRef, const char* name,
                               std::uint32_t flags, const std::uint32_t* bitIndexArray,
                               std::uint32_t arrayLen) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        call.require(name, "PelKnob_defineBus() arg. failed:name!=0");
        call.require(bitIndexArray, "PelKnob_defineBus() arg. failed:bitIndexArray!=0");
        call.require(arrayLen != 0, "PelKnob_defineBus() arg. failed:arrayLen!=0");
        core.defineSignal(name, flags, {bitIndexArray, bitIndexArray + arrayLen});
    });
}

std::int32_t PelKnob_undefineName(std::uint32_t handle, const PEL_CORE_REF* coreRef, const char* name,
                                  std::uint32_t flags) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        call.require(name, "PelKnob_undefineName() arg. failed:name!=0");
        core.undefineSignal(name, flags);
    });
}

std::int32_t PelKnob_writeValues(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                 PEL_CSTR_HASH_MAP* outputHashMap) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        call.require(outputHashMap && outputHashMap->container,
                     "PelKnob_writeValues() arg. failed:outputHashMap!=0");
        core.writeValues(handle, outputHashMap->container->texts());
    });
}

std::int32_t PelKnob_readValues(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                PEL_CSTR_HASH_MAP* inputHashMap) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        call.require(inputHashMap && inputHashMap->container,
                     "PelKnob_readValues() arg. failed:inputHashMap!=0");
        core.readValues(handle, inputHashMap->container->change());
    });
}

std::int32_t PelKnob_getSignalSizes(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                    const char* const* nameArray, std::uint32_t* sizeArray,
                                    std::uint32_t arrayLen, std::uint32_t isOutput) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        call.require(nameArray, "PelKnob_getSignalSizes() arg. failed:nameArray!=0");
        call.require(sizeArray, "PelKnob_getSignalSizes() arg. failed:sizeArray!=0");
        call.require(arrayLen != 0, "PelKnob_getSignalSizes() arg. failed:arrayLen!=0");
        for (std::uint32_t i = 0; i < arrayLen; ++i) {
            call.require(nameArray[i], "PelKnob_getSignalSizes() arg. failed:nameArray[i]!=0");
        }
        for (std::uint32_t i = 0; i < arrayLen; ++i) {
            sizeArray[i] = core.getSignalSize(nameArray[i], isOutput != 0);
        }
    });
}

std::int32_t PelKnob_setPortBits(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                 const std::uint8_t* asyncOutData, const std::uint8_t* asyncOutEnableMask,
                                 std::uint32_t asyncOutDataBitCount, const std::uint8_t* syncOutData,
                                 const std::uint8_t* syncOutEnableMask, std::uint32_t syncOutDataBitCount) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        requireWidth(call, core, asyncOutDataBitCount, kAsyncOutput, "PelKnob_setPortBits",
                     "asyncOutDataBitCount");
        requireWidth(call, core, syncOutDataBitCount, kSyncOutput, "PelKnob_setPortBits",
                     "syncOutDataBitCount");
        call.require(asyncOutDataBitCount == 0 || (asyncOutData && asyncOutEnableMask),
                     "PelKnob_setPortBits() arg. failed:asyncOutData!=0 && asyncOutEnableMask!=0");
        call.require(syncOutDataBitCount == 0 || (syncOutData && syncOutEnableMask),
                     "PelKnob_setPortBits() arg. failed:syncOutData!=0 && syncOutEnableMask!=0");
        using Bits = PelKnob_Core::OutputBits;
        core.setPortBits(handle, asyncOutDataBitCount == 0 ? Bits{} : Bits{asyncOutData, asyncOutEnableMask},
                         syncOutDataBitCount == 0 ? Bits{} : Bits{syncOutData, syncOutEnableMask});
    });
}

std::int32_t PelKnob_getPortBits(std::uint32_t handle, const PEL_CORE_REF* coreRef, std::uint8_t* asyncInData,
                                 std::uint8_t* asyncInActivityUp, std::uint8_t* asyncInActivityDown,
                                 std::uint32_t asyncInDataBitCount, std::uint8_t* syncInData,
                                 std::uint8_t* syncInActivityUp, std::uint8_t* syncInActivityDown,
                                 std::uint8_t* syncInSyncActivityUp, std::uint8_t* syncInSyncActivityDown,
                                 std::uint32_t syncInDataBitCount) {
    return onCore(handle, coreRef, [&](const TargetCall& call, PelKnob_Core& core) {
        requireWidth(call, core, asyncInDataBitCount, kAsyncInput, "PelKnob_getPortBits",
                     "asyncInDataBitCount");
        requireWidth(call, core, syncInDataBitCount, kSyncInput, "PelKnob_getPortBits", "syncInDataBitCount");
        PelKnob_SignalGroup::Destinations async{}, sync{};
        if (asyncInDataBitCount != 0) async = {asyncInData, asyncInActivityUp, asyncInActivityDown};
        if (syncInDataBitCount != 0) {
            sync = {syncInData, syncInActivityUp, syncInActivityDown, syncInSyncActivityUp,
                    syncInSyncActivityDown};
        }
        core.getPortBits(handle, async, sync);
    });
}

#include "remote/client/jtag/RemoteCall.h"

#include <optional>
#include <string>

#include "remote/client/jtag/PelContainerStream.h"
#include "remote/client/jtag/detail/Client.h"

namespace remote {
namespace {

// Turns the arguments of a C function into those of a call.
class CallBuilder {
public:
    CallBuilder(const RemoteFunction& function, std::span<const AnyArgument> given)
        : function_(function), given_(given) {
        for (std::size_t i = 0; i < given.size(); ++i) add(function.parameters[i], given[i], i);
    }

    const CallArguments& arguments() const { return arguments_; }
    bool lacksPointer() const { return lacksPointer_; }

private:
    void add(Parameter parameter, const AnyArgument& given, std::size_t index) {
        switch (parameter) {
            case Parameter::None:
            case Parameter::Session:
            case Parameter::Messages:
            case Parameter::Size:
                return;
            case Parameter::Progress:
                return arguments_.addProgress(given.progress);
            case Parameter::Value:
            case Parameter::Count:
            case Parameter::BitCount:
                return addNumber(given.number);
            case Parameter::Capacity:
                return addNumber(given_[index - 1].pointer ? given.number : 0);
            case Parameter::CapacityU8:
                return arguments_.addNumber(PEL_ARG_UINT8, given_[index - 1].pointer ? given.number : 0);
            case Parameter::Length:
                addNumber(given_[index - 1].pointer ? valueOf(given) : 0);
                return addOutput(given.pointer);
            case Parameter::Result:
                return addOutput(required(given.pointer));
            case Parameter::OptionalResult:
                return addOutput(given.pointer);
            case Parameter::ErrorStatus:
                addNumber(given.pointer ? 1 : 0);
                return addOutput(given.pointer);
            case Parameter::Text:
            case Parameter::OptionalText:
                return arguments_.addPointer(PEL_ARG_IN | PEL_ARG_CSTR, given.pointer);
            case Parameter::CoreRef:
                return addCore(static_cast<const PEL_CORE_REF*>(required(given.pointer)));
            case Parameter::SlaveRef:
                return addSlave(static_cast<const PEL_SLAVE_REF*>(required(given.pointer)));
            case Parameter::CoreInfo:
                return addCoreInfo(static_cast<const PEL_CORE_INFO*>(given.pointer));
            case Parameter::TargetInfo:
                return addTargetInfo(static_cast<const PelJtagTargetInfo*>(given.pointer));
            case Parameter::MapIn:
                return addMap(PEL_ARG_IN, given.pointer);
            case Parameter::MapOut:
                return addMap(PEL_ARG_OUT, given.pointer);
            case Parameter::MapInOut:
                return addMap(PEL_ARG_INOUT, given.pointer);
            case Parameter::ListOut:
                return addList(given.pointer);
            case Parameter::Names:
                addNumber(length(index));
                [[fallthrough]];
            case Parameter::Texts:
                return addTexts(static_cast<const char* const*>(given.pointer), length(index));
            case Parameter::Buffer:
                return arguments_.addPointer(PEL_ARG_OUT | PEL_ARG_UINT8_ARRAY, given.pointer);
            case Parameter::WordsOut:
                return arguments_.addPointer(PEL_ARG_OUT | PEL_ARG_UINT32_ARRAY, given.pointer);
            case Parameter::WordsIn:
                return addArray(PEL_ARG_IN | PEL_ARG_UINT32_ARRAY, given.pointer, length(index));
            case Parameter::WordsInOut:
                return addArray(PEL_ARG_INOUT | PEL_ARG_UINT32_ARRAY, given.pointer, length(index));
            case Parameter::Data:
            case Parameter::BitsIn:
            case Parameter::PatternsIn:
                return addArray(PEL_ARG_IN | PEL_ARG_UINT8_ARRAY, given.pointer,
                                bytesOf(parameter, length(index)));
            case Parameter::BitsOut:
                return addArray(PEL_ARG_OUT | PEL_ARG_UINT8_ARRAY, given.pointer,
                                bytesOf(parameter, length(index)));
            case Parameter::DigitsOut:
                return addArray(PEL_ARG_OUT | PEL_ARG_UINT8_ARRAY, required(given.pointer),
                                bytesOf(parameter, length(index)));
            case Parameter::BitsInOut:
                return addArray(PEL_ARG_INOUT | PEL_ARG_UINT8_ARRAY, given.pointer,
                                bytesOf(parameter, length(index)));
        }
    }

    const void* required(const void* pointer) {
        lacksPointer_ |= !pointer;
        return pointer;
    }

    static std::uint32_t valueOf(const AnyArgument& variable) {
        return variable.pointer ? *static_cast<const std::uint32_t*>(variable.pointer) : 0;
    }

    std::uint32_t length(std::size_t array) const {
        const std::size_t place = lengthOf(function_, array);
        return function_.parameters[place] == Parameter::Length ? valueOf(given_[place])
                                                                : given_[place].number;
    }

    void addNumber(std::uint32_t number) { arguments_.addNumber(PEL_ARG_UINT32, number); }
    void addOutput(const void* number) { arguments_.addPointer(PEL_ARG_OUT | PEL_ARG_UINT32, number); }

    void addArray(std::uint32_t tag, const void* array, std::uint64_t length) {
        arguments_.addPointer(tag, array);
        arguments_.addNumber(PEL_ARG_UINT32, array ? length : 0);
    }

    void addTexts(const char* const* texts, std::uint32_t count) {
        if (count > 0 && required(texts)) arguments_.addTexts(texts, count);
    }

    void addMap(std::uint32_t direction, const void* given) {
        auto* const map = static_cast<PEL_CSTR_HASH_MAP*>(const_cast<void*>(given));
        if (!required(map) || !required(map->container)) return;
        map_.emplace(map);
        arguments_.addPointer(direction | PEL_ARG_HASH_MAP, &*map_);
    }

    void addList(const void* given) {
        auto* const list = static_cast<PEL_CSTR_VECTOR*>(const_cast<void*>(given));
        if (!required(list) || !required(list->container)) return;
        list_.emplace(list);
        arguments_.addPointer(PEL_ARG_OUT | PEL_ARG_VECTOR, &*list_);
    }

    void addSlave(const PEL_SLAVE_REF* slave) {
        if (!slave) return;
        for (const std::uint32_t field : {slave->deviceIndex, slave->busHandle, slave->slaveIndex})
            addNumber(field);
    }

    void addCore(const PEL_CORE_REF* core) {
        if (!core) return;
        for (const std::uint32_t field : {core->deviceIndex, core->userRegNumber, core->coreIndex})
            addNumber(field);
    }

    void addCoreInfo(const PEL_CORE_INFO* info) {
        addOutput(info ? &info->manufacturer_id : nullptr);
        addOutput(info ? &info->core_type : nullptr);
        addOutput(info ? &info->core_major_version : nullptr);
        addOutput(info ? &info->core_minor_version : nullptr);
        addOutput(info ? &info->core_revision : nullptr);
    }

    void addTargetInfo(const PelJtagTargetInfo* info) {
        const char* const texts = reinterpret_cast<const char*>(info);
        for (std::size_t i = 0; i < kInfoTexts; ++i) {
            arguments_.addPointer(PEL_ARG_OUT | PEL_ARG_UINT8_ARRAY, info ? texts + i * kInfoText : nullptr);
            addNumber(kInfoText);
        }
        addOutput(info ? &info->target_flags : nullptr);
    }

    const RemoteFunction& function_;
    std::span<const AnyArgument> given_;
    CallArguments arguments_;
    std::optional<PelCstrHashMapStream> map_;
    std::optional<PelCstrVectorStream> list_;
    bool lacksPointer_ = false;
};

}  // namespace

std::uint32_t remoteCall(const RemoteFunction& function, std::span<const AnyArgument> arguments) {
    const bool hasSession = function.parameters.front() == Parameter::Session;
    const std::uint32_t session = hasSession ? arguments.front().number : 0;
    return exported(session, [&] {
        const CallBuilder call(function, arguments);
        if (!call.lacksPointer()) return Client::instance().call(session, function.name, call.arguments());
        const std::string name(function.name);
        Pel_clientMessage(session, PEL_MSG_ERROR,
                          ("Pel Client: " + name + " needs a pointer that is NULL.").c_str());
        return PELJTAG_INVALID_ARGUMENT;
    });
}

}  // namespace remote

#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/api/PelJtag.h"
#include "remote/protocol/Packet.h"
#include "remote/protocol/PacketWriter.h"
#include "remote/protocol/RemoteFunction.h"

// A call that the server refuses; the text tells the client why, unless it is empty.
class CallRefusal : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// What the engine calls back while it works.
struct EngineCallbacks {
    PelJtagMessageFunc message = nullptr;
    PelJtagProgressFunc progress = nullptr;
};

// How the arrays of a function are held against the number that tells the engine how long they are.
struct LengthRule {
    const char* refusal = "An argument of the call is shorter than the call says.";
    bool canOutputsBeMissing = true;  // those of length 0, although there is something to put in
};

// One call of an engine function on behalf of a client, as the function's row describes it: the arguments
// come out of the request, the outputs go into the reply. Texts and data stay in the request.
class EngineCall {
public:
    EngineCall(const remote::RemoteFunction& function, std::uint32_t session,
               const EngineCallbacks& callbacks)
        : function_(function), session_(session), callbacks_(callbacks) {}
    EngineCall(const EngineCall&) = delete;
    ~EngineCall();

    // False when an argument can't be read; the reader then knows why. Throws CallRefusal when an array is
    // too short, or the outputs are longer than `mostOutput` bytes.
    bool read(remote::ArgumentReader& in, const LengthRule& rule, std::uint64_t mostOutput);

    // What was read, by the place of the parameter.
    std::uint32_t& number(std::size_t parameter) { return arguments_[parameter].number; }
    const char* text(std::size_t parameter) const { return argument<const char*>(parameter); }
    std::span<const std::uint8_t> bytes(std::size_t parameter) const {
        return {argument<const std::uint8_t*>(parameter), arguments_[parameter].size};
    }
    const std::vector<const char*>& texts() const { return texts_; }
    void replaceTexts(std::vector<std::string> texts);

    // Calls the C function that the row describes.
    template <auto function>
    std::uint32_t call() {
        return callWithArguments(function);
    }

    // The outputs. Large ones are sent from where they are, so the call has to live until then.
    void write(remote::PacketWriter& reply) const;

private:
    struct Argument {
        std::uint32_t number = 0;           // or the length of an array
        const void* pointer = nullptr;      // null for an empty array
        std::uint64_t size = 0;             // bytes behind it
        std::vector<std::uint32_t> memory;  // holds them, unless the request does

        void borrow(std::span<const std::uint8_t> bytes);
        void keep(std::vector<std::uint32_t> words);
        void allocate(std::uint64_t bytes);
    };

    template <class Status, class... Types>
    std::uint32_t callWithArguments(Status (*function)(Types...)) {
        return [&]<std::size_t... parameter>(std::index_sequence<parameter...>) {
            return static_cast<std::uint32_t>(function(argument<Types>(parameter)...));
        }
        (std::index_sequence_for<Types...>());
    }

    template <class Type>
    Type argument(std::size_t parameter) const {
        const Argument& argument = arguments_[parameter];
        if constexpr (std::is_same_v<Type, PelJtagMessageFunc>) {
            return callbacks_.message;
        } else if constexpr (std::is_same_v<Type, PelJtagProgressFunc>) {
            return argument.number ? callbacks_.progress : nullptr;
        } else if constexpr (std::is_pointer_v<Type>) {
            return static_cast<Type>(const_cast<void*>(argument.pointer));
        } else {
            return static_cast<Type>(argument.number);
        }
    }

    void readArgument(std::size_t parameter, remote::ArgumentReader& in);
    void readTexts(Argument& argument, std::uint32_t count, remote::ArgumentReader& in);
    void checkLength(std::size_t array, const LengthRule& rule) const;
    std::uint64_t outputSize(std::size_t parameter) const;
    void prepareOutputs(std::uint64_t most);

    const remote::RemoteFunction& function_;
    std::uint32_t session_;
    EngineCallbacks callbacks_;
    std::array<Argument, std::tuple_size_v<decltype(remote::RemoteFunction::parameters)>> arguments_;
    // A function has at most one list of texts, one map and one list to fill.
    std::vector<const char*> texts_;
    std::vector<std::string> replacedTexts_;
    PEL_CSTR_HASH_MAP map_{};
    PEL_CSTR_VECTOR list_{};
};

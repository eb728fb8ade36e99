#include "remote/server/EngineCall.h"

#include <algorithm>
#include <cstring>
#include <numeric>

#include "engine/container/StringContainers.h"

using remote::ArgumentReader;
using remote::bytesOf;
using remote::kInfoText;
using remote::kInfoTexts;
using remote::lengthOf;
using enum remote::Parameter;

namespace {

constexpr std::uint64_t kWord = sizeof(std::uint32_t);
// Each text of a list and of a map takes many times its bytes in memory.
constexpr std::uint32_t kMostTexts = 100'000;
constexpr std::uint64_t kLargestMap = 4'000'000;

}  // namespace

void EngineCall::Argument::borrow(std::span<const std::uint8_t> bytes) {
    pointer = bytes.empty() ? nullptr : bytes.data();
    size = bytes.size();
}

void EngineCall::Argument::keep(std::vector<std::uint32_t> words) {
    memory = std::move(words);
    borrow({reinterpret_cast<const std::uint8_t*>(memory.data()), memory.size() * kWord});
}

void EngineCall::Argument::allocate(std::uint64_t bytes) {
    keep(std::vector<std::uint32_t>((bytes + kWord - 1) / kWord));
    size = bytes;
}

EngineCall::~EngineCall() {
    PelContainer_hashmapCStr_delete(map_);
    PelContainer_vectorCStr_delete(list_);
}

bool EngineCall::read(ArgumentReader& in, const LengthRule& rule, std::uint64_t mostOutput) {
    for (std::size_t i = 0; i < arguments_.size(); ++i) {
        readArgument(i, in);
        if (in.failure() != ArgumentReader::Failure::None) return false;
        // An array and its length come in either order.
        for (std::size_t array = 0; array <= i; ++array) {
            if (std::max(array, lengthOf(function_, array)) == i) checkLength(array, rule);
        }
    }
    prepareOutputs(mostOutput);
    return true;
}

void EngineCall::readArgument(std::size_t parameter, ArgumentReader& in) {
    Argument& argument = arguments_[parameter];
    Argument& length = arguments_[lengthOf(function_, parameter)];
    switch (function_.parameters[parameter]) {
        case Session:
            argument.number = session_;
            break;
        case Progress:
        case Value:
        case Count:
        case BitCount:
        case Capacity:
        case Length:
            argument.number = in.u32();
            break;
        case CapacityU8:
            argument.number = in.u8();
            break;
        case Text: {
            const char* const text = in.text();
            argument.pointer = text ? text : "";
            break;
        }
        case OptionalText:
            argument.pointer = in.text();
            break;
        case ErrorStatus:
            if (in.u32() != 0) argument.pointer = &argument.number;
            break;
        case CoreRef:
        case SlaveRef:
            argument.keep({in.u32(), in.u32(), in.u32()});
            break;
        case Texts:
            readTexts(argument, length.number, in);
            break;
        case Names:
            readTexts(argument, in.u32(), in);
            break;
        case MapIn:
        case MapInOut: {
            const auto bytes = in.bytes(remote::PEL_ARG_HASH_MAP);
            if (bytes.size() > kLargestMap) throw CallRefusal("The call has too many names and values.");
            map_ = PelContainer_hashmapCStr_new();
            PelRT::PelContainer::streamDataToCstrHashMap(&map_, {bytes.begin(), bytes.end()});
            argument.pointer = &map_;
            break;
        }
        case Data:
        case BitsIn:
        case PatternsIn:
            argument.borrow(in.bytes());
            break;
        case BitsInOut: {
            const auto bytes = in.bytes();
            argument.allocate(bytes.size());
            if (!bytes.empty()) std::memcpy(argument.memory.data(), bytes.data(), bytes.size());
            break;
        }
        case BitsOut:
            argument.size = in.u32();
            break;
        case WordsIn:
        case WordsInOut:
            argument.keep(in.words());
            break;
        case Size:  // of the array before it
            argument.number = static_cast<std::uint32_t>(arguments_[parameter - 1].size /
                                                         bytesOf(function_.parameters[parameter - 1], 1));
            break;
        default:  // these don't travel in a request
            break;
    }
}

void EngineCall::readTexts(Argument& argument, std::uint32_t count, ArgumentReader& in) {
    if (count > kMostTexts) throw CallRefusal("The call has too many texts.");
    while (texts_.size() < count && in.failure() == ArgumentReader::Failure::None) {
        const char* const text = in.text();
        texts_.push_back(text ? text : "");
    }
    argument.pointer = texts_.empty() ? nullptr : texts_.data();
}

void EngineCall::replaceTexts(std::vector<std::string> texts) {
    replacedTexts_ = std::move(texts);
    texts_.clear();
    for (const std::string& text : replacedTexts_) texts_.push_back(text.c_str());
    const std::size_t list = std::ranges::find(function_.parameters, Texts) - function_.parameters.begin();
    arguments_[list].pointer = texts_.empty() ? nullptr : texts_.data();
    arguments_[lengthOf(function_, list)].number = static_cast<std::uint32_t>(texts_.size());
}

void EngineCall::checkLength(std::size_t array, const LengthRule& rule) const {
    const remote::Parameter kind = function_.parameters[array];
    const std::size_t length = lengthOf(function_, array);
    const std::uint64_t size = arguments_[array].size;
    const std::uint64_t needed = bytesOf(kind, arguments_[length].number);
    bool fits = true;
    switch (kind) {
        case BitsIn:
        case BitsInOut:
        case PatternsIn:
            fits = size == 0 || size >= needed;
            break;
        case BitsOut:
            fits = size >= needed || (size == 0 && rule.canOutputsBeMissing);
            break;
        case WordsIn:
        case WordsInOut:
            fits = size == needed;
            break;
        case Names:
            fits = texts_.size() >= needed;
            break;
        default:
            break;
    }
    if (!fits) throw CallRefusal(rule.refusal);
}

std::uint64_t EngineCall::outputSize(std::size_t parameter) const {
    const remote::Parameter kind = function_.parameters[parameter];
    const std::uint32_t length = arguments_[lengthOf(function_, parameter)].number;
    switch (kind) {
        case CoreInfo:
            return sizeof(PEL_CORE_INFO);
        case TargetInfo:
            return sizeof(PelJtagTargetInfo);
        case Buffer:
        case DigitsOut:
            return bytesOf(kind, length);
        case BitsOut:
            return arguments_[parameter].size;
        case WordsOut:
            // A client that gives more names than it asks for still gets a word for each.
            return std::max<std::uint64_t>(bytesOf(kind, length), texts_.size() * kWord);
        default:
            return 0;
    }
}

void EngineCall::prepareOutputs(std::uint64_t most) {
    std::array<std::uint64_t, std::tuple_size_v<decltype(arguments_)>> sizes;
    for (std::size_t i = 0; i < sizes.size(); ++i) sizes[i] = outputSize(i);
    if (std::accumulate(sizes.begin(), sizes.end(), std::uint64_t{0}) > most) {
        throw CallRefusal("The call asks for a reply of more than " + std::to_string(most) + " bytes.");
    }
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        Argument& argument = arguments_[i];
        if (sizes[i] > 0) argument.allocate(sizes[i]);
        switch (function_.parameters[i]) {
            case Result:
            case OptionalResult:
            case Length:
                argument.pointer = &argument.number;
                break;
            case MapOut:
                map_ = PelContainer_hashmapCStr_new();
                argument.pointer = &map_;
                break;
            case ListOut:
                list_ = PelContainer_vectorCStr_new();
                argument.pointer = &list_;
                break;
            default:
                break;
        }
    }
}

void EngineCall::write(remote::PacketWriter& reply) const {
    for (std::size_t i = 0; i < arguments_.size(); ++i) {
        const Argument& argument = arguments_[i];
        switch (function_.parameters[i]) {
            case Result:
            case OptionalResult:
            case ErrorStatus:
            case Length:
                reply.u32(argument.number);
                break;
            case CoreInfo:
                for (const std::uint32_t field : argument.memory) reply.u32(field);
                break;
            case TargetInfo:
                for (std::uint64_t text = 0; text < kInfoTexts; ++text) {
                    reply.bytes(bytes(i).subspan(text * kInfoText, kInfoText));
                }
                reply.u32(argument.memory.back());
                break;
            case MapOut:
            case MapInOut: {
                std::vector<std::uint8_t> texts;
                PelRT::PelContainer::cstrHashMapToStreamData(&map_, texts);
                reply.bytes(texts, remote::PEL_ARG_HASH_MAP);
                break;
            }
            case ListOut: {
                std::vector<std::uint8_t> texts;
                PelRT::PelContainer::cstrVectorToStreamData(&list_, texts);
                reply.bytes(texts, remote::PEL_ARG_VECTOR);
                break;
            }
            case Buffer:
            case DigitsOut:
            case BitsOut:
            case BitsInOut:
                reply.borrowedBytes(bytes(i));
                break;
            case WordsOut:
            case WordsInOut:
                reply.words(argument.memory);
                break;
            default:
                break;
        }
    }
}

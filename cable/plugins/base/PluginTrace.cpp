#include "cable/plugins/base/PluginTrace.h"

#include "engine/api/PelPlugin.h"

#include <array>
#include <charconv>
#include <cstdarg>

namespace {

PelPluginCallbacks callbacks{};
bool (*workCheck)() = nullptr;

}  // namespace

// All but PelPlugin_create, which every plug-in defines for its own class.
void PelPlugin_destroy(PelPluginInterface::PelPlugin* plugin) { delete plugin; }
void PelPlugin_loaded() {}
void PelPlugin_unloaded() {}
void PelPlugin_setCallbacks(const PelPluginCallbacks* table) {
    if (table) callbacks = *table;
}
void PelPlugin_setWorkCheck(bool (*mayGoOn)()) { workCheck = mayGoOn; }
std::uint32_t PelPlugin_getPelPluginVersion() { return kPelPluginVersion; }

namespace PelPluginInterface {

void reportMessage(std::uint32_t sessionHandle, std::uint32_t msgType, const char* text) {
    if (callbacks.sessionMessage) callbacks.sessionMessage(sessionHandle, msgType, text);
}

bool mayGoOn() { return !workCheck || workCheck(); }

void printLog(std::uint32_t level, const char* format, ...) {
    if (!callbacks.log) return;
    std::va_list arguments;
    va_start(arguments, format);
    callbacks.log(level, format, arguments);
    va_end(arguments);
}

void dumpBuffer(std::uint32_t level, const char* label, const void* buffer, std::uint32_t bitCount) {
    if (callbacks.dumpBuffer) callbacks.dumpBuffer(level, label, buffer, bitCount);
}

MethodTrace::MethodTrace(const char* operation) {
    if (callbacks.methodEntry) callbacks.methodEntry(operation);
}

MethodTrace::~MethodTrace() {
    if (callbacks.methodExit) callbacks.methodExit(result_.c_str());
}

std::uint32_t MethodTrace::status(std::uint32_t status) {
    if (!PELJTAG_FAILED(status)) {
        result_ = "PEL_SUCCESS";
        return status;
    }
    std::array<char, 8> code;
    const auto end = std::to_chars(code.data(), code.data() + code.size(), status & 0xFFFF, 16).ptr;
    result_ = "PEL_FAILURE, ERROR CODE: ";
    for (const char* digit = code.data(); digit != end; ++digit) {
        result_ += static_cast<char>(*digit >= 'a' ? *digit - 'a' + 'A' : *digit);
    }
    return status;
}

std::uint32_t MethodTrace::number(std::uint32_t number) {
    result_ = std::to_string(static_cast<std::int32_t>(number));
    return number;
}

const char* MethodTrace::text(const char* text) {
    constexpr std::size_t kLongestResult = 511;
    result_.assign(text ? text : "0 (NULL)");
    if (result_.size() > kLongestResult) result_.resize(kLongestResult);
    return text;
}

}  // namespace PelPluginInterface

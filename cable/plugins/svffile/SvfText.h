#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Commands of a Serial Vector Format file, each with its line end.
namespace PelPluginInterface {

// HIR, TIR, HDR and TDR: what every scan sends before and behind its own bits.
std::string svfPadding(std::string_view command, std::uint32_t bits, bool ones);

// SIR and SDR. Bit 0 of the data, which is shifted first, is the last digit's lowest bit. `bits` isn't 0.
std::string svfScan(std::string_view command, std::uint32_t bits, const std::uint8_t* data);

}  // namespace PelPluginInterface

/*
 * Cuts the bits, lowest bit of each byte first, into idcodes; code_ and codeBits_ keep a code read
 * halfway, so the chain's answer may come in several calls of any length.
 */
#include "cable/plugins/base/IdcodeReader.h"

#include "cable/plugins/base/JtagChain.h"

#include <charconv>

namespace PelPluginInterface {

bool IdcodeReader::read(const std::uint8_t* bits, std::uint32_t count) {
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::uint32_t bit = bits[i / 8] >> (i % 8) & 1;
        if (codeBits_ == 0 && bit == 0) {
            if (!add(0)) return false;
            continue;
        }
        code_ |= bit << codeBits_;
        if (++codeBits_ < 32) continue;
        // 32 ones are the filling that was shifted in behind the last device, so they end the
        // reading and aren't stored as a code.
        if (code_ == 0xFFFFFFFF || !add(code_)) return false;
        code_ = 0;
        codeBits_ = 0;
    }
    return true;
}

bool IdcodeReader::add(std::uint32_t idcode) {
    idcodes_.push_back(idcode);
    if (idcodes_.size() < JtagChain::kMostDevices) return true;
    idcodes_.clear();
    return false;
}

std::uint32_t describedIdcode(std::string_view line) {
    if (line.starts_with("0x") || line.starts_with("0X")) line.remove_prefix(2);
    if (line.size() > 8) line.remove_prefix(line.size() - 8);
    std::uint32_t idcode = 0;
    std::from_chars(line.data(), line.data() + line.size(), idcode, 16);
    return idcode;
}

}  // namespace PelPluginInterface

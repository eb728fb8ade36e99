// The bit files of all families that are configured by packets. Their streams stay as they were loaded: there
// is no configuration map, so options are those behind the design's name.
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/bitfile/ChainPackets.h"

namespace {

// The family whose packets for chains this one understands.
FAMILY chainsLike(FAMILY family) {
    return family == FAMILY_TORNEL6 ? FAMILY_TORNEL5 : family == FAMILY_BRISCA6 ? FAMILY_BRISCA3A : family;
}

bool canPassOn(FAMILY family, BS_CHAINTYPE type, int position, bool upward) {
    if (type == BS_CHAIN_PLAIN) return true;
    if (family == FAMILY_BRISCA3A) return upward;
    return type == BS_CHAIN_BPI_SERIAL ? position > 1 : bitimage::passesOnInParallel(family);
}

class PacketBitfile final : public BS_BITFILE {
public:
    void stream2map() override {}
    void map2stream() override {}
    void addmap2stream(BS_BITSTREAM& to) override { to.addstream(&stream); }

    bool prom_chain(BS_BITFILE* next, BS_CHAINTYPE type, int position, bool upward) override {
        if (!next) return true;
        const FAMILY family = chainsLike(getfamily());
        if (!canPassOn(family, type, position, upward)) {
            refuseChainType();
            return false;
        }
        bitimage::passOn(stream, family, next->stream, type);
        return true;
    }

    // Ports of every width take the bytes in the same order.
    bool ChangeBitOrder(BS_DATAWIDTH width) override {
        return width == BS_WIDTH_16 || width == BS_WIDTH_32 || BS_BITFILE::ChangeBitOrder(width);
    }
};

}  // namespace

extern "C" DORVEL_API BS_BITFILE* create_PacketBitfile() { return new PacketBitfile; }

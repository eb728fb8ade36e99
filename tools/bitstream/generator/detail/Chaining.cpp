#include "tools/bitstream/generator/detail/Chaining.h"

#include <algorithm>

#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/bitfile/detail/Chains.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"

namespace bitimage {
namespace {

bool says(BS_BITFILE& file, const char* option, std::string_view value) {
    const char* const given = file.getoption(option);
    return given && equalWithoutCase(given, value);
}

bool waitsFor(BS_BITFILE& file, const char* option) {
    return file.getoption(option) && !says(file, option, "NoWait");
}

// The devices that one image configures.
class Chain {
public:
    Chain(const Request& request, BS_PROM& image) : request_(request), image_(image) {}

    void loadNext() {
        const char* const name = image_.getfilename(static_cast<int>(devices_.size()));
        BS_BITFILE* const file = owned_.emplace_back(BS_BITFILE::getnewbitfile(name)).get();
        if (!file) BS_MESSAGE.issueFatal(kFailure, "Cannot load bitfile.\n");
        file->useBitCounter = request_.usesBitCounter;
        image_.lckcycle |= waitsFor(*file, "lck_cycle");
        image_.matchcycle |= waitsFor(*file, "match_cycle");
        if (request_.disablesLengthCount && !file->disable_lc())
            refuse("Can not disable length count for bitfile %s. PROM file(s) will not be created.\n", name);
        if (image_.datawidth != BS_WIDTH_8 && !devices_.empty() && file->getfamily() != first().getfamily()) {
            refuse(
                "Bitfiles %s and %s belong to different device families. They can only be chained in PROMs "
                "with data width 8. PROM file(s) will not be created.\n",
                name, devices_.back()->fileName);
        }
        devices_.push_back(file);
    }

    void describeLast(int& spiWidth) {
        BS_BITFILE& file = *devices_.back();
        const int index = static_cast<int>(devices_.size()) - 1;
        image_.setfileencrypted(index, says(file, "Encrypt", "yes"));
        image_.setfilepart(index, file.partName.c_str());
        if (!file.getoption("spi_buswidth")) return;
        if (says(file, "spi_buswidth", "2")) spiWidth = 2;
        if (says(file, "spi_buswidth", "4")) spiWidth = 4;
        if (spiWidth == 0 || image_.getnumfiles() == 1) return;
        refuse(
            "Bitfile %s configures the device in SPIx%d mode. It cannot be daisy chained with other "
            "devices.\n",
            file.fileName, spiWidth);
    }

    void joinByFamilies() {
        if (std::ranges::none_of(devices_, usesPackets, &BS_BITFILE::getfamily)) {
            for (BS_BITFILE* const device : devices_) device->disable_lc();
            return first().legacy_chain(otherCount(), others());
        }
        disableLengthCounts(devices_);
        const std::vector<BS_BITFILE*> heads = joinOlderRuns(devices_);
        BS_BITFILE* next = nullptr;
        for (int position = static_cast<int>(heads.size()); position > 0; --position) {
            BS_BITFILE* const head = heads[position - 1];
            failed_ |= !head->prom_chain(next, request_.chainType, position, true);
            next = head;
        }
        if (!usesPackets(first().getfamily())) first().stream.addbits(0, kTrailingZeroBits);
    }

    void joinTheOldWay() {
        if (devices_.size() == 1 || request_.chainType == BS_CHAIN_PLAIN)
            return first().chain(otherCount(), others());
        first().bpi_chain(otherCount(), others(), request_.chainType == BS_CHAIN_BPI_PARALLEL, image_.up);
    }

    bool giveToImage() {
        failed_ |= !first().ChangeBitOrder(request_.configWidth);
        image_.setdata(std::move(first().stream));
        image_.settleend();
        return !failed_;
    }

private:
    BS_BITFILE& first() { return *devices_.front(); }
    int otherCount() const { return static_cast<int>(devices_.size()) - 1; }
    BS_BITFILE** others() { return devices_.data() + 1; }

    void refuse(const char* format, const auto&... values) {
        BS_MESSAGE.issueError(format, values...);
        failed_ = true;
    }

    const Request& request_;
    BS_PROM& image_;
    std::vector<std::unique_ptr<BS_BITFILE>> owned_;
    std::vector<BS_BITFILE*> devices_;
    bool failed_ = false;
};

}  // namespace

bool chainbitfiles(const Request& request, BS_PROM& image, int& spiWidth) {
    Chain chain(request, image);
    for (int i = 0; i < image.getnumfiles(); ++i) {
        chain.loadNext();
        chain.describeLast(spiWidth);
    }
    chain.joinByFamilies();
    return chain.giveToImage();
}

bool oldchainbitfiles(const Request& request, BS_PROM& image) {
    BS_MESSAGE.issueWarning(
        "You are using tessel's old chain function. Please note that this function has been deprecated.\n");
    Chain chain(request, image);
    for (int i = 0; i < image.getnumfiles(); ++i) chain.loadNext();
    chain.joinTheOldWay();
    return chain.giveToImage();
}

}  // namespace bitimage

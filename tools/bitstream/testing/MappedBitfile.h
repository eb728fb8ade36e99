#pragma once

#include <string>

#include "personality/PM_DEVKEY.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"

// A family for tests, whose map is its stream column by column. The architecture's name decides what it is
// taken for, unless it gets device data.
class MappedBitfile : public BS_BITFILE {
public:
    MappedBitfile(const char* architecture, int rows, int cols)
        : BS_BITFILE("design", architecture, "none", rows, cols) {
        configMap = std::make_unique<Bs_Bitmap>(rows, cols);
    }

    void takeDeviceData(const std::string& file) {
        const StaticAcdRead reader(file.c_str(), nullptr, nullptr, false, false, false);
        deviceData = std::make_unique<PM_DEVKEY>(reader, false);
        init(designName.c_str(), archName.c_str(), partName.c_str(), rows, cols);
    }

    void stream2map() override {
        for (int i = 0; i < rows * cols; ++i) configMap->set(i % rows, i / rows, stream.getbit(i));
    }
    void map2stream() override {
        resetstream();
        addmap2stream(stream);
    }
    void addmap2stream(BS_BITSTREAM& to) override {
        for (int i = 0; i < rows * cols; ++i) to.addbit(configMap->get(i % rows, i / rows));
    }
    std::int64_t getrawstreamlen() override { return pretendedLength != 0 ? pretendedLength : rows * cols; }

    using BS_BITFILE::expressCompatible;
    using BS_BITFILE::options;
    std::int64_t pretendedLength = 0;
};

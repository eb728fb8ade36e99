#include "tools/bitstream/detail/DeviceData.h"

namespace bitimage {

PM_PIC identifyPart(const std::string& name) { return {name.c_str(), true, PM_BINDING_WITH_UNSUPPORTED}; }

std::unique_ptr<PM_DEVKEY> bitstreamDataOf(const PM_PIC& part) {
    if (!part.get_device()) return nullptr;
    auto data = std::make_unique<PM_DEVKEY>("bsdata", &part, true, true, true);
    return data->get_validity() ? std::move(data) : nullptr;
}

PM_DEVKEY promData(const char* name) {
    const PM_SPEC noFamily(nullptr, PM_BINDING_DEFAULT);
    return {name && *name ? name : "proms", &noFamily, false, true, true};
}

Fields fieldsOf(const PM_DEVKEY& data, const std::string& key) {
    Fields fields;
    const short count = data.GetMaxIndex(key.c_str(), ',', 0).first;
    for (short i = 0; i < count; ++i) fields.emplace_back(data.GetStringByKey(key.c_str(), ',', i).c_str());
    return fields;
}

std::vector<Fields> recordsOf(const PM_DEVKEY& data, const std::string& key, std::size_t least) {
    std::vector<Fields> records;
    const auto [count, mostFields] = data.GetMaxIndex(key.c_str(), ':', ',');
    for (short i = 0; i < count && !data.GetStringByKey(key.c_str(), ':', i).empty(); ++i) {
        Fields& fields = records.emplace_back();
        for (short field = 0; field < mostFields; ++field)
            fields.emplace_back(data.GetStringByKey(key.c_str(), ':', i, ',', field).c_str());
        while (!fields.empty() && fields.back().empty()) fields.pop_back();
        if (fields.size() < least) fields.resize(least);
    }
    return records;
}

}  // namespace bitimage

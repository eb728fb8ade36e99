#include "tools/bitstream/detail/DeviceData.h"

namespace bitimage {
namespace {

Fields split(const PM_DEVKEY& data, const std::string& text, const char* separator) {
    short count = 0;
    if (!text.empty()) data.getmaxindexbystring(text.c_str(), separator, count, nullptr, count);
    Fields fields;
    for (short i = 0; i < count; ++i)
        fields.emplace_back(data.GetStringByString(text.c_str(), *separator, i, 0, 0));
    return fields;
}

}  // namespace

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
    return split(data, data.GetStringByKey(key.c_str()).c_str(), ",");
}

std::vector<Fields> recordsOf(const PM_DEVKEY& data, const std::string& key, std::size_t least) {
    std::vector<Fields> records;
    for (const std::string& record : split(data, data.GetStringByKey(key.c_str()).c_str(), ":")) {
        if (record.empty()) break;
        Fields& fields = records.emplace_back(split(data, record, ","));
        if (fields.size() < least) fields.resize(least);
    }
    return records;
}

}  // namespace bitimage

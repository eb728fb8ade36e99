#include <algorithm>

#include "engine/bsdl/BsdlReader.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "tests/fuzz/formats.h"
#include "tests/support/SampleBsdl.h"

std::vector<std::string> bsdlSeeds() { return {kSampleBsdl}; }

void readBsdl(std::string_view, const char* path) try {
    const BsdlReader::Holder device(BsdlReader::CreateBsdlReader(path));
    const int ports = static_cast<int>(std::min(device->getNumberLogicalPorts(), 100u));
    for (int i = 0; i < ports; ++i) device->getLogicalPort(i);
    for (const std::string& action : device->getActionList()) {
        DataRecordPlace place;
        const int records = std::min(device->getNumberDataRecords(action), 100);
        for (int i = records; i > 0; --i) device->getDataRecordByIndex(i, action, place);
        device->rewind();
        for (int i = 0; i < records; ++i) device->getNext1532DataRecord(action, place);
    }
    device->getPhysicalPortName("D(1)");
    device->getBscanCellLogicalPortName(2);
} catch (const Port::Exception&) {
}

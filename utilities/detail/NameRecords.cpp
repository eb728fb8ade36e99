/*
 * Writes single name records and reads a whole set of them back. Reading collects all records
 * before it hands out the first, so a damaged file changes nothing at the caller.
 */
#include "utilities/detail/NameRecords.h"

#include <vector>

#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

struct Record {
    void* number;
    std::int32_t count;
    std::string text;
};

bool readAll(UT_PTRFILE& file, std::vector<Record>& records) {
    std::int32_t expected = -1;
    file.read(expected);
    // Grows record by record, so a damaged, huge number ends at the end of the file instead of
    // claiming memory for all.
    while (std::ssize(records) < expected) {
        Record& record = records.emplace_back();
        file.readptr(record.number);
        file.read(record.count);
        file.readstring(&record.text);
        // A number or text that ends too early leaves the stream behind its end.
        if (file.geteof() || !record.number || record.count < 0) return false;
    }
    // Refuses a negative number of names, for which the loop never ran; 0 is valid.
    return expected >= 0 && !file.geteof();
}

}  // namespace

// Writes one record; the number of records has to stand before the first.
void NameRecords::write(UT_PTRFILE& file, const void* name, std::int32_t count, const char* text) {
    file.writeptr(name);
    file.write(count);
    file.writestring(text);
}

bool NameRecords::read(UT_PTRFILE& file,
                       const std::function<void*(const std::string& text, std::int32_t count)>& add) {
    std::vector<Record> records;
    if (!readAll(file, records)) {
        PORT_MESSAGE("Utilities").issueError("The names in a file are damaged or incomplete.\n");
        file.seekend();
        return false;
    }
    for (const Record& record : records) file.registerptr(record.number, add(record.text, record.count));
    return true;
}

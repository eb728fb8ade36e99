/*
 * Keeps one progress record for the process and passes it to the function that was set. A change
 * is written into the record before the report, because the function reads it from there. A start
 * sets the total on which the later steps and the end depend.
 */
#include "cable/support/ProgressInterfaceClass.h"

#include <mutex>

namespace DorCommNS {
namespace {

// Sessions that open their cables on several threads all name their function.
constinit std::mutex naming;
constinit CallbackFunction function;
Callback record;

bool report(Callback::Status status) {
    record.setProgressStatus(status);
    return function.callFunction(record);
}

}  // namespace

bool ProgressInterfaceClass::setCallbackFunction(ProgressFunction newFunction) {
    const std::lock_guard lock(naming);
    function.setFunction(newFunction);
    return true;
}

Callback* ProgressInterfaceClass::getCBData() { return &record; }
bool ProgressInterfaceClass::callCallbackFunction() { return function.callFunction(record); }

bool ProgressInterfaceClass::startProgressUpdate(int total, const char* text) {
    record.setTotalCount(total);
    record.setCurrentCount(0);
    record.setCallbackText(text);
    return report(Callback::kStart);
}

bool ProgressInterfaceClass::updateProgress() {
    // The count is compared before it grows: with a total of 2 the counts 1, 2 and 3 are reported,
    // and the next call changes nothing.
    if (record.getTotalCount() == 0 || record.getCurrentCount() > record.getTotalCount()) return false;
    record.setCurrentCount(record.getCurrentCount() + 1);
    return report(Callback::kStep);
}

bool ProgressInterfaceClass::setProgressText(const char* text) {
    record.setCallbackText(text);
    return report(Callback::kText);
}

bool ProgressInterfaceClass::endProgressUpdate() {
    if (record.getTotalCount() == 0) return false;
    // Steps may have been left out or may have gone past the total, so the end sets the count to
    // exactly the total.
    record.setCurrentCount(record.getTotalCount());
    return report(Callback::kEnd);
}

}  // namespace DorCommNS

/*
 * Nests the checks of a thread through before_, and only the latest is asked. They must be
 * destroyed on their own thread, the latest first, or current is left wrong.
 */
#include "cable/support/WorkCheck.h"

#include <utility>

namespace DorCommNS {
namespace {

thread_local constinit const WorkCheck* current = nullptr;

}  // namespace

WorkCheck::WorkCheck(std::function<bool()> isWanted)
    : isWanted_(std::move(isWanted)), before_(std::exchange(current, this)) {}

WorkCheck::~WorkCheck() { current = before_; }

bool WorkCheck::passes() { return !current || current->isWanted_(); }

}  // namespace DorCommNS

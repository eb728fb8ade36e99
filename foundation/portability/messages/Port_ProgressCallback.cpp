/*
 * Turns positions into whole percentages and calls UpdateProgress once these have grown by the
 * threshold since the last one shown.
 */
#include "foundation/portability/messages/Port_ProgressCallback.h"

namespace Port {

ProgressCallback::~ProgressCallback() = default;

void ProgressCallback::SetNextTaskMinMaxLimits(unsigned int minimum, unsigned int maximum) {
    minimum_ = minimum;
    maximum_ = maximum;
    // Each task starts again from 0, or its early steps would stay below the previous task's
    // percentage.
    percentDone_ = 0;
}

unsigned int ProgressCallback::percentAt(unsigned int position) const {
    const std::uint32_t done = position - minimum_;
    const std::uint32_t whole = maximum_ - minimum_;
    // Below the minimum the 32 bits wrap, and the percentage with them.
    if (position < minimum_) return done * 100 / whole;
    // The product needs 64 bits: 2000000000 * 100 doesn't fit into 32.
    return static_cast<std::uint32_t>(std::uint64_t{done} * 100 / whole);
}

ProgressCallback::ProgressStatus ProgressCallback::UpdateTaskProgress(unsigned int position) {
    // Equal limits would make percentAt divide by zero.
    if (minimum_ != maximum_) {
        const std::uint64_t percent = percentAt(position);
        if (percent >= std::uint64_t{percentDone_} + threshold_) {
            percentDone_ = static_cast<std::uint32_t>(percent);
            if (const ProgressStatus status = UpdateProgress(); status != 0) return status;
        }
    }
    return BackgroundUpdate();
}

}  // namespace Port

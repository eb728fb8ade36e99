#pragma once

#include <cstdint>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// Receives the progress of long work. The work reports positions of its own kind, such as bytes; a
// derived class gets percentages, and only when there is something new to show:
//
//     progress.SetNextTaskMinMaxLimits(0, file.size());
//     while (...) if (progress.UpdateTaskProgress(position) != 0) return;  // the user has had enough
class DORVEL_API ProgressCallback {
public:
    // 0 lets the work go on; what other values mean is between the derived class and the work.
    using ProgressStatus = int;

    virtual ~ProgressCallback();

    void SetProgressLabel(const char* label) { label_ = label; }
    const char* GetProgressLabel() const { return label_.c_str(); }

    // The positions that mean 0 % and 100 % from now on; 0 and 100 at first.
    void SetNextTaskMinMaxLimits(unsigned int minimum, unsigned int maximum);
    unsigned int GetCurrentMinUpdateLimit() const { return minimum_; }
    unsigned int GetCurrentMaxUpdateLimit() const { return maximum_; }
    // By how many percent the work has to move on before it is shown again; 1 at first.
    void SetUpdateThreshold(unsigned int percent) { threshold_ = percent; }
    unsigned int GetUpdateThreshold() const { return threshold_; }

    // The percentage that was shown last.
    unsigned int GetPercentDone() const { return percentDone_; }
    // Tells how far the work is, and answers whether it may go on. A position below the minimum gives a
    // percentage without meaning.
    ProgressStatus UpdateTaskProgress(unsigned int position);

    // Called at every position, unless the progress shown with it ends the work.
    virtual ProgressStatus BackgroundUpdate() { return 0; }
    // Shows GetPercentDone() and GetProgressLabel().
    virtual ProgressStatus UpdateProgress() = 0;

private:
    unsigned int percentAt(unsigned int position) const;

    std::uint32_t minimum_ = 0;
    std::uint32_t maximum_ = 100;
    std::uint32_t threshold_ = 1;
    std::uint32_t percentDone_ = 0;
    StringBase<char> label_;
};

}  // namespace Port

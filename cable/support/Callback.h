#pragma once

#include <string>

#include "cable/support/Streamable.h"
#include "cable/support/TamborNS.h"
#include "platform/Export.h"

namespace DorCommNS {

// How far a long operation is.
class DORVEL_API Callback final : public Streamable {
public:
    enum Status { kStart = 0, kEnd = 1, kStep = 2, kText = 3, kWaitingForLock = 8 };

    Callback() = default;
    Callback(int status, int current, int total) : total_(total), current_(current), status_(status) {}

    int getTotalCount() const { return total_; }
    void setTotalCount(int count) { total_ = count; }
    int getCurrentCount() const { return current_; }
    void setCurrentCount(int count) { current_ = count; }
    int getProgressStatus() const { return status_; }
    void setProgressStatus(int status) { status_ = status; }
    const char* getCallbackText() const { return text_.c_str(); }
    void setCallbackText(const char* text) { text_ = orEmpty(text); }
    const char* getPromptText() const { return prompt_.c_str(); }
    void setPromptText(const char* text) { prompt_ = orEmpty(text); }
    TamborNS::MODE_TYPE getMode() const { return mode_; }
    void setMode(TamborNS::MODE_TYPE mode) { mode_ = mode; }
    TamborNS::SUBMODE_TYPE getSubMode() const { return subMode_; }
    void setSubMode(TamborNS::SUBMODE_TYPE subMode) { subMode_ = subMode; }

    // The stream has the total, the current count and the status. The text is written too, but not read.
    void readStream(std::istream& in) override;
    void writeStream(std::ostream& out) const override;

private:
    int total_ = 0;
    int current_ = 0;
    int status_ = kStart;
    std::string text_, prompt_;
    TamborNS::MODE_TYPE mode_ = TamborNS::MODE_UNKNOWN;
    TamborNS::SUBMODE_TYPE subMode_ = TamborNS::SUBMODE_UNKNOWN;
};

// A user's function that hears how far an operation is. Its answer true stops a serial configuration, and
// makes DorComm::lock() try again at once; other operations ignore it.
using ProgressFunction = bool (*)(Callback&);

// Holds a user's progress function and spares it the steps that tell nothing new.
class DORVEL_API CallbackFunction {
public:
    void setFunction(ProgressFunction function) { function_ = function; }

    // Calls the function and returns its answer. It isn't called, and the answer is false, for a step that
    // stays within the percent of the last one and comes within ten seconds.
    bool callFunction(Callback& record);

private:
    ProgressFunction function_ = nullptr;
    std::int64_t lastPercentage_ = -1;
};

}  // namespace DorCommNS

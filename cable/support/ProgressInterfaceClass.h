#pragma once

#include "cable/support/Callback.h"
#include "platform/Export.h"

namespace DorCommNS {

// The progress of cable updates: one record and one function for the whole process. Whatever changes the
// record calls the function, and answers as CallbackFunction::callFunction does.
class DORVEL_API ProgressInterfaceClass {
public:
    // A library that is going to be unloaded has to take its function back by setting null.
    static bool setCallbackFunction(ProgressFunction function);
    static Callback* getCBData();
    static bool callCallbackFunction();

    static bool startProgressUpdate(int total, const char* text = "");
    // Counts one step more. Without a total, and beyond it, the function isn't called and the answer is
    // false.
    static bool updateProgress();
    static bool setProgressText(const char* text);
    // Without a total the function isn't called and the answer is false.
    static bool endProgressUpdate();

    static void setTamborMode(TamborNS::MODE_TYPE mode) { getCBData()->setMode(mode); }
    static void setTamborSubMode(TamborNS::SUBMODE_TYPE subMode) { getCBData()->setSubMode(subMode); }
};

}  // namespace DorCommNS

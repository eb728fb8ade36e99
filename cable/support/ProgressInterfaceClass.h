#pragma once

#include "cable/support/Callback.h"
#include "platform/Export.h"

namespace DorCommNS {

// The progress of cable updates: one record and one function for the whole process. Whatever changes the
// record calls the function, and answers as CallbackFunction::callFunction does.
class DORVEL_API ProgressInterfaceClass {
public:
    // A library that goes takes its function back, with null.
    static bool setCallbackFunction(ProgressFunction function);
    static Callback* getCBData();
    static bool callCallbackFunction();

    static bool startProgressUpdate(int total, const char* text = "");
    // One step more. False, and no call, without a total or beyond it.
    static bool updateProgress();
    static bool setProgressText(const char* text);
    // False, and no call, without a total.
    static bool endProgressUpdate();

    static void setTamborMode(TamborNS::MODE_TYPE mode) { getCBData()->setMode(mode); }
    static void setTamborSubMode(TamborNS::SUBMODE_TYPE subMode) { getCBData()->setSubMode(subMode); }
};

}  // namespace DorCommNS

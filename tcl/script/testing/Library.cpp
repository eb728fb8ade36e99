// A library of a task or of wrappers, which counts how often it was started.
#include "platform/Export.h"

namespace {
int starts = 0;
}

extern "C" DORVEL_API void InstFactoryEntry() { ++starts; }
extern "C" DORVEL_API int countStarts() { return starts; }

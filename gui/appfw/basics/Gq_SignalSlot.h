#pragma once

#include <QString>

#include "platform/Export.h"

class QObject;

// Finds signals and slots by their names, written with SIGNAL() and SLOT(), and calls slots by index.
class DORVEL_API Gq_SignalSlot {
public:
    static QString normalizeName(const char* signature);

    // The index in the object's class or one of its bases; -1 when there is none, or no object.
    static int getSignalId(QObject* object, const char* signal);
    static int getSlotId(QObject* object, const char* slot);

    // Calls a slot that takes nothing, or one argument of the given kind. False, and nothing is called,
    // for any other slot, a negative index or no object.
    static bool callSlot(QObject* object, int slot, int argument);
    static bool callSlot(QObject* object, int slot, void* argument);
};

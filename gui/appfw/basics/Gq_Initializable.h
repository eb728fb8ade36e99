#pragma once

#include "gui/appfw/basics/Gq_Notifier.h"
#include "platform/Export.h"

// A base for objects that finish their set-up when all their constructors have run: initialize() is called
// once, from the event loop or earlier on request. It is never called for an object that was made before
// the application object, or destroyed before its turn.
class DORVEL_API Gq_Initializable {
public:
    Gq_Initializable(const Gq_Initializable&) = delete;
    Gq_Initializable& operator=(const Gq_Initializable&) = delete;
    virtual ~Gq_Initializable() { Gq_Notifier::removeInitializeCall(this); }

    // Calls initialize() now, unless that has happened.
    void ensureInitializedNow() { Gq_Notifier::ensureInitializedNow(this); }

protected:
    friend class Gq_Notifier;
    Gq_Initializable() { Gq_Notifier::appendInitializeCall(this); }

    virtual void initialize() {}
};

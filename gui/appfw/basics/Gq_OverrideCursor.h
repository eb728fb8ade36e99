#pragma once

#include <QCursor>

#include "platform/Export.h"

// Shows a cursor over all windows of the program for as long as it lives. May be nested. Does nothing
// without an application object.
class DORVEL_API Gq_OverrideCursor {
public:
    explicit Gq_OverrideCursor(const QCursor& cursor);
    explicit Gq_OverrideCursor(Qt::CursorShape shape);
    Gq_OverrideCursor(const Gq_OverrideCursor&) = delete;
    Gq_OverrideCursor& operator=(const Gq_OverrideCursor&) = delete;
    virtual ~Gq_OverrideCursor();
};

class DORVEL_API Gq_WaitCursor : public Gq_OverrideCursor {
public:
    Gq_WaitCursor() : Gq_OverrideCursor(Qt::WaitCursor) {}
};

#include "gui/appfw/basics/Gq_OverrideCursor.h"

#include <QApplication>

Gq_OverrideCursor::Gq_OverrideCursor(const QCursor& cursor) {
    if (qApp) QApplication::setOverrideCursor(cursor);
}

Gq_OverrideCursor::Gq_OverrideCursor(Qt::CursorShape shape) {
    if (qApp) QApplication::setOverrideCursor(shape);
}

Gq_OverrideCursor::~Gq_OverrideCursor() {
    if (qApp) QApplication::restoreOverrideCursor();
}

#pragma once

#include <QString>

#include "platform/Export.h"

class Gq_Settings;
class QWidget;

// A base of windows that come back where the user left them. The derived class decides when, and under
// which key.
class DORVEL_API Gq_WidgetState {
public:
    // Both answer false and do nothing without a widget, a store or a key.
    static bool saveWidgetPlacement(QWidget* widget, Gq_Settings* settings, const QString& key);
    // Answers false also when nothing usable is stored. With `show` the widget is also shown.
    static bool restoreWidgetPlacement(QWidget* widget, Gq_Settings* settings, const QString& key, bool show);

protected:
    Gq_WidgetState() = default;
    virtual ~Gq_WidgetState() = default;

    virtual bool saveWidgetState() = 0;
    virtual bool restoreWidgetState() = 0;
};

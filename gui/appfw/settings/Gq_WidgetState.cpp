/*
 * Carries a widget's placement to and from one settings entry: saving reads the live widget and
 * writes it, restoring reads the entry back, checks it and applies it.
 */
#include "gui/appfw/settings/Gq_WidgetState.h"

#include "gui/appfw/settings/Gq_Settings.h"

bool Gq_WidgetState::saveWidgetPlacement(QWidget* widget, Gq_Settings* settings, const QString& key) {
    return widget && settings && !key.isEmpty() && settings->writeEntry(key, Gq_WidgetPlacement(widget));
}

bool Gq_WidgetState::restoreWidgetPlacement(QWidget* widget, Gq_Settings* settings, const QString& key,
                                            bool show) {
    if (!widget || !settings || key.isEmpty()) return false;
    // The default is a placement that isn't valid, so a missing entry ends at the next check with
    // the widget left alone.
    Gq_WidgetPlacement stored = settings->readWidgetPlacementEntry(key, Gq_WidgetPlacement());
    if (!stored.isValid()) return false;
    // A damaged type word must not keep a window from being fitted to the screens.
    if (Gq_WidgetPlacement(widget).getType() == Gq_WidgetPlacement::TopLevel)
        stored.set(Gq_WidgetPlacement::TopLevel, stored.getVisualState(), stored.getPos(), stored.getSize());
    return stored.applyTo(widget, show);
}

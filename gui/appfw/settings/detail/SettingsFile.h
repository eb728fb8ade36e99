#pragma once

#include <QSettings>

#include "gui/appfw/settings/Gq_Settings.h"

namespace gui {

// The user's settings file, opened at the scope of a store for one operation.
class SettingsFile : public QSettings {
public:
    explicit SettingsFile(const Gq_Settings& store) : QSettings("Dorvel") { store.initQSettings(*this, {}); }

    // Writes the changes; only now is it known whether that works.
    bool commit() {
        sync();
        return status() != AccessError;
    }
};

// Where the toolkit keeps what all its programs share.
inline Gq_Settings toolkitSettings() { return Gq_Settings("Gq"); }

}  // namespace gui

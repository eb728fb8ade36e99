#pragma once

#include <QSettings>
#include <functional>

#include "gui/appfw/settings/Gq_Settings.h"

namespace gui {

// The user's settings file, opened at the scope of a store to be read.
class SettingsFile : public QSettings {
public:
    explicit SettingsFile(const Gq_Settings& store) : QSettings("Dorvel") { store.initQSettings(*this, {}); }
};

// Changes that file, which is open at the scope of the store, in one step. False when the new file can't be
// written whole; the old one stays then. Meanwhile everybody else's changes wait, so `change` must make none
// beside its own.
bool changeSettings(const Gq_Settings& store, const std::function<void(QSettings& file)>& change);

// Where the toolkit keeps what all its programs share.
inline Gq_Settings toolkitSettings() { return Gq_Settings("Gq"); }

}  // namespace gui

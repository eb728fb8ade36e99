#pragma once

#include <QStringList>

#include "gui/appfw/settings/Gq_RecentFileList.h"
#include "gui/appfw/settings/Gq_ShowChoice.h"
#include "gui/appfw/settings/Gq_WidgetPlacement.h"
#include "platform/Export.h"

class QSettings;

// What the toolkit and its programs remember for a user. All of it is in one file, that of
// QSettings("Dorvel"); a store only names a group in it, its scope:
//
//     per product   per application     scope
//     yes           yes                 PRODUCT/VERSION/APPLICATION
//     yes           no                  PRODUCT/VERSION/Common
//     no            yes                 Common/APPLICATION, and /VERSION when per version
//     no            no                  Common, and /VERSION when per version
//
// Keys are paths such as "find/isFindUp", and their case counts. A write is in the file when it answers
// true. A read answers `def` for an entry that is missing or not of its kind, and says so in `ok`.
// For the GUI thread.
class DORVEL_API Gq_Settings {
public:
    enum Product : int { InstalledProduct, KemProduct, SotrakProduct, PelorinProduct };

    // Without a name the store is that of the running application.
    explicit Gq_Settings(const char* appName = nullptr, bool perProduct = true, bool perApplication = true,
                         bool perVersion = true);
    Gq_Settings(Product product, const char* appName, bool perProduct, bool perApplication, bool perVersion);
    virtual ~Gq_Settings() = default;

    bool writeEntry(const QString& key, bool value);
    bool writeEntry(const QString& key, double value);
    bool writeEntry(const QString& key, int value);
    bool writeEntry(const QString& key, const char* value);
    bool writeEntry(const QString& key, const QString& value);
    // Entries below the key stay.
    bool removeEntry(const QString& key);

    // The names of the entries, and of the groups, directly in a group.
    QStringList entryList(const QString& key) const;
    QStringList subkeyList(const QString& key) const;

    QString readEntry(const QString& key, const QString& def = {}, bool* ok = nullptr) const;
    int readNumEntry(const QString& key, int def = 0, bool* ok = nullptr) const;
    double readDoubleEntry(const QString& key, double def = 0, bool* ok = nullptr) const;
    bool readBoolEntry(const QString& key, bool def = false, bool* ok = nullptr) const;
    QStringList readListEntry(const QString& key, bool* ok = nullptr) const;

    // A placement that isn't valid is written as an empty text, and the answer is false.
    bool writeEntry(const QString& key, const Gq_WidgetPlacement& placement);
    Gq_WidgetPlacement readWidgetPlacementEntry(const QString& key, const Gq_WidgetPlacement& def,
                                                bool* ok = nullptr) const;

    // The key is a group with the entries File1, File2, … The list that is read has room for all of them,
    // and for at least four.
    bool writeEntry(const QString& key, const Gq_RecentFileList& list);
    Gq_RecentFileList readRecentFileListEntry(const QString& key, bool* ok = nullptr) const;

    // Unknown is written as Show.
    bool writeEntry(const QString& key, const Gq_ShowChoice& choice);
    Gq_ShowChoice readShowChoiceEntry(const QString& key, bool* ok = nullptr) const;

    // For what the store doesn't offer: points an object built as QSettings("Dorvel") at this store's scope,
    // and answers the key to use with it.
    QString initQSettings(QSettings& settings, const QString& key) const;

private:
    // Takes the application's name once there is one, and keeps it.
    void learnAppName() const;
    QString getScope() const;

    mutable QString appName_;
    bool perProduct_;
    bool perApplication_;
    bool perVersion_;
    Product product_;
};

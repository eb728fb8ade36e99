#pragma once

#include <QString>

namespace gui {

struct ChosenFile {
    QString name;  // empty when the user has cancelled
    QString filter;
};

enum class FilePurpose { Open, Save };

// Qt's file dialog over the active window. Filters, also the one that comes back, are spelled as a
// Gq_MvDataCollector spells them.
ChosenFile askForFile(FilePurpose purpose, const QString& start, const QString& filters,
                      const QString& selectedFilter = {});

}  // namespace gui

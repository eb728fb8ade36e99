#pragma once

#include <QComboBox>

namespace gui {

inline QStringList entriesOf(const QComboBox& box) {
    QStringList entries;
    for (int index = 0; index < box.count(); ++index) entries << box.itemText(index);
    return entries;
}

// For texts that are searched: completion would turn a typed "ABC" into a listed "abc".
inline void makeEditable(QComboBox& box) {
    box.setEditable(true);
    box.setCompleter(nullptr);
    box.setDuplicatesEnabled(false);
}

}  // namespace gui

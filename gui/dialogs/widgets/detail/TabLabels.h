#pragma once

#include <QStyleOptionTab>

// For tab bars that let Qt paint the bare tabs, and then paint the labels themselves.
namespace gui {

inline void removeLabel(QStyleOptionTab& tab) {
    tab.text.clear();
    tab.icon = {};
    tab.state &= ~QStyle::State_HasFocus;
}

inline void prepareLabel(QStyleOptionTab& tab, const QRect& rect, bool hasFocus) {
    tab.rect = rect;
    tab.state.setFlag(QStyle::State_HasFocus, hasFocus);
    if (!(tab.state & QStyle::State_Enabled)) tab.palette.setCurrentColorGroup(QPalette::Disabled);
}

}  // namespace gui

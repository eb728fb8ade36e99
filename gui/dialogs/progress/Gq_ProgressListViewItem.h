#pragma once

#include <QPixmap>
#include <QTreeWidget>
#include <array>
#include <concepts>

#include "platform/Export.h"

namespace gui {

// A null pointer behind the parent is the entry to follow, not a text.
template <class Text>
concept ColumnText = std::convertible_to<Text, QString> && !std::is_null_pointer_v<Text>;

}  // namespace gui

// An entry of a tree whose icon turns clockwise by a quarter at each tick(), and gives way to another when
// the work is done. It has no icon at first, and no timer.
class DORVEL_API Gq_ProgressListViewItem : public QTreeWidgetItem {
public:
    // `parent` is a QTreeWidget or an entry; the texts are those of the columns.
    explicit Gq_ProgressListViewItem(auto* parent, gui::ColumnText auto... texts) : QTreeWidgetItem(parent) {
        setTexts({texts...});
    }
    // Puts the entry behind `after`, or first when that is null.
    Gq_ProgressListViewItem(auto* parent, QTreeWidgetItem* after, gui::ColumnText auto... texts)
        : QTreeWidgetItem(parent, after) {
        setTexts({texts...});
    }

    // Both copy the picture and make the entry show the start icon. Null stands for no picture.
    void setStartIcon(const QPixmap* icon);
    void setEndIcon(const QPixmap* icon);
    const QPixmap& getStartIcon() const { return frames_.front(); }
    const QPixmap& getEndIcon() const { return endIcon_; }

    // Shows the end icon until the next tick() or reset().
    void showEndIcon() { setIcon(0, endIcon_); }
    void tick() { showFrame(frame_ + 1); }
    void reset() { showFrame(0); }

    QString getText(int column) const { return text(column); }
    virtual void setText(int column, const QString& text) { QTreeWidgetItem::setText(column, text); }

private:
    void setTexts(const QStringList& texts);
    void showFrame(std::size_t frame);

    std::array<QPixmap, 4> frames_;
    QPixmap endIcon_;
    std::size_t frame_ = 0;
};

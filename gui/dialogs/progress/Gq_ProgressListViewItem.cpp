#include "gui/dialogs/progress/Gq_ProgressListViewItem.h"

void Gq_ProgressListViewItem::setTexts(const QStringList& texts) {
    for (int column = 0; column < texts.size(); ++column) QTreeWidgetItem::setText(column, texts[column]);
}

void Gq_ProgressListViewItem::setStartIcon(const QPixmap* icon) {
    frames_.front() = icon ? *icon : QPixmap();
    for (std::size_t frame = 1; frame < frames_.size(); ++frame)
        frames_[frame] = frames_[frame - 1].transformed(QTransform().rotate(90));
    reset();
}

void Gq_ProgressListViewItem::setEndIcon(const QPixmap* icon) {
    endIcon_ = icon ? *icon : QPixmap();
    reset();
}

void Gq_ProgressListViewItem::showFrame(std::size_t frame) {
    frame_ = frame % frames_.size();
    setIcon(0, frames_[frame_]);
}

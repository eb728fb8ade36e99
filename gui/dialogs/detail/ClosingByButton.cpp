#include "gui/dialogs/detail/ClosingByButton.h"

#include <QAbstractButton>
#include <QDialog>
#include <QKeyEvent>

namespace gui {
namespace {

class ClosingByButton : public QObject {
public:
    ClosingByButton(QDialog& dialog, QAbstractButton& button) : QObject(&dialog), button_(button) {
        dialog.installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override {
        const bool isEscape = event->type() == QEvent::KeyPress &&
                              static_cast<QKeyEvent*>(event)->matches(QKeySequence::Cancel);
        const bool isByTitleBar = event->type() == QEvent::Close && event->spontaneous();
        if (!isEscape && !isByTitleBar) return false;
        // An empty dialog, whose widgets are all hidden, closes as any other.
        if (!button_.isVisible() && !button_.isHidden()) return false;
        event->setAccepted(isEscape);
        if (button_.isVisible()) button_.click();
        return true;
    }

private:
    QAbstractButton& button_;
};

}  // namespace

void closeByButton(QDialog& dialog, QAbstractButton& button) { new ClosingByButton(dialog, button); }

}  // namespace gui

/*
 * Shows a colour on a button and, on a click, opens a popup grid to choose another from. openGrid
 * builds a new ColorGrid each time from the picker's own entries and the custom colours, which
 * belong to the process, so changes to either appear at the next opening. A click in the grid
 * closes it and then reaches setCurrentColor, which emits colorChanged if the colour is a new one.
 * A mixed colour joins the custom ones first and then goes the same way.
 */
#include "gui/dialogs/widgets/Qt_ColorPicker.h"

#include <QColorDialog>
#include <QKeyEvent>
#include <QScreen>
#include <QToolButton>
#include <cmath>

#include "gui/dialogs/Gq_Dialog.h"
#include "gui/dialogs/detail/Forms.h"
#include "gui/dialogs/detail/Pictures.h"

namespace {

constexpr QSize kSwatchSize(16, 16);
constexpr int kGridMargin = 4;

// Never deleted, so the list can still be used while static objects are being destroyed.
std::vector<QColor>& customColors() {
    static auto* const colors = new std::vector<QColor>;
    return *colors;
}

// No colour is a struck-out square.
QIcon swatchOf(const QColor& color) {
    return gui::painted(kSwatchSize, [&](QPainter& painter) {
        // The half pixel centres the one pixel wide outline on the outermost pixels, from 0.5 to
        // 15.5, so that none of it is cut off.
        const QRectF square = QRectF({}, kSwatchSize).adjusted(0.5, 0.5, -0.5, -0.5);
        painter.setPen(Qt::darkGray);
        if (color.isValid()) painter.setBrush(color);
        painter.drawRect(square);
        if (!color.isValid()) painter.drawLine(square.bottomLeft(), square.topRight());
    });
}

// The popup. Arrow keys move through it, Space and Enter choose, and it deletes itself when it closes.
class ColorGrid : public QFrame {
public:
    ColorGrid(QWidget* picker, int columns) : QFrame(picker, Qt::Popup), columns_(columns) {
        setObjectName("colorGrid");
        setAttribute(Qt::WA_DeleteOnClose);
        setFrameShape(StyledPanel);
    }

    QToolButton* addButton(const QString& text) {
        auto* const button = new QToolButton(this);
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::StrongFocus);
        button->installEventFilter(this);
        // Connected before the caller adds its own slots, so the grid closes first. The button is
        // still there for them, as WA_DeleteOnClose deletes through deleteLater.
        connect(button, &QToolButton::clicked, this, &QWidget::close);

        const int span = text.isEmpty() ? 1 : columns_;
        if (!text.isEmpty()) {
            beginRow();
            button->setText(text);
            button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
            button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        }
        cells_->addWidget(button, nextCell_ / columns_, nextCell_ % columns_, 1, span);
        nextCell_ += span;
        return button;
    }

    // Goes on to the start of a row, or stays if already there. With 4 columns, 6 becomes 8, and 8
    // remains 8.
    void beginRow() { nextCell_ += (columns_ - nextCell_ % columns_) % columns_; }

    // Below the widget, as far as the screen allows.
    void popUpAt(const QWidget& widget) {
        adjustSize();
        const QRect screen = widget.screen()->availableGeometry();
        const QPoint corner = widget.mapToGlobal(QPoint(0, widget.height()));
        const bool fitsBelow = corner.y() + height() <= screen.bottom();
        // The left and top edges win if the grid is larger than the screen. Without room below, it
        // ends at the widget's top: a widget 30 high with its lower edge at 1060 and a grid 100
        // high give 1060 - 30 - 100 = 930.
        move(std::max(screen.left(), std::min(corner.x(), screen.right() - width())),
             std::max(screen.top(), fitsBelow ? corner.y() : corner.y() - widget.height() - height()));
        show();
    }

protected:
    // The buttons would take every arrow for a Tab, and ignore Enter.
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::KeyPress) return false;
        auto* const button = static_cast<QToolButton*>(watched);
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter) {
            button->click();
        } else if (key == Qt::Key_Up || key == Qt::Key_Down) {
            moveFocusByRows(button, key == Qt::Key_Up ? -1 : 1);
        } else {
            return false;
        }
        return true;
    }

private:
    // A wide button is found from any column that it spans. Beyond the first and last rows there
    // is no item, and the focus stays where it is.
    void moveFocusByRows(const QWidget* from, int rows) {
        int row = 0, column = 0, rowSpan = 0, columnSpan = 0;
        cells_->getItemPosition(cells_->indexOf(from), &row, &column, &rowSpan, &columnSpan);
        for (; column >= 0; --column) {  // a row may be short
            if (QLayoutItem* cell = cells_->itemAtPosition(row + rows, column))
                return cell->widget()->setFocus();
        }
    }

    int columns_;
    int nextCell_ = 0;
    QGridLayout* cells_ = gui::layoutNamed<QGridLayout>("cells", kGridMargin, 0, this);
};

}  // namespace

Qt_ColorPicker::Qt_ColorPicker(int columns, QWidget* parent, const char* name, bool offersColorDialog)
    : QFrame(parent),
      button_(gui::named<QPushButton>("colorButton", this)),
      columns_(columns),
      offersColorDialog_(offersColorDialog) {
    setObjectName(name);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setFocusProxy(button_);
    gui::layoutNamed<QHBoxLayout>("layout", 0, 0, this)->addWidget(button_);
    button_->setAutoDefault(false);
    connect(button_, &QPushButton::clicked, this, &Qt_ColorPicker::openGrid);
    showCurrentColor();
}

Qt_ColorPicker::Qt_ColorPicker(QWidget* parent, const char* name, bool offersColorDialog)
    : Qt_ColorPicker(0, parent, name, offersColorDialog) {}

void Qt_ColorPicker::insertColor(const QColor& color, const QString& text, int index) {
    entries_.insert(index >= 0 && index < entries_.size() ? index : entries_.size(), {color, text});
    // This first colour is taken without colorChanged, and not at all if setCurrentColor has been
    // called before.
    if (!std::exchange(hasCurrent_, true)) current_ = color;
    showCurrentColor();
}

void Qt_ColorPicker::getCustomColors(std::vector<QColor>& colors) { colors = customColors(); }

void Qt_ColorPicker::setCustomColors(const std::vector<QColor>& colors) { customColors() = colors; }

void Qt_ColorPicker::setCurrentColor(const QColor& color) {
    // Set even if the colour is the same, so that choosing no colour also holds against a later
    // insertColor.
    hasCurrent_ = true;
    if (std::exchange(current_, color) == color) return;
    showCurrentColor();
    // A copy, since a slot may set another colour while the remaining slots still hold the
    // reference.
    emit colorChanged(QColor(current_));
}

void Qt_ColorPicker::showCurrentColor() {
    const auto entry = std::ranges::find(entries_, current_, &Entry::color);
    const QString text = entry == entries_.end() ? QString() : entry->text;
    button_->setIcon(swatchOf(current_));
    button_->setText(text.isEmpty() && current_.isValid() ? current_.name() : text);
}

void Qt_ColorPicker::openGrid() {
    // Entries and custom colours start on rows of their own, so the larger group decides: 17
    // entries and 3 custom colours give 5 columns, the root of 17 being about 4.1. ColorGrid
    // divides by the number, which therefore must be at least one.
    const auto count = static_cast<double>(std::max<std::size_t>(entries_.size(), customColors().size()));
    auto* const grid = new ColorGrid(this, columns_ > 0 ? columns_ : std::max(1, qCeil(std::sqrt(count))));
    const auto add = [&](const QColor& color, const QString& text) {
        QToolButton* const button = grid->addButton(text);
        button->setIcon(swatchOf(color));
        button->setIconSize(kSwatchSize);
        button->setToolTip(color.isValid() ? color.name() : text);
        button->setCheckable(true);
        button->setChecked(color == current_);
        // The first button has the focus until the current colour turns up, so the arrow keys have
        // a place to start from.
        if (button->isChecked() || !grid->focusWidget()) button->setFocus();
        connect(button, &QToolButton::clicked, this, [this, color] { setCurrentColor(color); });
    };
    for (const Entry& entry : std::as_const(entries_)) add(entry.color, entry.text);
    grid->beginRow();
    for (const QColor& color : customColors()) add(color, {});
    if (offersColorDialog_) {
        // Queued, as the grid is deleted while the dialog runs.
        connect(grid->addButton(tr("More Colors...")), &QToolButton::clicked, this, &Qt_ColorPicker::mixColor,
                Qt::QueuedConnection);
    }
    grid->popUpAt(*this);
}

void Qt_ColorPicker::mixColor() {
    const gui::DialogHolder dialog(new QColorDialog(current_.isValid() ? current_ : QColor(Qt::white), this));
    // The dialog is a child of the picker and may be destroyed with it while exec runs, so the
    // holder is tested before anything else is touched.
    if (dialog->exec() != QDialog::Accepted || !dialog) return;
    const QColor color = dialog->selectedColor();
    // Added before setCurrentColor, so slots of colorChanged already find it in the list.
    if (std::ranges::find(customColors(), color) == customColors().end()) customColors().push_back(color);
    setCurrentColor(color);
}

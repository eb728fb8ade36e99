#include "gui/table/Gq_BigTableColumnItem.h"

#include <QAbstractScrollArea>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPainter>
#include <QStyleOption>
#include <QTimer>

#include "gui/table/Gq_BigTable.h"

namespace {

constexpr int kTextMargin = 2;
constexpr int kGapAfterPixmap = 2;
constexpr int kGapAfterIndicator = 6;
constexpr int kWidthBesideText = 10;
// Styles brighten the face of a button, on which the selection's white text would then be lost.
constexpr int kButtonDarkening = 150;
// The press that opened the editor is over before the list takes the mouse.
constexpr std::chrono::milliseconds kPopupDelay(10);

QWidget* viewportOf(Gq_BigTable& table) { return table.getScrollView()->viewport(); }

void fillCell(QPainter& painter, const QRect& cell, bool selected, const QPalette& colors) {
    painter.fillRect(QRect(QPoint(), cell.size()), selected ? colors.highlight() : colors.base());
    painter.setPen(colors.color(selected ? QPalette::HighlightedText : QPalette::Text));
}

QRect textRect(const QRect& cell, int left) {
    return {left + kTextMargin, 0, cell.width() - left - 2 * kTextMargin, cell.height()};
}

QSize sizeOf(const QPixmap& pixmap) { return pixmap.deviceIndependentSize().toSize(); }

int widthTakenBy(const QPixmap& pixmap) {
    return pixmap.isNull() ? 0 : sizeOf(pixmap).width() + kGapAfterPixmap;
}

QSize textSizeHint(const Gq_BigTable& table, int row, int column, const QPixmap& pixmap) {
    const QString text = table.getText(row, column);
    const QFontMetrics metrics = table.fontMetrics();
    const int left = widthTakenBy(pixmap), pixmapHeight = sizeOf(pixmap).height();
    if (!text.contains('\n'))
        return {left + metrics.horizontalAdvance(text) + kWidthBesideText,
                std::max(pixmapHeight, metrics.height())};

    const int width = table.getColumnWidth(column);
    const QRect lines = metrics.boundingRect(textRect(QRect(0, 0, width, 0), left), Qt::TextWordWrap, text);
    return {std::max(lines.width() + kWidthBesideText, width), std::max(pixmapHeight, lines.height())};
}

QRect indicatorRect(const QWidget& table, int rowHeight) {
    const int width = table.style()->pixelMetric(QStyle::PM_IndicatorWidth, nullptr, &table);
    const int height = table.style()->pixelMetric(QStyle::PM_IndicatorHeight, nullptr, &table);
    return {0, (rowHeight - height) / 2, width, height};
}

QStyleOptionComboBox comboOption(const QWidget& table, QSize size, bool editable) {
    QStyleOptionComboBox option;
    option.initFrom(&table);
    option.state &= QStyle::State_Enabled | QStyle::State_Active;
    option.rect = QRect(QPoint(), size);
    option.editable = editable;
    return option;
}

}  // namespace

QPalette Gq_BigTableColumnItem::colorsOfCell(int row, int col, const QPalette& cg) const {
    if (!readOnlyColor_.isValid()) return cg;
    QPalette colors = cg;
    if (table_->isColumnReadOnly(col) || table_->isRowReadOnly(row) || table_->isCellReadOnly(row, col))
        colors.setColor(QPalette::Base, readOnlyColor_);
    return colors;
}

std::optional<QPoint> Gq_BigTableColumnItem::takeActivationPoint(int row, int col) const {
    const QPoint point = std::exchange(activationPoint_, {-1, -1});
    if (point.x() < 0 || point.y() < 0) return std::nullopt;
    return point - table_->getCellGeometry(row, col).topLeft();
}

QString Gq_BigTableTextPixmapColumnItem::getPixmapAuxName() { return QStringLiteral("pixmap"); }

QString Gq_BigTableTextPixmapColumnItem::getPixmapBackgroundColorAuxName() {
    return QStringLiteral("pixmapBackgroundColor");
}

void Gq_BigTableTextPixmapColumnItem::paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                                                const QPalette& cg) {
    if (!p) return;
    const Gq_BigTable& table = *getTable();
    fillCell(*p, cr, selected, colorsOfCell(row, col, cg));
    const auto pixmap = table.getAuxiliaryData(row, col, getPixmapAuxName()).value<QPixmap>();
    if (!pixmap.isNull()) {
        const auto ground =
            table.getAuxiliaryData(row, col, getPixmapBackgroundColorAuxName()).value<QColor>();
        const QRect place(QPoint(0, (cr.height() - sizeOf(pixmap).height()) / 2), sizeOf(pixmap));
        if (ground.isValid()) p->fillRect(place, ground);
        p->drawPixmap(place.topLeft(), pixmap);
    }
    p->drawText(textRect(cr, widthTakenBy(pixmap)), getDrawTextFlagsForRow(row), table.getText(row, col));
}

QWidget* Gq_BigTableTextPixmapColumnItem::createEditor(int row, int col, bool initFromCell) const {
    auto* const editor = new QLineEdit(viewportOf(*getTable()));
    editor->setObjectName("qt_tableeditor");
    editor->setFrame(false);
    editor->setMaxLength(INT_MAX);  // or a long text would come back cut
    if (initFromCell) editor->setText(getTable()->getText(row, col));
    return editor;
}

void Gq_BigTableTextPixmapColumnItem::setContentFromWidget(int row, int col, QWidget* editor) {
    if (const auto* lineEdit = qobject_cast<QLineEdit*>(editor))
        getTable()->setText(row, col, lineEdit->text());
}

QSize Gq_BigTableTextPixmapColumnItem::sizeHint(int row, int col) const {
    const Gq_BigTable& table = *getTable();
    return textSizeHint(table, row, col,
                        table.getAuxiliaryData(row, col, getPixmapAuxName()).value<QPixmap>());
}

QString Gq_BigTableCheckColumnItem::getCheckValueAuxName() { return QStringLiteral("checkValue"); }

void Gq_BigTableCheckColumnItem::paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                                           const QPalette& cg) {
    if (!p) return;
    const Gq_BigTable& table = *getTable();
    QStyleOptionButton box;
    box.palette = colorsOfCell(row, col, cg);
    box.rect = indicatorRect(table, cr.height());
    box.state = table.getAuxiliaryData(row, col, getCheckValueAuxName()).toBool() ? QStyle::State_On
                                                                                  : QStyle::State_Off;
    box.state.setFlag(QStyle::State_Enabled, table.isEnabled());

    fillCell(*p, cr, selected, box.palette);
    const int left = box.rect.width() + kGapAfterIndicator;
    p->drawText(QRect(left, 0, cr.width() - left, cr.height()), getDrawTextFlagsForRow(row),
                table.getText(row, col));
    table.style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &box, p, &table);
}

QWidget* Gq_BigTableCheckColumnItem::createEditor(int row, int col, bool) const {
    Gq_BigTable* const table = getTable();
    const std::optional<QPoint> click = takeActivationPoint(row, col);
    const bool toggles =
        click && indicatorRect(*table, table->getRowHeight(row)).adjusted(0, 0, 1, 1).contains(*click);

    auto* const editor = new QCheckBox(table->getText(row, col).replace('&', "&&"), viewportOf(*table));
    editor->setObjectName("qt_editor_checkbox");
    editor->setBackgroundRole(QPalette::Base);
    editor->setAutoFillBackground(true);
    editor->setChecked(table->getAuxiliaryData(row, col, getCheckValueAuxName()).toBool() != toggles);
    QObject::connect(editor, &QCheckBox::toggled, table, [=] { emit table->valueChanged(row, col); });
    return editor;
}

void Gq_BigTableCheckColumnItem::setContentFromWidget(int row, int col, QWidget* editor) {
    if (const auto* box = qobject_cast<QCheckBox*>(editor))
        getTable()->setAuxiliaryData(row, col, getCheckValueAuxName(), box->isChecked());
}

QSize Gq_BigTableCheckColumnItem::sizeHint(int row, int col) const {
    const QSize text = textSizeHint(*getTable(), row, col, {});
    const QSize box = indicatorRect(*getTable(), 0).size();
    return {text.width() + box.width() + kGapAfterIndicator, std::max(text.height(), box.height())};
}

Gq_BigTableComboColumnItem::Gq_BigTableComboColumnItem(Gq_BigTable* table, const QStringList& values,
                                                       bool isEditable, bool isNonCurrentComboBoxDisplay)
    : Gq_BigTableColumnItem(table),
      values_(values),
      editable_(isEditable),
      looksLikeComboBox_(isNonCurrentComboBoxDisplay) {}

QString Gq_BigTableComboColumnItem::getComboBoxValuesAuxName() { return QStringLiteral("comboBoxValues"); }

void Gq_BigTableComboColumnItem::paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                                           const QPalette& cg) {
    if (!p) return;
    const Gq_BigTable& table = *getTable();
    fillCell(*p, cr, selected, colorsOfCell(row, col, cg));
    QRect field = textRect(cr, 0);
    if (looksLikeComboBox_) {
        QStyleOptionComboBox combo = comboOption(table, cr.size(), false);
        combo.palette = cg;
        if (selected) {
            // Styles take the one or the other for the ground of the text.
            combo.palette.setBrush(QPalette::Base, cg.highlight());
            combo.palette.setColor(QPalette::Button, cg.highlight().color().darker(kButtonDarkening));
            combo.palette.setBrush(QPalette::Text, cg.highlightedText());
        }
        const QPen textPen = p->pen();
        table.style()->drawComplexControl(QStyle::CC_ComboBox, &combo, p, &table);
        p->setPen(textPen);
        field =
            table.style()->subControlRect(QStyle::CC_ComboBox, &combo, QStyle::SC_ComboBoxEditField, &table);
    }
    p->drawText(field, getDrawTextFlagsForRow(row), table.getText(row, col));
}

QWidget* Gq_BigTableComboColumnItem::createEditor(int row, int col, bool) const {
    Gq_BigTable* const table = getTable();
    const QVariant ownValues = table->getAuxiliaryData(row, col, getComboBoxValuesAuxName());
    const QStringList values =
        ownValues.typeId() == QMetaType::QStringList ? ownValues.toStringList() : values_;
    const QString text = table->getText(row, col);

    auto* const editor = new QComboBox(viewportOf(*table));
    editor->setObjectName("qt_editor_cb");
    editor->setEditable(editable_);
    if (editable_) {
        editor->setCompleter(nullptr);  // which would turn "ABC" into a listed "abc"
        editor->lineEdit()->setMaxLength(INT_MAX);
    }
    editor->addItems(values);
    if (values.contains(text))
        editor->setCurrentIndex(values.indexOf(text));
    else if (editable_)
        editor->setEditText(text);
    QObject::connect(editor, &QComboBox::activated, table, [=] { emit table->valueChanged(row, col); });
    prepareComboBox(row, col, editor);
    return editor;
}

void Gq_BigTableComboColumnItem::prepareComboBox(int row, int col, QComboBox*) const {
    const std::optional<QPoint> click = takeActivationPoint(row, col);
    if (!click || !looksLikeComboBox_) return;
    Gq_BigTable* const table = getTable();
    const QStyleOptionComboBox combo =
        comboOption(*table, table->getCellGeometry(row, col).size(), editable_);
    const int arrowWidth =
        table->style()->subControlRect(QStyle::CC_ComboBox, &combo, QStyle::SC_ComboBoxArrow, table).width();
    if (!editable_ || click->x() >= combo.rect.width() - arrowWidth)
        QTimer::singleShot(kPopupDelay, table, &Gq_BigTable::showEditCellComboBoxListBox);
}

void Gq_BigTableComboColumnItem::setContentFromWidget(int row, int col, QWidget* editor) {
    if (const auto* combo = qobject_cast<QComboBox*>(editor))
        getTable()->setText(row, col, combo->currentText());
}

QSize Gq_BigTableComboColumnItem::sizeHint(int, int) const {
    const Gq_BigTable& table = *getTable();
    const QFontMetrics metrics = table.fontMetrics();
    QSize text(0, metrics.height());
    for (const QString& value : values_)
        text.setWidth(std::max(text.width(), metrics.horizontalAdvance(value)));
    const QStyleOptionComboBox combo = comboOption(table, text, false);
    return table.style()->sizeFromContents(QStyle::CT_ComboBox, &combo, text, &table);
}

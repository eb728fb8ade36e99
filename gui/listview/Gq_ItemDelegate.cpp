#include "gui/listview/Gq_ItemDelegate.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <algorithm>
#include <climits>
#include <span>

namespace {

constexpr int kSwatchSize = 20;
constexpr int kCheckBoxSize = 16;
constexpr int kSmallIconSize = 16;
constexpr int kLargeIconSize = 24;
constexpr QSize kTextPadding(2, 2);

QPixmap swatch(const QColor& color) {
    QPixmap pixmap(kSwatchSize, kSwatchSize);
    pixmap.fill(color);
    return pixmap;
}

QPixmap checkBox(bool ticked, const QColor& ink) {
    constexpr QRect kOutline(2, 2, 10, 10);
    constexpr QPoint kTick[] = {{10, 4}, {9, 5}, {10, 5}, {4, 6}, {8, 6}, {9, 6}, {4, 7},
                                {5, 7},  {7, 7}, {8, 7},  {5, 8}, {6, 8}, {7, 8}, {6, 9}};
    QPixmap pixmap(kCheckBoxSize, kCheckBoxSize);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setPen(ink);
    painter.drawRect(kOutline);
    if (ticked) painter.drawPoints(kTick, std::size(kTick));
    return pixmap;
}

QPixmap iconPixmap(const QIcon& icon, const QStyleOptionViewItem& option) {
    return icon.pixmap(option.decorationSize.isEmpty() ? kSmallIconSize : kLargeIconSize,
                       option.state & QStyle::State_Enabled ? QIcon::Normal : QIcon::Disabled,
                       option.state & QStyle::State_Active ? QIcon::On : QIcon::Off);
}

QRect rectOf(const QPixmap& pixmap) { return {QPoint(), pixmap.deviceIndependentSize().toSize()}; }

QRect paddedRectOf(const QString& text, const QFontMetrics& metrics) {
    return {QPoint(), metrics.size(0, text) + kTextPadding};
}

QColor activeColor(const QStyleOptionViewItem& option, QPalette::ColorRole role) {
    return option.palette.color(QPalette::Active, role);
}

bool isSelected(const QStyleOptionViewItem& option) { return option.state & QStyle::State_Selected; }

QStyleOptionViewItem styled(QStyleOptionViewItem option, const QMap<int, QVariant>& roles) {
    if (const QVariant font = roles.value(Qt::FontRole); !font.isNull()) option.font = font.value<QFont>();
    if (const auto ground = roles.value(Qt::BackgroundRole).value<QColor>(); ground.isValid()) {
        option.palette.setColor(QPalette::Active, QPalette::Window, ground);
        option.palette.setColor(QPalette::Active, QPalette::Base, ground);
    }
    if (const auto ink = roles.value(Qt::ForegroundRole).value<QColor>(); ink.isValid())
        option.palette.setColor(QPalette::Active, QPalette::Text, ink);
    return option;
}

QRgb backgroundOf(const QImage& image) {
    const int right = image.width() - 1, bottom = image.height() - 1;
    const QRgb topLeft = image.pixel(0, 0), topRight = image.pixel(right, 0);
    const QRgb bottomLeft = image.pixel(0, bottom), bottomRight = image.pixel(right, bottom);
    if (topLeft == topRight || topLeft == bottomRight || topLeft == bottomLeft) return topLeft;
    if (topRight == bottomRight || topRight == bottomLeft) return topRight;
    return bottomRight == bottomLeft ? bottomRight : topRight;
}

int halfway(int old, int tint) { return (old * 128 + tint * 127) / 255; }

// The length of a part from the text's start or end, one more where it would end within a character.
qsizetype withWholeCharacter(const QString& text, qsizetype length, bool fromEnd) {
    const qsizetype cut = fromEnd ? text.size() - length : length;
    const bool isWithin =
        cut > 0 && cut < text.size() && text[cut - 1].isHighSurrogate() && text[cut].isLowSurrogate();
    return isWithin ? length + 1 : length;
}

}  // namespace

void Gq_ItemDelegate::paint(QPainter* painter, const QStyleOptionViewItem& viewOption,
                            const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) const {
    const QMap<int, QVariant> roles = model->itemData(index);
    const QStyleOptionViewItem option = styled(viewOption, roles);
    const QPixmap pixmap = decoration(option, roles.value(Qt::DecorationRole));
    const QString text = roles.value(Qt::DisplayRole).toString();

    QRect pixmapRect = rectOf(pixmap);
    QRect textRect = paddedRectOf(text, painter->fontMetrics());
    doLayout(option, &pixmapRect, &textRect, false);
    drawDecoration(painter, option, pixmapRect, pixmap);
    drawDisplay(painter, option, textRect, text);
    drawFocus(painter, option, textRect);
}

QSize Gq_ItemDelegate::sizeHint(const QFontMetrics& fontMetrics, const QStyleOptionViewItem& option,
                                const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) const {
    QRect pixmapRect = rectOf(decoration(option, model->data(index, Qt::DecorationRole)));
    QRect textRect = paddedRectOf(model->data(index, Qt::DisplayRole).toString(), fontMetrics);
    doLayout(option, &pixmapRect, &textRect, true);
    return pixmapRect.united(textRect).size();
}

QWidget* Gq_ItemDelegate::editor(QWidget* parent, const QStyleOptionViewItem& option,
                                 const Gq_IAbstractTreeModel*, const Gq::QModelIndex&) {
    if (!(option.state & QStyle::State_HasFocus)) return nullptr;
    auto* const lineEdit = new QLineEdit(parent);
    lineEdit->setFrame(false);
    lineEdit->setMaxLength(INT_MAX);
    return lineEdit;
}

void Gq_ItemDelegate::releaseEditor(QWidget* editor) { delete editor; }

void Gq_ItemDelegate::setEditorData(QWidget* editor, const Gq_IAbstractTreeModel* model,
                                    const Gq::QModelIndex& index) const {
    auto* const lineEdit = qobject_cast<QLineEdit*>(editor);
    if (!lineEdit) return;
    lineEdit->setText(model->data(index, Qt::EditRole).toString());
    lineEdit->selectAll();
}

void Gq_ItemDelegate::setModelData(QWidget* editor, Gq_IAbstractTreeModel* model,
                                   const Gq::QModelIndex& index) const {
    if (const auto* lineEdit = qobject_cast<QLineEdit*>(editor))
        model->setData(index, Qt::EditRole, lineEdit->text());
}

void Gq_ItemDelegate::updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                                           const Gq_IAbstractTreeModel* model,
                                           const Gq::QModelIndex& index) const {
    if (!editor) return;
    QRect pixmapRect = rectOf(decoration(option, model->data(index, Qt::DecorationRole)));
    QRect textRect(QPoint(), editor->fontMetrics().size(0, model->data(index, Qt::EditRole).toString()));
    doLayout(option, &pixmapRect, &textRect, false);
    editor->setGeometry(textRect);
}

bool Gq_ItemDelegate::editorEvent(QEvent*, Gq_IAbstractTreeModel*, const Gq::QModelIndex&) { return false; }

bool Gq_ItemDelegate::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const QPointer<QLineEdit> lineEdit = qobject_cast<QLineEdit*>(watched);
    const int key = static_cast<QKeyEvent*>(event)->key();
    const bool commits = key == Qt::Key_Return || key == Qt::Key_Enter;
    if (!lineEdit || !(commits || key == Qt::Key_Escape)) return false;
    if (commits) emit commitData(lineEdit);
    if (lineEdit) emit doneEditing(lineEdit);
    return true;
}

QString Gq_ItemDelegate::ellipsisText(const QFontMetrics& fontMetrics, int width, int align,
                                      const QString& org) const {
    const QString ellipsis = QStringLiteral("...");
    const int room = width - fontMetrics.horizontalAdvance(ellipsis);
    const bool fromEnd = align & Qt::AlignRight;
    const auto part = [&](qsizetype length) { return fromEnd ? org.right(length) : org.left(length); };

    qsizetype taken = withWholeCharacter(org, 1, fromEnd);
    // A longer part is never narrower. So the steps grow until one is too long, and then halve.
    bool grows = true;
    for (qsizetype step = 1; step > 0; step = grows ? step * 2 : step / 2) {
        const qsizetype longer = withWholeCharacter(org, std::min(taken + step, org.size()), fromEnd);
        if (longer > taken && fontMetrics.horizontalAdvance(part(longer)) < room)
            taken = longer;
        else
            grows = false;
    }
    return fromEnd ? ellipsis + part(taken) : part(taken) + ellipsis;
}

void Gq_ItemDelegate::drawDisplay(QPainter* painter, const QStyleOptionViewItem& option, const QRect& rect,
                                  const QString& text) const {
    painter->save();
    painter->fillRect(rect.adjusted(-1, -1, 1, 1),
                      activeColor(option, isSelected(option) ? QPalette::Highlight : QPalette::Base));
    painter->setPen(activeColor(option, isSelected(option) ? QPalette::HighlightedText : QPalette::Text));
    painter->setFont(option.font);

    const QFontMetrics metrics = painter->fontMetrics();
    const int align = option.displayAlignment.toInt();
    const bool fits = text.isEmpty() || metrics.size(0, text).width() <= rect.width();
    painter->drawText(rect, align, fits ? text : ellipsisText(metrics, rect.width(), align, text));
    painter->restore();
}

void Gq_ItemDelegate::drawDecoration(QPainter* painter, const QStyleOptionViewItem& option, const QRect& rect,
                                     const QPixmap& pixmap) const {
    if (rect.isEmpty()) return;
    painter->fillRect(rect, activeColor(option, QPalette::Window));
    if (pixmap.isNull()) return;
    painter->drawPixmap(rect.topLeft(), pixmap);
    if (!isSelected(option)) return;
    QImage image = pixmap.toImage();
    QColor highlight = activeColor(option, QPalette::Highlight);
    alphaBlend(image, highlight);
    painter->drawImage(rect, image);
}

void Gq_ItemDelegate::drawFocus(QPainter* painter, const QStyleOptionViewItem& option,
                                const QRect& rect) const {
    if (!(option.state & QStyle::State_HasFocus)) return;
    QStyleOptionFocusRect frame;
    frame.rect = rect.adjusted(-1, -1, 1, 1);
    // Some styles draw the frame only for a focus that came by keyboard.
    frame.state = QStyle::State_KeyboardFocusChange;
    frame.palette = option.palette;
    frame.palette.setCurrentColorGroup(QPalette::Active);
    frame.backgroundColor = activeColor(option, isSelected(option) ? QPalette::Highlight : QPalette::Window);
    QApplication::style()->drawPrimitive(QStyle::PE_FrameFocusRect, &frame, painter);
}

void Gq_ItemDelegate::alphaBlend(QImage& image, QColor& color) const {
    if (image.isNull()) return;
    image.convertTo(QImage::Format_ARGB32);
    const QRgb background = backgroundOf(image);
    for (int y = 0; y < image.height(); ++y) {
        for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(image.scanLine(y)), image.width())) {
            if (pixel == background) continue;
            pixel = qRgb(halfway(qRed(pixel), color.red()), halfway(qGreen(pixel), color.green()),
                         halfway(qBlue(pixel), color.blue()));
        }
    }
}

QPixmap Gq_ItemDelegate::decoration(const QStyleOptionViewItem& option, const QVariant& value) const {
    switch (value.typeId()) {
        case QMetaType::QColor:
            return swatch(value.value<QColor>());
        case QMetaType::QIcon:
            return iconPixmap(value.value<QIcon>(), option);
        case QMetaType::Bool:
            return checkBox(value.toBool(), activeColor(option, QPalette::Text));
        default:
            return value.value<QPixmap>();
    }
}

void Gq_ItemDelegate::doLayout(const QStyleOptionViewItem& option, QRect* pixmapRect, QRect* textRect,
                               bool hint) const {
    if (!pixmapRect || !textRect) return;
    const QSize pixmap = pixmapRect->size(), text = textRect->size();
    const QRect room = hint ? QRect(option.rect.topLeft(), pixmap.expandedTo(text) + kTextPadding)
                            : option.rect.adjusted(1, 1, -1, -1);
    // What stands second gets its own size in a hint, and otherwise all that the first leaves.
    const auto beside = [&](int first, int second) {
        return QRect(room.x() + first + 1, room.y(), hint ? second : room.width() - first - 1, room.height());
    };
    const auto below = [&](int first, int second) {
        return QRect(room.x(), room.y() + first + 1, room.width(), hint ? second : room.height() - first - 1);
    };

    QRect area = *pixmapRect;
    switch (option.decorationPosition) {
        case QStyleOptionViewItem::Left:
            area = QRect(room.topLeft(), QSize(pixmap.width(), room.height()));
            *textRect = beside(pixmap.width(), text.width());
            break;
        case QStyleOptionViewItem::Right:
            *textRect = QRect(room.topLeft(), QSize(text.width(), room.height()));
            area = beside(text.width(), pixmap.width());
            break;
        case QStyleOptionViewItem::Top:
            area = QRect(room.topLeft(), QSize(room.width(), pixmap.height()));
            *textRect = below(pixmap.height(), text.height());
            break;
        case QStyleOptionViewItem::Bottom:
            *textRect = QRect(room.topLeft(), QSize(room.width(), text.height()));
            area = below(text.height(), pixmap.height());
            break;
        default:
            qWarning("doLayout: decoration positon is invalid");
    }
    if (hint)
        *pixmapRect = area;
    else
        doAlignment(area, option.decorationAlignment.toInt(), pixmapRect);
}

void Gq_ItemDelegate::doAlignment(const QRect& boundary, int alignment, QRect* rect) const {
    if (!rect) return;
    int horizontal = alignment & (Qt::AlignLeft | Qt::AlignRight | Qt::AlignHCenter | Qt::AlignJustify);
    if (horizontal == 0) horizontal = QApplication::isRightToLeft() ? Qt::AlignRight : Qt::AlignLeft;
    if (horizontal == Qt::AlignLeft)
        rect->moveLeft(boundary.left());
    else if (horizontal == Qt::AlignRight)
        rect->moveRight(boundary.right());
    else if (horizontal == Qt::AlignHCenter || horizontal == Qt::AlignJustify)
        rect->moveLeft(boundary.left() + (boundary.width() - rect->width()) / 2);

    const int vertical = alignment & Qt::AlignVertical_Mask;
    if (vertical == Qt::AlignTop)
        rect->moveTop(boundary.top());
    else if (vertical == Qt::AlignBottom)
        rect->moveBottom(boundary.bottom());
    else
        rect->moveTop(boundary.top() + (boundary.height() - rect->height()) / 2);
}

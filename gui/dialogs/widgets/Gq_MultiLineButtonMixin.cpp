/*
 * Keeps the whole text of a button apart from the broken one that it shows, and breaks it afresh
 * for each width. initMultiLineTextData measures the text and its words once; linesFor then works
 * from these numbers alone, and both the shown text and the line count come from it. The indicator
 * moves through a style that adopt makes for one button, so alignIndicator does nothing before
 * that.
 */
#include "gui/dialogs/widgets/Gq_MultiLineButtonMixin.h"

#include <QAbstractButton>
#include <QProxyStyle>
#include <QStyleOptionButton>

// The button's style with the indicator moved. It is made from the style's name: given the application's own
// style object, QProxyStyle would delete that.
class Gq_MultiLineButtonStyle : public QProxyStyle {
public:
    explicit Gq_MultiLineButtonStyle(QWidget& button) : QProxyStyle(button.style()->name()) {
        // QWidget::setStyle doesn't take ownership, so the button is made the parent and deletes
        // the style with itself.
        setParent(&button);
    }

    QRect subElementRect(SubElement element, const QStyleOption* option,
                         const QWidget* widget) const override {
        QRect rect = QProxyStyle::subElementRect(element, option, widget);
        const bool isIndicator = element == SE_CheckBoxIndicator || element == SE_RadioButtonIndicator;
        if (isIndicator && alignment == Gq_MultiLineButtonMixin::IndicatorAlignTop) rect.moveTop(0);
        const bool isClicked = element == SE_CheckBoxClickRect || element == SE_RadioButtonClickRect;
        // Setting the top keeps the bottom, so the clickable area grows upwards to take in the
        // moved indicator; moveTop would shift all of it.
        if (isClicked && alignment == Gq_MultiLineButtonMixin::IndicatorAlignTop) rect.setTop(0);
        return rect;
    }

    // The wrapped style places the indicator that it draws without asking this one.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
        const bool isIndicator = element == PE_IndicatorCheckBox || element == PE_IndicatorRadioButton;
        if (!button || !isIndicator || alignment != Gq_MultiLineButtonMixin::IndicatorAlignTop)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        QStyleOptionButton moved = *button;
        moved.rect.moveTop(0);
        QProxyStyle::drawPrimitive(element, &moved, painter, widget);
    }

    Gq_MultiLineButtonMixin::IndicatorAlignment alignment = Gq_MultiLineButtonMixin::IndicatorAlignTop;
};

Gq_MultiLineButtonMixin::IndicatorAlignment Gq_MultiLineButtonMixin::getIndicatorAlignment() const {
    return style_ ? style_->alignment : IndicatorAlignTop;
}

void Gq_MultiLineButtonMixin::adopt(QAbstractButton& button) {
    setMultiLineButtonStyle(new Gq_MultiLineButtonStyle(button));
    button.setStyle(style_);
    // A layout asks for heightForWidth only if the policy says so.
    QSizePolicy policy(QSizePolicy::Expanding, QSizePolicy::Fixed, button.sizePolicy().controlType());
    policy.setHeightForWidth(true);
    button.setSizePolicy(policy);
}

void Gq_MultiLineButtonMixin::alignIndicator(QAbstractButton& button, IndicatorAlignment alignment) {
    if (!style_) return;
    style_->alignment = alignment;
    button.update();
}

void Gq_MultiLineButtonMixin::initMultiLineTextData(const QFontMetrics& metrics, int offset,
                                                    const QString& text) {
    // The "&" before a mnemonic isn't shown, so it must not count in the width.
    const auto widthOf = [&](const QString& piece) {
        return metrics.size(Qt::TextShowMnemonic, piece).width();
    };
    text_ = text;
    offset_ = offset;
    lineSpacing_ = metrics.lineSpacing();
    spaceWidth_ = metrics.horizontalAdvance(' ');
    textWidth_ = widthOf(text_);
    words_.clear();
    for (const QString& word : text_.simplified().split(' ', Qt::SkipEmptyParts))
        words_.append({word, widthOf(word)});
}

// Fills each line with as many words as fit. With 100 pixels available, a blank of 5 and words of
// 40, 50 and 30, the first two take 95 and the third gets a new line. A word wider than the room
// stands alone and sticks out.
QStringList Gq_MultiLineButtonMixin::linesFor(int width) const {
    const int available = width - offset_;
    if (available >= textWidth_) return {text_};

    QStringList lines;
    int used = 0;
    for (const Word& word : words_) {
        if (lines.isEmpty() || used + spaceWidth_ + word.width > available) {
            lines << word.text;
            used = word.width;
        } else {
            lines.last() += ' ' + word.text;
            used += spaceWidth_ + word.width;
        }
    }
    return lines;
}

QString Gq_MultiLineButtonMixin::getMultiLineText(int width) const { return linesFor(width).join('\n'); }

int Gq_MultiLineButtonMixin::getMultiLineTextLineCount(int width) const {
    // An empty text gives no lines when the width is less than the offset; counting one keeps the
    // height from becoming 0.
    return std::max(1, static_cast<int>(linesFor(width).size()));
}

// Broken to Qt's first width of 100 pixels, a text would make its window needlessly tall.
QString Gq_MultiLineButtonMixin::textFor(const QAbstractButton& button) const {
    return button.testAttribute(Qt::WA_Resized) ? getMultiLineText(button.width()) : text_;
}

void Gq_MultiLineButtonMixin::rewrap(QAbstractButton& button) const {
    if (text_.isNull()) return;  // whatever the button shows was set behind the mixin's back
    // Qt's setText replaces the shortcut by the mnemonic of the text, so one set by hand would be
    // lost at a resize.
    const QKeySequence shortcut = button.shortcut();
    // Through this base type Qt's own setText is called, not the one that measures, so text_ stays
    // the unbroken text.
    button.setText(textFor(button));
    if (button.shortcut() != shortcut) button.setShortcut(shortcut);
}

int Gq_MultiLineButtonMixin::narrowestWidth() const {
    return offset_ + (words_.isEmpty() ? 0 : std::ranges::max(words_, {}, &Word::width).width);
}

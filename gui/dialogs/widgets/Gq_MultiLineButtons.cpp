/*
 * Joins three kinds of Qt button to the line breaking of the mixin. Construction adopts the button
 * before any text is set, so that setText measures the room beside the text with the style that
 * the button keeps. After that a resize only breaks the stored text again, while heightForWidth
 * tells a layout how high the lines for some width would be.
 */
#include "gui/dialogs/widgets/Gq_MultiLineButtons.h"

#include <QStyleOptionButton>

namespace {

constexpr int kPushButtonPadding = 4;

QRect contentsOf(const QAbstractButton& button, QStyle::SubElement contents) {
    QStyleOptionButton option;
    option.initFrom(&button);
    option.direction = Qt::LeftToRight;  // the same room is taken in both directions
    return button.style()->subElementRect(contents, &option, &button);
}

}  // namespace

Gq_MultiLinePushButton::Gq_MultiLinePushButton(QWidget* parent, const char* name) : QPushButton(parent) {
    setObjectName(name);
    adopt(*this);
}

Gq_MultiLinePushButton::Gq_MultiLinePushButton(const QString& text, QWidget* parent, const char* name)
    : Gq_MultiLinePushButton(parent, name) {
    // The class is named because setText is virtual: an override in a derived class isn't reached
    // during construction.
    Gq_MultiLinePushButton::setText(text);
}

void Gq_MultiLinePushButton::setText(const QString& text) {
    // The frame is what the style takes from the present width: of 100 pixels with contents of 90
    // it is 10, which makes an offset of 14 with the padding.
    const int frame = width() - contentsOf(*this, QStyle::SE_PushButtonContents).width();
    initMultiLineTextData(fontMetrics(), frame + kPushButtonPadding, text);
    QPushButton::setText(textFor(*this));
}

QSize Gq_MultiLinePushButton::sizeHint() const {
    return QPushButton::sizeHint() + QSize(0, getMultiLineTextLineSpacing());
}

QSize Gq_MultiLinePushButton::minimumSizeHint() const { return {narrowestWidth(), sizeHint().height()}; }

int Gq_MultiLinePushButton::heightForWidth(int width) const {
    // One line more than the text has leaves room above and below: three lines with a spacing of
    // 15 ask for 60. The hint is the lower limit.
    return std::max((getMultiLineTextLineCount(width) + 1) * getMultiLineTextLineSpacing(),
                    sizeHint().height());
}

void Gq_MultiLinePushButton::resizeEvent(QResizeEvent* event) {
    QPushButton::resizeEvent(event);
    rewrap(*this);
}

Gq_MultiLineCheckBox::Gq_MultiLineCheckBox(QWidget* parent, const char* name) : QCheckBox(parent) {
    setObjectName(name);
    adopt(*this);
}

Gq_MultiLineCheckBox::Gq_MultiLineCheckBox(const QString& text, QWidget* parent, const char* name)
    : Gq_MultiLineCheckBox(parent, name) {
    Gq_MultiLineCheckBox::setText(text);
}

void Gq_MultiLineCheckBox::setText(const QString& text) {
    // The distance from the left edge to the contents is the room for the indicator, since
    // contentsOf asks for a left-to-right layout.
    initMultiLineTextData(fontMetrics(), contentsOf(*this, QStyle::SE_CheckBoxContents).left(), text);
    QCheckBox::setText(textFor(*this));
}

QSize Gq_MultiLineCheckBox::minimumSizeHint() const { return {narrowestWidth(), sizeHint().height()}; }

int Gq_MultiLineCheckBox::heightForWidth(int width) const {
    return std::max(getMultiLineTextLineCount(width) * getMultiLineTextLineSpacing(), sizeHint().height());
}

void Gq_MultiLineCheckBox::resizeEvent(QResizeEvent* event) {
    QCheckBox::resizeEvent(event);
    rewrap(*this);
}

Gq_MultiLineRadioButton::Gq_MultiLineRadioButton(QWidget* parent, const char* name) : QRadioButton(parent) {
    setObjectName(name);
    adopt(*this);
}

Gq_MultiLineRadioButton::Gq_MultiLineRadioButton(const QString& text, QWidget* parent, const char* name)
    : Gq_MultiLineRadioButton(parent, name) {
    Gq_MultiLineRadioButton::setText(text);
}

void Gq_MultiLineRadioButton::setText(const QString& text) {
    initMultiLineTextData(fontMetrics(), contentsOf(*this, QStyle::SE_RadioButtonContents).left(), text);
    QRadioButton::setText(textFor(*this));
}

QSize Gq_MultiLineRadioButton::minimumSizeHint() const { return {narrowestWidth(), sizeHint().height()}; }

int Gq_MultiLineRadioButton::heightForWidth(int width) const {
    // Unlike the push button this adds no extra line: three lines with a spacing of 15 ask for 45,
    // unless the hint is higher.
    return std::max(getMultiLineTextLineCount(width) * getMultiLineTextLineSpacing(), sizeHint().height());
}

void Gq_MultiLineRadioButton::resizeEvent(QResizeEvent* event) {
    QRadioButton::resizeEvent(event);
    rewrap(*this);
}

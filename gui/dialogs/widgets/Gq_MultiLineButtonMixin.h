#pragma once

#include <QList>
#include <QString>

#include "platform/Export.h"

class Gq_MultiLineButtonStyle;
class QAbstractButton;
class QFontMetrics;

// What the buttons of Gq_MultiLineButtons.h share: their text, and its breaking at blanks to a width.
class DORVEL_API Gq_MultiLineButtonMixin {
public:
    // Where the mark of a check box or radio button stands: beside the first line, or where the style puts
    // it.
    enum IndicatorAlignment : int { IndicatorAlignTop, IndicatorAlignCenter };

    IndicatorAlignment getIndicatorAlignment() const;

protected:
    Gq_MultiLineButtonMixin() = default;
    virtual ~Gq_MultiLineButtonMixin() = default;

    // Measures the text. `offset` is the width that the button needs beside it.
    void initMultiLineTextData(const QFontMetrics& metrics, int offset, const QString& text);
    // The text with line breaks for a button of this width. A text that fits stays as it is. A word is never
    // split.
    QString getMultiLineText(int width) const;
    int getMultiLineTextLineCount(int width) const;
    int getMultiLineTextLineSpacing() const { return lineSpacing_; }
    // The style is a child of the button.
    void setMultiLineButtonStyle(Gq_MultiLineButtonStyle* style) { style_ = style; }
    Gq_MultiLineButtonStyle* getMultiLineButtonStyle() const { return style_; }

    // Gives the button its style and its size policy.
    void adopt(QAbstractButton& button);
    void alignIndicator(QAbstractButton& button, IndicatorAlignment alignment);
    // The text broken to the button's width; whole while the button has yet to be given one.
    QString textFor(const QAbstractButton& button) const;
    // Shows that text, and keeps the button's shortcut.
    void rewrap(QAbstractButton& button) const;
    // The width that the button needs when each word has its own line.
    int narrowestWidth() const;

private:
    struct Word {
        QString text;
        int width;
    };

    QStringList linesFor(int width) const;

    Gq_MultiLineButtonStyle* style_ = nullptr;
    QString text_;
    QList<Word> words_;
    int spaceWidth_ = 0;
    int textWidth_ = 0;
    int lineSpacing_ = 0;
    int offset_ = 0;
};

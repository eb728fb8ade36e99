#pragma once

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>

#include "gui/dialogs/widgets/Gq_MultiLineButtonMixin.h"

// Buttons that break their text at blanks to the width they are given, and ask for the height that it then
// needs. text() is the text as it is shown. Their setText hides Qt's, which isn't virtual; a new font counts
// from the next one.

class DORVEL_API Gq_MultiLinePushButton : public QPushButton, public Gq_MultiLineButtonMixin {
    Q_OBJECT

public:
    explicit Gq_MultiLinePushButton(QWidget* parent = nullptr, const char* name = nullptr);
    Gq_MultiLinePushButton(const QString& text, QWidget* parent, const char* name = nullptr);

    virtual void setText(const QString& text);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;
    QObject* qObject() { return this; }

protected:
    void resizeEvent(QResizeEvent* event) override;
};

class DORVEL_API Gq_MultiLineCheckBox : public QCheckBox, public Gq_MultiLineButtonMixin {
    Q_OBJECT

public:
    explicit Gq_MultiLineCheckBox(QWidget* parent = nullptr, const char* name = nullptr);
    Gq_MultiLineCheckBox(const QString& text, QWidget* parent, const char* name = nullptr);

    virtual void setText(const QString& text);
    void setIndicatorAlignment(IndicatorAlignment alignment) { alignIndicator(*this, alignment); }
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;
    QObject* qObject() { return this; }

protected:
    void resizeEvent(QResizeEvent* event) override;
};

class DORVEL_API Gq_MultiLineRadioButton : public QRadioButton, public Gq_MultiLineButtonMixin {
    Q_OBJECT

public:
    explicit Gq_MultiLineRadioButton(QWidget* parent = nullptr, const char* name = nullptr);
    Gq_MultiLineRadioButton(const QString& text, QWidget* parent, const char* name = nullptr);

    virtual void setText(const QString& text);
    void setIndicatorAlignment(IndicatorAlignment alignment) { alignIndicator(*this, alignment); }
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;
    QObject* qObject() { return this; }

protected:
    void resizeEvent(QResizeEvent* event) override;
};

#pragma once

#include <QMessageBox>

#include "platform/Export.h"

// A message box over the active window, with the application's name as its caption. The text may be rich
// text.
//
// Buttons given as numbers are values of QMessageBox::StandardButton, perhaps with QMessageBox::Default or
// Escape added, and 0 for none; the functions answer the value of the one that was pressed.
class DORVEL_API Gq_MessageBox : public QMessageBox {
public:
    Gq_MessageBox(const QString& caption, const QString& text, Icon icon, int button0 = Ok, int button1 = 0,
                  int button2 = 0, QWidget* parent = nullptr, const char* name = nullptr, bool modal = true,
                  Qt::WindowFlags flags = Qt::Dialog);
    Gq_MessageBox(const QString& text, Icon icon, int button0 = Ok, int button1 = 0, int button2 = 0,
                  QWidget* parent = nullptr, const char* name = nullptr, bool modal = true,
                  Qt::WindowFlags flags = Qt::Dialog);

    static int information(const QString& text, int button0 = Ok, int button1 = 0, int button2 = 0);
    static int question(const QString& text, int button0 = Ok, int button1 = 0, int button2 = 0);
    static int warning(const QString& text, int button0 = Ok, int button1 = 0, int button2 = 0);
    static int critical(const QString& text, int button0 = Ok, int button1 = 0, int button2 = 0);

    // Here the buttons are given by their texts; an empty text is no button, but the first is then "OK". The
    // answer is the number of the pressed button, 0 to 2, or `escapeButtonNumber` when the box ended without
    // a click.
    static int information(const QString& text, const QString& button0Text, const QString& button1Text = {},
                           const QString& button2Text = {}, int defaultButtonNumber = 0,
                           int escapeButtonNumber = -1);
    static int question(const QString& text, const QString& button0Text, const QString& button1Text = {},
                        const QString& button2Text = {}, int defaultButtonNumber = 0,
                        int escapeButtonNumber = -1);
    static int warning(const QString& text, const QString& button0Text, const QString& button1Text = {},
                       const QString& button2Text = {}, int defaultButtonNumber = 0,
                       int escapeButtonNumber = -1);
    static int critical(const QString& text, const QString& button0Text, const QString& button1Text = {},
                        const QString& button2Text = {}, int defaultButtonNumber = 0,
                        int escapeButtonNumber = -1);

    // Shows a message for developers, with the caption "DEBUG".
    static int debug(const QString& text);

private:
    static QString defaultCaption();
};

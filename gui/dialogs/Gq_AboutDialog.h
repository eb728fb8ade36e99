#pragma once

#include <QPixmap>

#include "gui/dialogs/Gq_Dialog.h"

class Gq_AboutDialogUi;
class QLabel;

// The about box: a picture beside a rich text, perhaps a second text below, and OK.
class DORVEL_API Gq_AboutDialog : public Gq_Dialog {
    Q_OBJECT

public:
    // The width and height in pixels to which the shown picture is limited.
    static constexpr int kPictureSide = 48;

    Gq_AboutDialog(const QString& caption, const QString& text, const QPixmap* pixmap = nullptr,
                   QWidget* parent = nullptr, Gq_Settings* settings = nullptr, const char* name = nullptr,
                   bool modal = true, Qt::WindowFlags flags = {});

    static QString buildCaption(const QString& appName);
    // Composes the rich text of an about box: the name as a heading with `showTitle`, and with `showVersions`
    // the versions of the release and of the application and the copyright.
    static QString buildText(const QString& appName, const QString& appVersion, bool showTitle = true,
                             bool showVersions = true, bool centerTitle = true, bool centerVersions = true);

    void setText(const QString& text);
    QString getText() const;
    // The second text, below the first. It is hidden unless `show` is true.
    void setExtendedText(const QString& text, bool show = true);
    QString getExtendedText() const;
    // Copies the picture; null is none.
    void setPixmap(const QPixmap* pixmap);
    const QPixmap* getPixmap() const { return &pixmap_; }

    QLabel* getPixmapLabel() const;
    QLabel* getTextLabel() const;
    QLabel* getExtendedTextLabel() const;
    // A button for the program to label, connect and show. It is hidden at first, as is the Help button.
    QPushButton* getMiddleButton() const;

private:
    Gq_AboutDialogUi* form_;
    QPixmap pixmap_;
};

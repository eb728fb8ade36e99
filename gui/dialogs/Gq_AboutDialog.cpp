/*
 * Builds an about box on top of Gq_Dialog. The constructor puts a form into the dialog's layout,
 * registers its OK and Help buttons with the base class, and fills in the texts and the picture
 * through the same setters that callers use later. The static builders only compose strings, so
 * their results can be passed to the constructor. The texts are held in the form's labels, and the
 * getters read them back from there.
 */
#include "gui/dialogs/Gq_AboutDialog.h"

#include "foundation/portability/files/Port_Env.h"
#include "gui/appfw/detail/ReleaseTexts.h"
#include "gui/dialogs/detail/Gq_AboutDialogUi.h"

Gq_AboutDialog::Gq_AboutDialog(const QString& caption, const QString& text, const QPixmap* pixmap,
                               QWidget* parent, Gq_Settings* settings, const char* name, bool modal,
                               Qt::WindowFlags flags)
    : Gq_Dialog(parent, settings, name ? name : "Gq_AboutDialog", modal, flags),
      form_(new Gq_AboutDialogUi(this)) {
    setSaveAndRestorePlacementFlag(false);
    createLayout()->addWidget(form_);
    setOkButton(form_->okButton);
    setHelpButton(form_->helpButton);
    form_->middleButton->hide();
    // It stays registered, so a program only has to show it; the event filter of Gq_Dialog then
    // lets it have F1.
    form_->helpButton->hide();
    setExtendedText({}, false);
    setText(text);
    setWindowTitle(caption);
    setPixmap(pixmap);
}

QString Gq_AboutDialog::buildCaption(const QString& appName) { return tr("About %1").arg(appName); }

QString Gq_AboutDialog::buildText(const QString& appName, const QString& appVersion, bool showTitle,
                                  bool showVersions, bool centerTitle, bool centerVersions) {
    const auto known = [](const QString& text) { return text.isEmpty() ? tr("UNKNOWN") : text; };
    const auto center = [](bool wanted) { return QString(wanted ? "<center>" : ""); };
    // The tag lets Qt recognize rich text even when the heading and the versions are both left
    // out.
    QString text = "<qt>";
    if (showTitle) text += "<h1>" + center(centerTitle) + known(appName) + "</h1>";
    if (showVersions) {
        text += center(centerVersions) + tr("Release Version") + ": " + known(gui::releaseVersion()) + " (" +
                Port_Env::GetPlatformPath() + ")<br>" + tr("Application Version") + ": " + known(appVersion) +
                "<br>" + gui::brokenBeforeRights(gui::copyrightNotice());
    }
    return text;
}

void Gq_AboutDialog::setText(const QString& text) { form_->textLabel->setText(text); }

QString Gq_AboutDialog::getText() const { return form_->textLabel->text(); }

void Gq_AboutDialog::setExtendedText(const QString& text, bool show) {
    form_->extendedTextLabel->setText(text);
    form_->extendedTextLabel->setVisible(show);
}

QString Gq_AboutDialog::getExtendedText() const { return form_->extendedTextLabel->text(); }

void Gq_AboutDialog::setPixmap(const QPixmap* pixmap) {
    pixmap_ = pixmap ? *pixmap : QPixmap();
    form_->pixmapLabel->setPixmap(pixmap_);
}

QLabel* Gq_AboutDialog::getPixmapLabel() const { return form_->pixmapLabel; }

QLabel* Gq_AboutDialog::getTextLabel() const { return form_->textLabel; }

QLabel* Gq_AboutDialog::getExtendedTextLabel() const { return form_->extendedTextLabel; }

QPushButton* Gq_AboutDialog::getMiddleButton() const { return form_->middleButton; }

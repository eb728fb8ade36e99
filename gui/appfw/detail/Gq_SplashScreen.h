#pragma once

#include <QSplashScreen>

#include "foundation/portability/text/Port_String.h"

// The picture that a program shows while it starts, with its name and versions. Deletes itself when closed.
class Gq_SplashScreen : public QSplashScreen {
    Q_OBJECT

public:
    Gq_SplashScreen();

    // An empty text stands for what the application and the installation say.
    void setTitle(const Port::StringBase<char>& title) { change(title_, title); }
    void setReleaseVersion(const Port::StringBase<char>& version) { change(releaseVersion_, version); }
    void setApplicationVersion(const Port::StringBase<char>& version) {
        change(applicationVersion_, version);
    }
    void setNotice(const Port::StringBase<char>& notice) { change(notice_, notice); }
    // A picture of the installation; without it the ground is plain.
    void setImageName(const QString& name);

    QString infoText() const;

protected:
    void drawContents(QPainter* painter) override;

private:
    void change(QString& field, const Port::StringBase<char>& text);
    static QPixmap loadPixmap(const QString& name);

    QString title_;
    QString releaseVersion_;
    QString applicationVersion_;
    QString notice_;
};

namespace gui {

// Shows a splash screen without handling any events, for which a program that is still starting isn't ready.
// On an X server it appears at once, elsewhere when the event loop runs.
void showWithoutEvents(QSplashScreen& splash);

}  // namespace gui

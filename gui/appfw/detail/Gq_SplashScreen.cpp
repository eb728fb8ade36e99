#include "gui/appfw/detail/Gq_SplashScreen.h"

#include <QPainter>
#include <QTextDocument>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/detail/ReleaseTexts.h"
#include "gui/appfw/detail/XDisplay.h"
#include "gui/appfw/detail/XWindow.h"
#include "gui/appfw/images/Gq_ImageManager.h"

namespace {

constexpr QSize kPlainSize(400, 250);
constexpr QRgb kPlainGround = 0xF4F6F9;
constexpr int kMargin = 5;
constexpr QPoint kHeadingCorner(25, 115);
constexpr QPoint kBodyCorner(10, 125);  // and the heading's height further down

QString firstOf(const QString& text, const QString& fallback) { return text.isEmpty() ? fallback : text; }

// Answers the text's height.
int drawRichText(QPainter& painter, const QPoint& corner, const QString& text, const QFont& font) {
    QTextDocument document;
    document.setDefaultFont(font);
    document.setDocumentMargin(0);
    document.setHtml(text);
    painter.translate(corner);
    document.drawContents(&painter);
    painter.translate(-corner);
    return qRound(document.size().height());
}

}  // namespace

Gq_SplashScreen::Gq_SplashScreen() {
    setAttribute(Qt::WA_DeleteOnClose);
    setImageName("gq-splash-screen");
}

void Gq_SplashScreen::change(QString& field, const Port::StringBase<char>& text) {
    field = Gq_String::convert(text);
    update();
}

void Gq_SplashScreen::setImageName(const QString& name) { setPixmap(loadPixmap(name)); }

QPixmap Gq_SplashScreen::loadPixmap(const QString& name) {
    const QImage image = Gq_ImageManager::loadDorvelImage(name);
    if (!image.isNull()) return QPixmap::fromImage(image);
    QPixmap plain(kPlainSize);
    plain.fill(kPlainGround);
    return plain;
}

QString Gq_SplashScreen::infoText() const {
    const Gq_Application* application = Gq_Application::getInstance();
    const QString unknown = QObject::tr("UNKNOWN");
    const QString release = firstOf(releaseVersion_, gui::releaseVersion());
    const QString version =
        firstOf(applicationVersion_, application ? application->getAppVersion() : QString());
    return "<p><big><font color=black>" + QObject::tr("Release Version: ") + firstOf(release, unknown) +
           "</font><br><nobr><font color=black>" + QObject::tr("Application Version: ") +
           firstOf(version, unknown) + "<br><nobr><font color=black>" +
           gui::brokenBeforeRights(firstOf(notice_, gui::copyrightNotice())) + "</font></nobr>";
}

void Gq_SplashScreen::drawContents(QPainter* painter) {
    const Gq_Application* application = Gq_Application::getInstance();
    const QString title = firstOf(title_, application ? application->getAppName() : QString());
    const int headingHeight = drawRichText(
        *painter, kHeadingCorner, "<h2><nobr><font color=black>" + title + "</font></nobr></h2>", font());
    painter->setClipRect(rect().adjusted(kMargin, kMargin, -kMargin, -kMargin));
    drawRichText(*painter, kBodyCorner + QPoint(0, headingHeight), infoText(), font());
}

void gui::showWithoutEvents(QSplashScreen& splash) {
    const WId window = splash.winId();
    if (_XDisplay* const display = x11::display()) {
        const QImage picture = splash.grab().toImage().convertToFormat(QImage::Format_ARGB32_Premultiplied);
        x11::setBackground(display, window, picture.constBits(), picture.width(), picture.height());
    }
    // Qt handles all events at the end of showing a widget of the type SplashScreen. The system has its
    // window already, and goes on treating that as a splash screen.
    const Qt::WindowFlags flags = splash.windowFlags();
    splash.overrideWindowFlags((flags & ~Qt::WindowType_Mask) | Qt::Window);
    splash.show();
    splash.overrideWindowFlags(flags);
}

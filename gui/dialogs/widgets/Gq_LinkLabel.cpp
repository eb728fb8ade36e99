/*
 * Follows whether the pointer is over the text of a label and makes a left release there a click.
 * Mouse moves and leaving both end in setOverLink, which keeps the state, cursor and tip in step
 * and emits the signals. The release handler relies on the state that was set last.
 */
#include "gui/dialogs/widgets/Gq_LinkLabel.h"

#include <QMouseEvent>

#include "gui/appfw/help/Gq_HelpManager.h"

Gq_LinkLabel::Gq_LinkLabel(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : Gq_LinkLabel(nullptr, QString(), parent, name, flags) {}

Gq_LinkLabel::Gq_LinkLabel(const QString& text, QWidget* parent, const char* name, Qt::WindowFlags flags)
    : Gq_LinkLabel(nullptr, text, parent, name, flags) {}

Gq_LinkLabel::Gq_LinkLabel(QWidget* buddy, const QString& text, QWidget* parent, const char* name,
                           Qt::WindowFlags flags)
    : QLabel(text, parent, flags) {
    setObjectName(name);
    setBuddy(buddy);
    setForegroundRole(QPalette::Link);
    QFont underlined = font();
    underlined.setUnderline(true);
    setFont(underlined);
    setMouseTracking(true);
}

void Gq_LinkLabel::setUrl(const QString& url) {
    url_ = url;
    // A unique connection keeps a second URL from opening two pages per click; launchUrl reads
    // url_ when it runs.
    connect(this, &Gq_LinkLabel::mouseClicked, this, &Gq_LinkLabel::launchUrl, Qt::UniqueConnection);
}

void Gq_LinkLabel::launchUrl() { Gq_HelpManager::getInstance()->runWebBrowser(url_.toUtf8()); }

void Gq_LinkLabel::setOverLink(bool over) {
    if (std::exchange(isOverLink_, over) == over) return;
    setCursor(over ? Qt::PointingHandCursor : Qt::ArrowCursor);
    QWidget::setToolTip(over ? toolTip_ : QString());
    if (over) {
        emit mouseOverLink();
    } else {
        emit mouseAwayFromLink();
    }
}

void Gq_LinkLabel::mouseMoveEvent(QMouseEvent* event) {
    QWidget::mouseMoveEvent(event);
    const int textWidth = fontMetrics().horizontalAdvance(text());
    const int x = event->position().toPoint().x();
    // With a width of 200 and a text of 50, a right-aligned text is hit from x = 151, any other up
    // to x = 50.
    setOverLink(alignment() & Qt::AlignRight ? x > width() - textWidth : x <= textWidth);
}

void Gq_LinkLabel::mouseReleaseEvent(QMouseEvent* event) {
    const bool isClick = isOverLink_ && event->button() == Qt::LeftButton;
    // A release that is no click goes on to the parent.
    event->setAccepted(isClick);
    if (isClick) emit mouseClicked();
}

void Gq_LinkLabel::leaveEvent(QEvent* event) {
    QWidget::leaveEvent(event);
    setOverLink(false);
}

#pragma once

#include <QLabel>

#include "platform/Export.h"

// A label that acts as a link: blue and underlined, and a click on its text opens its URL in a web browser.
// The text is taken to be at the left, unless it is aligned to the right.
class DORVEL_API Gq_LinkLabel : public QLabel {
    Q_OBJECT
    Q_PROPERTY(QString url READ url WRITE setUrl)
    Q_PROPERTY(QString toolTip READ toolTip WRITE setToolTip)

public:
    explicit Gq_LinkLabel(QWidget* parent = nullptr, const char* name = nullptr, Qt::WindowFlags flags = {});
    explicit Gq_LinkLabel(const QString& text, QWidget* parent = nullptr, const char* name = nullptr,
                          Qt::WindowFlags flags = {});
    Gq_LinkLabel(QWidget* buddy, const QString& text, QWidget* parent, const char* name = nullptr,
                 Qt::WindowFlags flags = {});

    // Until a URL is set, a click only emits mouseClicked().
    void setUrl(const QString& url);
    QString url() const { return url_; }
    // The tip is shown only over the text.
    void setToolTip(const QString& text) { toolTip_ = text; }
    QString toolTip() const { return toolTip_; }

    QObject* qObject() { return this; }

signals:
    void mouseOverLink();
    void mouseAwayFromLink();
    void mouseClicked();

protected:
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    void setOverLink(bool over);
    void launchUrl();

    QString url_;
    QString toolTip_;
    bool isOverLink_ = false;
};

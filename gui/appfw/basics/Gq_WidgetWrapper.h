#pragma once

#include <QObject>

#include "platform/Export.h"

class QWidget;

// Holds a widget and forgets it when it is destroyed. As its owner it deletes the widget when it lets go of
// it; with auto-delete it goes itself once the widget is gone.
class DORVEL_API Gq_WidgetWrapper : public QObject {
    Q_OBJECT

public:
    explicit Gq_WidgetWrapper(QWidget* widget = nullptr, bool widgetOwner = false, bool autoDelete = false,
                              QObject* parent = nullptr, const char* name = nullptr);
    ~Gq_WidgetWrapper() override;

    QWidget* getWidget() const { return widget_; }
    void setWidget(QWidget* widget);
    bool isWidgetOwner() const { return widgetOwner_; }
    void setWidgetOwnerFlag(bool owner) { widgetOwner_ = owner; }
    bool isAutoDelete() const { return autoDelete_; }
    void setAutoDeleteFlag(bool autoDelete) { autoDelete_ = autoDelete; }

    QObject* qObject() { return this; }

signals:
    // Emitted when somebody else has destroyed the widget, not when the wrapper deletes it.
    void widgetDestroyed();

protected slots:
    virtual void onWidgetDestroyed();

private:
    QWidget* widget_ = nullptr;
    bool widgetOwner_;
    bool autoDelete_;
};

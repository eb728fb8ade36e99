#include "gui/appfw/basics/Gq_WidgetWrapper.h"

#include <QWidget>
#include <utility>

Gq_WidgetWrapper::Gq_WidgetWrapper(QWidget* widget, bool widgetOwner, bool autoDelete, QObject* parent,
                                   const char* name)
    : QObject(parent), widgetOwner_(widgetOwner), autoDelete_(autoDelete) {
    setObjectName(name);
    setWidget(widget);
}

Gq_WidgetWrapper::~Gq_WidgetWrapper() { setWidget(nullptr); }

void Gq_WidgetWrapper::setWidget(QWidget* widget) {
    if (widget == widget_) return;
    QWidget* const earlier = std::exchange(widget_, widget);
    if (widget) connect(widget, &QObject::destroyed, this, &Gq_WidgetWrapper::onWidgetDestroyed);
    if (!earlier) return;
    disconnect(earlier, &QObject::destroyed, this, &Gq_WidgetWrapper::onWidgetDestroyed);
    if (widgetOwner_) delete earlier;
}

// The signal comes last: its receiver may delete the wrapper, or give it another widget.
void Gq_WidgetWrapper::onWidgetDestroyed() {
    widget_ = nullptr;
    if (autoDelete_) deleteLater();
    emit widgetDestroyed();
}

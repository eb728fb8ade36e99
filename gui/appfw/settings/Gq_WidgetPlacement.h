#pragma once

#include <QList>
#include <QRect>
#include <QString>

#include "platform/Export.h"

class QWidget;

// Where and how a widget is shown. As text: "toplevel,maximized,-4,-4,1288,938".
class DORVEL_API Gq_WidgetPlacement {
public:
    // Dialog is a plain QDialog; a window of a class derived from it is TopLevel.
    enum Type : int { Other, TopLevel, Dialog };
    enum VisualState : int { Hidden, Normal, Minimized, Maximized };

    explicit Gq_WidgetPlacement(QWidget* widget = nullptr) { readFrom(widget); }
    explicit Gq_WidgetPlacement(const QString& text) { decode(text); }
    Gq_WidgetPlacement(Type type, VisualState state, const QPoint& pos, const QSize& size) {
        set(type, state, pos, size);
    }

    // `pos` is the corner of the window's frame, `size` is without the frame.
    void set(Type type, VisualState state, const QPoint& pos, const QSize& size);
    Type getType() const { return fields_.type; }
    VisualState getVisualState() const { return fields_.state; }
    QPoint getPos() const { return fields_.pos; }
    QSize getSize() const { return fields_.size; }
    bool isValid() const { return fields_.valid; }

    // Takes up how the widget is placed now. Null gives a placement that isn't valid, and the answer false.
    bool readFrom(QWidget* widget);
    // A TopLevel placement is first fitted to the screens, and stays so. Hidden and minimized windows are
    // shown normally. False, and nothing done, when the placement isn't valid.
    bool applyTo(QWidget* widget, bool show) const;

    // The placement as a text, which is empty when the placement isn't valid.
    QString encode() const;
    bool decode(const QString& text);

private:
    struct Fields {
        Type type = Other;
        VisualState state = Normal;
        QPoint pos;
        QSize size{0, 0};
        bool valid = false;
    };
    mutable Fields fields_;
};

namespace gui {

// Moves a window that the user couldn't reach, and cuts one that is larger than the desktop. The primary
// screen comes first; several screens form one desktop.
void fitToScreens(QPoint& pos, QSize& size, const QList<QRect>& screens);

}  // namespace gui

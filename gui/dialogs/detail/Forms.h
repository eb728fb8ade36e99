#pragma once

#include <QBoxLayout>
#include <QCoreApplication>
#include <QLabel>
#include <QPushButton>
#include <QWidget>
#include <utility>

// What the dialogs build their widgets with.
namespace gui {

inline constexpr int kFormMargin = 11;
inline constexpr int kFormSpacing = 6;

// A title bar with a close button and nothing else.
inline constexpr Qt::WindowFlags kDialogFlags = Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                                                Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;

// A new object with a name; `arguments` are its constructor's, and name its parent.
template <class Object, class... Arguments>
Object* named(const char* name, Arguments&&... arguments) {
    auto* const object = new Object(std::forward<Arguments>(arguments)...);
    object->setObjectName(name);
    return object;
}

// A new layout: that of `owner`, or without one for use inside another layout.
template <class Layout>
Layout* layoutNamed(const char* name, int margin, int spacing, QWidget* owner = nullptr) {
    auto* const layout = named<Layout>(name, owner);
    layout->setContentsMargins(margin, margin, margin, margin);
    layout->setSpacing(spacing);
    return layout;
}

// The outer layout of a form, and one inside it.
template <class Layout>
Layout* formLayout(const char* name, QWidget* form) {
    return layoutNamed<Layout>(name, kFormMargin, kFormSpacing, form);
}
template <class Layout>
Layout* innerLayout(const char* name) {
    return layoutNamed<Layout>(name, 0, kFormSpacing);
}

inline void addWidgets(QBoxLayout* layout, std::initializer_list<QWidget*> widgets) {
    for (QWidget* widget : widgets) layout->addWidget(widget);
}

inline void chainTabOrder(const QList<QWidget*>& widgets) {
    for (qsizetype index = 1; index < widgets.size(); ++index)
        QWidget::setTabOrder(widgets[index - 1], widgets[index]);
}

// The label of a text that may be long.
inline QLabel* wrappingLabel(const char* name, QWidget* parent) {
    auto* const label = named<QLabel>(name, parent);
    label->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    label->setWordWrap(true);
    return label;
}

inline QFrame* horizontalLine(const char* name, QWidget* parent) {
    auto* const line = named<QFrame>(name, parent);
    line->setFrameStyle(int{QFrame::HLine} | QFrame::Sunken);
    return line;
}

// Holds all widgets of a dialog.
class Form : public QWidget {
public:
    // The form asks for at least `roomy`, though it can do with less.
    Form(const char* name, QWidget* dialog, const QSize& roomy) : QWidget(dialog), roomy_(roomy) {
        setObjectName(name);
    }

    QSize sizeHint() const override { return QWidget::sizeHint().expandedTo(roomy_); }

private:
    QSize roomy_;
};

}  // namespace gui

#include "gui/appfw/settings/Gq_WidgetPlacement.h"

#include <QDialog>
#include <QGuiApplication>
#include <QLayout>
#include <QScreen>
#include <QWindow>
#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

namespace {

// By Type, and by VisualState.
constexpr const char* kTypeWords[] = {"other", "toplevel", "dialog"};
constexpr const char* kStateWords[] = {"hidden", "normal", "minimized", "maximized"};

// So many pixels of a window must be on the desktop for the user to get hold of it.
constexpr std::int64_t kGrip = 25;

// -1 for a word that isn't there.
int indexOf(std::span<const char* const> words, const QString& word) {
    const auto found = std::ranges::find_if(
        words, [&](const char* known) { return word.compare(known, Qt::CaseInsensitive) == 0; });
    return found == words.end() ? -1 : static_cast<int>(found - words.begin());
}

const char* wordOf(std::span<const char* const> words, int index, int fallback) {
    return words[static_cast<std::size_t>(index) < words.size() ? index : fallback];
}

Gq_WidgetPlacement::Type typeOf(const QWidget& widget) {
    if (widget.metaObject() == &QDialog::staticMetaObject) return Gq_WidgetPlacement::Dialog;
    return widget.isWindow() ? Gq_WidgetPlacement::TopLevel : Gq_WidgetPlacement::Other;
}

Gq_WidgetPlacement::VisualState stateOf(const QWidget& widget) {
    if (widget.isHidden()) return Gq_WidgetPlacement::Hidden;
    if (widget.isMinimized()) return Gq_WidgetPlacement::Minimized;
    return widget.isMaximized() ? Gq_WidgetPlacement::Maximized : Gq_WidgetPlacement::Normal;
}

bool hasGripOn(const QRect& area, const QPoint& pos, const QSize& size) {
    const std::int64_t x = pos.x();
    const std::int64_t y = pos.y();
    return x + kGrip <= area.x() + area.width() && y + kGrip <= area.y() + area.height() &&
           x + size.width() - kGrip >= area.x() && y >= area.y();
}

QList<QRect> screenRectangles() {
    QList<QRect> rectangles;
    for (const QScreen* screen : QGuiApplication::screens()) rectangles << screen->geometry();
    return rectangles;
}

}  // namespace

void gui::fitToScreens(QPoint& pos, QSize& size, const QList<QRect>& screens) {
    if (screens.isEmpty()) return;
    QRect desktop;
    for (const QRect& screen : screens) desktop |= screen;

    if (screens.size() == 1) {
        if (!desktop.contains(pos)) pos = {0, 0};
        size = size.boundedTo(desktop.size());
        return;
    }
    if (!hasGripOn(desktop, pos, size)) pos = desktop.topLeft();
    size = size.boundedTo(desktop.size());
    // Screens of different sizes leave parts of the desktop that none of them shows.
    const auto showsIt = [&](const QRect& screen) { return hasGripOn(screen, pos, size); };
    if (std::ranges::none_of(screens, showsIt)) pos = screens.first().topLeft();
}

void Gq_WidgetPlacement::set(Type type, VisualState state, const QPoint& pos, const QSize& size) {
    fields_ = {type, state, pos, size, true};
}

bool Gq_WidgetPlacement::readFrom(QWidget* widget) {
    fields_ = {};
    if (!widget) return false;
    // The window itself knows its frame; the widget may still take the corner of its contents for that.
    const QWindow* const window =
        widget->isWindow() && widget->isVisible() ? widget->windowHandle() : nullptr;
    const QPoint corner = window ? window->framePosition() : widget->pos();
    QRect place(corner, widget->size());
    if (widget->isMinimized() && !widget->normalGeometry().isEmpty())
        place = widget->normalGeometry().translated(corner - widget->geometry().topLeft());
    set(typeOf(*widget), stateOf(*widget), place.topLeft(), place.size());
    return true;
}

bool Gq_WidgetPlacement::applyTo(QWidget* widget, bool show) const {
    if (!isValid() || !widget) return false;
    if (fields_.type == TopLevel) gui::fitToScreens(fields_.pos, fields_.size, screenRectangles());
    // A window that still grows to its least size while it is being shown is placed without regard to its
    // frame.
    widget->ensurePolished();
    if (widget->layout()) widget->layout()->activate();
    widget->move(fields_.pos);
    if (!fields_.size.isEmpty() || !widget->isWindow()) widget->resize(fields_.size);
    // Until a window has been shown, Qt takes the position for that of its contents if the system knows it
    // already, as it does once a child has needed it.
    if (QWindow* const window = widget->windowHandle(); window && widget->isWindow() && widget->isHidden()) {
        window->resize(widget->size());
        window->setFramePosition(fields_.pos);
    }

    if (!show) return true;
    if (fields_.type == TopLevel && fields_.state == Maximized) {
        widget->showMaximized();
        return true;
    }
    widget->show();
    // Some window managers put a new modal dialog off by its frame, and only then place it exactly.
    if (QWindow* const window = widget->windowHandle(); window && widget->isWindow())
        window->setFramePosition(fields_.pos);
    return true;
}

QString Gq_WidgetPlacement::encode() const {
    if (!isValid()) return {};
    return QString::asprintf("%s,%s,%d,%d,%d,%d", wordOf(kTypeWords, fields_.type, Other),
                             wordOf(kStateWords, fields_.state, Normal), fields_.pos.x(), fields_.pos.y(),
                             fields_.size.width(), fields_.size.height());
}

bool Gq_WidgetPlacement::decode(const QString& text) {
    fields_ = {};
    QStringList words = text.split(',');
    std::array<int, 4> numbers{};
    if (words.size() != 2 + std::ssize(numbers)) return false;

    const int type = indexOf(kTypeWords, words.takeFirst());
    const int state = indexOf(kStateWords, words.takeFirst());
    if (type < 0 || state < 0) return false;
    for (int& number : numbers) {
        bool isNumber = false;
        number = words.takeFirst().toInt(&isNumber);
        if (!isNumber) return false;
    }
    const auto [x, y, width, height] = numbers;
    set(static_cast<Type>(type), static_cast<VisualState>(state), {x, y}, {width, height});
    return true;
}

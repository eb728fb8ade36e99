#include "gui/dialogs/progress/Gq_ProgressHeartbeat.h"

#include <QPainter>

#include "gui/dialogs/detail/Forms.h"
#include "gui/dialogs/detail/Pictures.h"

namespace {

constexpr int kFrames = 4;
constexpr QSize kBallSize(16, 16);
constexpr QRgb kLightHalf = 0xBFE0FA;
constexpr QRgb kDarkHalf = 0x2F6FC4;
constexpr QRgb kOutline = 0x24456E;

// The dark half faces right at first, and goes round clockwise.
void paintBall(QPainter& painter, int quarterTurns) {
    const QRectF ball(-7, -7, 14, 14);
    painter.translate(QRectF({}, kBallSize).center());
    painter.rotate(90 * quarterTurns);
    QLinearGradient shade(ball.left(), 0, ball.right(), 0);
    shade.setStops({{0, Qt::white}, {0.45, kLightHalf}, {0.55, kDarkHalf}, {1, kOutline}});
    painter.setBrush(shade);
    painter.setPen(QColor(kOutline));
    painter.drawEllipse(ball);
}

}  // namespace

Gq_ProgressHeartbeat::Gq_ProgressHeartbeat(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : QWidget(parent, flags), graphic_(gui::named<QLabel>("Gq_ProgressHeartbeatGraphic", this)) {
    setObjectName(name ? name : "Gq_ProgressHeartbeat");
    gui::layoutNamed<QHBoxLayout>("Gq_ProgressHeartbeatLayout", 0, 0, this)->addWidget(graphic_);
    reset();
}

void Gq_ProgressHeartbeat::showFrame(int frame) {
    frame_ = frame % kFrames;
    graphic_->setPixmap(gui::painted(kBallSize, [this](QPainter& painter) { paintBall(painter, frame_); }));
}

/*
 * Wraps a progress bar and lets its ground swing between two greys. The pulse keeps no counter:
 * tick() reads the present grey from the bar's palette, chooses a direction and writes the next
 * colour back through setGround(). Progress and pulse are independent, and only reset() sets both
 * back.
 */
#include "gui/dialogs/progress/Gq_ProgressBar.h"

#include <QProgressBar>
#include <limits>

#include "gui/dialogs/detail/Forms.h"

namespace {

// The pulse swings between these greys, by 5 % a step.
constexpr int kDarkest = 125;
constexpr int kLightest = 200;
constexpr int kStepPercent = 105;

}  // namespace

Gq_ProgressBar::Gq_ProgressBar(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : QWidget(parent, flags),
      bar_(gui::named<QProgressBar>("Gq_ProgressBarBar", this)),
      firstGround_(bar_->palette().color(QPalette::Base)) {
    setObjectName(name ? name : "Gq_ProgressBar");
    gui::layoutNamed<QHBoxLayout>("Gq_ProgressBarLayout", 0, 0, this)->addWidget(bar_);
    bar_->setAlignment(Qt::AlignCenter);
}

Gq_ProgressBar::Gq_ProgressBar(int totalSteps, QWidget* parent, const char* name, Qt::WindowFlags flags)
    : Gq_ProgressBar(parent, name, flags) {
    setTotalSteps(totalSteps);
}

int Gq_ProgressBar::getTotalSteps() const { return bar_->maximum(); }

int Gq_ProgressBar::getProgress() const { return bar_->value(); }

QString Gq_ProgressBar::getProgressString() const { return bar_->text(); }

void Gq_ProgressBar::reset() {
    bar_->reset();
    setGround(firstGround_);
}

void Gq_ProgressBar::step() {
    // At the largest int, adding 1 would overflow.
    if (getProgress() < std::numeric_limits<int>::max()) setProgress(getProgress() + 1);
}

void Gq_ProgressBar::tick() {
    const QColor ground = bar_->palette().color(QPalette::Base);
    const auto stepped = [&] {
        return darkens_ ? ground.darker(kStepPercent) : ground.lighter(kStepPercent);
    };
    // A white ground of 255 sets darkens_ to false; lighter is still above 200, so the turn below
    // makes it darken.
    const int grey = qGray(ground.rgb());
    // From outside the band, the turn below leads towards it.
    if (grey > kLightest) darkens_ = false;
    if (grey < kDarkest) darkens_ = true;
    const int next = qGray(stepped().rgb());
    // The direction turns before the band is left: from 195 a lighter step would give about 204,
    // so the ground goes to about 186 instead.
    if (next > kLightest || next < kDarkest) darkens_ = !darkens_;
    setGround(stepped());
}

void Gq_ProgressBar::setGround(const QColor& color) {
    QPalette colors = bar_->palette();
    colors.setColor(QPalette::Base, color);
    // A light text can't be read on the greys of the pulse.
    const auto isLight = [](const QColor& each) { return qGray(each.rgb()) >= kDarkest; };
    // The text comes from this widget's own palette, which setGround() doesn't change, so the
    // original colour is still known after any number of ticks. On a light ground, light text
    // gives way to the first ground's colour.
    if (const QColor text = palette().color(QPalette::Text); isLight(text))
        colors.setColor(QPalette::Text, isLight(color) ? firstGround_ : text);
    bar_->setPalette(colors);
}

void Gq_ProgressBar::setTotalSteps(int totalSteps) { bar_->setRange(0, totalSteps); }

void Gq_ProgressBar::setProgress(int progress) { bar_->setValue(progress); }

void Gq_ProgressBar::setProgress(int progress, int totalSteps) {
    // The total comes first, because the bar ignores a value beyond its maximum: 50 of 100 would
    // be lost on a bar that still ends at 10.
    setTotalSteps(totalSteps);
    setProgress(progress);
}

#pragma once

#include <QWidget>

#include "platform/Export.h"

class QProgressBar;

// A progress bar with its percentage in the middle, whose ground can pulse to show that work goes on while
// that stands still. It has no timer: the program drives it, from the GUI thread.
class DORVEL_API Gq_ProgressBar : public QWidget {
    Q_OBJECT

public:
    explicit Gq_ProgressBar(QWidget* parent = nullptr, const char* name = nullptr,
                            Qt::WindowFlags flags = {});
    Gq_ProgressBar(int totalSteps, QWidget* parent, const char* name = nullptr, Qt::WindowFlags flags = {});

    int getTotalSteps() const;
    // -1, and an empty text, until there is any progress.
    int getProgress() const;
    QString getProgressString() const;

    QObject* qObject() { return this; }

public slots:
    // No progress, and the ground's first colour.
    void reset();
    // The first step leads to 0.
    void step();
    // One step of the pulse.
    void tick();
    void setTotalSteps(int totalSteps);
    // A progress beyond the total is ignored.
    void setProgress(int progress);
    void setProgress(int progress, int totalSteps);

private:
    void setGround(const QColor& color);

    QProgressBar* bar_;
    QColor firstGround_;
    bool darkens_ = false;
};

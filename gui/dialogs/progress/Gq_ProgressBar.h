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
    // The progress is -1, and its text empty, until there is any.
    int getProgress() const;
    QString getProgressString() const;

    QObject* qObject() { return this; }

public slots:
    // Goes back to no progress, and to the ground's first colour.
    void reset();
    // Adds 1 to the progress. The first step leads to 0.
    void step();
    // Makes the ground a little lighter or darker, which is one step of its pulse.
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

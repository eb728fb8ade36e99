#pragma once

#include <QWidget>

#include "platform/Export.h"

class QLabel;

// A small ball that turns by a quarter at each tick(), to show that work goes on. It has no timer.
class DORVEL_API Gq_ProgressHeartbeat : public QWidget {
    Q_OBJECT

public:
    explicit Gq_ProgressHeartbeat(QWidget* parent = nullptr, const char* name = nullptr,
                                  Qt::WindowFlags flags = {});

    QObject* qObject() { return this; }

public slots:
    void reset() { showFrame(0); }
    void tick() { showFrame(frame_ + 1); }

private:
    void showFrame(int frame);

    QLabel* graphic_;
    int frame_ = 0;
};

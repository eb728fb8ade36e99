#pragma once

#include <QColor>
#include <QFrame>
#include <vector>

#include "platform/Export.h"

class QPushButton;

// A button that shows a colour and opens a grid of others to choose from. Below its own colours every picker
// shows the custom ones of the process: those that the user has mixed.
class DORVEL_API Qt_ColorPicker : public QFrame {
    Q_OBJECT

public:
    // With fewer than one column the grid is about square. `offersColorDialog` lets the user mix colours.
    Qt_ColorPicker(int columns, QWidget* parent, const char* name = nullptr, bool offersColorDialog = true);
    explicit Qt_ColorPicker(QWidget* parent = nullptr, const char* name = nullptr,
                            bool offersColorDialog = true);

    // An entry with a text has a row of its own. An index that doesn't exist appends. The first entry that a
    // picker gets is its colour until another is chosen.
    void insertColor(const QColor& color, const QString& text, int index = -1);
    void insertColor(const QColor& color, int index = -1) { insertColor(color, QString(), index); }
    void setColumns(int columns) { columns_ = columns; }

    static void getCustomColors(std::vector<QColor>& colors);
    static void setCustomColors(const std::vector<QColor>& colors);

    // Not valid for an entry that stands for no colour.
    QColor currentColor() const { return current_; }

public slots:
    void setCurrentColor(const QColor& color);

signals:
    void colorChanged(const QColor& color);

private:
    struct Entry {
        QColor color;
        QString text;
    };

    void showCurrentColor();
    void openGrid();
    void mixColor();

    QPushButton* button_;
    QList<Entry> entries_;
    QColor current_;
    bool hasCurrent_ = false;
    int columns_;
    bool offersColorDialog_;
};

#pragma once

#include <QComboBox>
#include <QCoreApplication>

// "One Page", "4 Pages (2x2)"
inline QString getPreviewLayoutName(int rows, int columns) {
    const auto tr = [](const char* text) {
        return QCoreApplication::translate("Gq_PrintPreviewDialog", text);
    };
    const qint64 pages = qint64{rows} * columns;
    if (pages <= 1) return tr("One Page");
    if (pages == 2) return tr("Two Pages (%1x%2)").arg(rows).arg(columns);
    return tr("%1 Pages (%2x%3)").arg(pages).arg(rows).arg(columns);
}

// So many pages shown at once.
struct PreviewLayout {
    int rows = 1;
    int columns = 1;
    QString name = getPreviewLayoutName(rows, columns);
};

// Offers layouts by name.
class PreviewLayoutCombo : public QComboBox {
public:
    explicit PreviewLayoutCombo(QWidget* parent) : QComboBox(parent) {
        setObjectName("previewLayoutCombo");
        setSizeAdjustPolicy(AdjustToContents);
    }

    // A name that is there already gets the new meaning.
    void addPreviewLayout(const PreviewLayout& layout) {
        if (findText(layout.name) < 0) addItem(layout.name);
        setItemData(findText(layout.name), QSize(layout.columns, layout.rows));
    }

    // One page when nothing is chosen.
    PreviewLayout getCurrentPreviewLayout() const {
        if (!currentData().isValid()) return {};
        const QSize grid = currentData().toSize();
        return {grid.height(), grid.width(), currentText()};
    }

    // -1 when it isn't offered.
    int findPreviewLayout(int rows, int columns) const { return findData(QSize(columns, rows)); }

    // Adds the layout, unless one of its shape is offered. No signal asks for it to be shown.
    void choose(const PreviewLayout& layout) {
        if (findPreviewLayout(layout.rows, layout.columns) < 0) addPreviewLayout(layout);
        setCurrentIndex(findPreviewLayout(layout.rows, layout.columns));
    }
};

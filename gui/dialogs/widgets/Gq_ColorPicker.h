#pragma once

#include "gui/dialogs/widgets/Qt_ColorPicker.h"

// A colour picker with one of three standard sets. The custom colours are kept in the settings, for all
// programs of the product.
class DORVEL_API Gq_ColorPicker : public Qt_ColorPicker {
    Q_OBJECT

public:
    enum InitColors : int { NoStandardColors, StandardColors17, StandardColors40, StandardColors70 };

    // With `isDefaultColorVisible` a set begins with the entry "Default", whose colour is not valid.
    Gq_ColorPicker(int columns, InitColors colors, QWidget* parent = nullptr, const char* name = nullptr,
                   bool offersColorDialog = true, bool isDefaultColorVisible = false);
    explicit Gq_ColorPicker(InitColors colors = NoStandardColors, QWidget* parent = nullptr,
                            const char* name = nullptr, bool offersColorDialog = true,
                            bool isDefaultColorVisible = false);
    // Makes a picker with the set of 40 colours.
    explicit Gq_ColorPicker(QWidget* parent, const char* name = nullptr, bool offersColorDialog = true,
                            bool isDefaultColorVisible = false);
    ~Gq_ColorPicker() override;

    bool isDefaultColorVisible() const { return isDefaultColorVisible_; }
    // Each puts its set in front of the entries that the picker has.
    void setStandardColors(InitColors colors);
    void setStandardColors17();
    void setStandardColors40();
    void setStandardColors70();

    // Reads the custom colours from the settings, once in a process. The first picker does it.
    static void loadCustomColors();
    // Writes the custom colours into the settings if they have changed. Each picker does it when it is
    // destroyed.
    static void saveCustomColors();

    QObject* qObject() { return this; }

private:
    void insertSet(const QList<QColor>& colors);

    bool isDefaultColorVisible_;
};

/*
 * Fills a colour picker with one of three standard sets and carries the user's custom colours from
 * one run of the program to the next. The first picker made in the process reads them from the
 * settings, and each picker compares its own with storedColors() when it is destroyed and writes
 * them if they differ. storedColors() is shared by all pickers of the process, and therefore has
 * to change whenever the settings are read or written.
 */
#include "gui/dialogs/widgets/Gq_ColorPicker.h"

#include "gui/appfw/settings/detail/SettingsFile.h"

namespace {

constexpr Qt::GlobalColor kColors17[] = {
    Qt::black,  Qt::white,      Qt::red,  Qt::darkRed,  Qt::green,     Qt::darkGreen,
    Qt::blue,   Qt::darkBlue,   Qt::cyan, Qt::darkCyan, Qt::magenta,   Qt::darkMagenta,
    Qt::yellow, Qt::darkYellow, Qt::gray, Qt::darkGray, Qt::lightGray,
};

// Gives the 40 colours five rows, as they are written below. The values carry no alpha; QColor
// ignores that part of a QRgb and makes them opaque.
constexpr int kColumns40 = 8;
constexpr QRgb kColors40[] = {
    0x000000, 0x804000, 0x404000, 0x004000, 0x004080, 0x000080, 0x404080, 0x404040,  //
    0x800000, 0xFF8000, 0x808000, 0x008000, 0x008080, 0x0000FF, 0x8080C0, 0x808080,  //
    0xFF0000, 0xFFA040, 0x80C000, 0x008040, 0x00FFC0, 0x0080FF, 0x800080, 0xA0A0A0,  //
    0xFF00FF, 0xFFC0C0, 0xFFFF00, 0x00FF00, 0x00FFFF, 0x00C0FF, 0xC00080, 0xC0C0C0,  //
    0xFF80C0, 0xFFC080, 0xFFFFC0, 0xC0FFC0, 0xC0FFFF, 0x80C0FF, 0xFFC0FF, 0xFFFFFF,  //
};

// Seven levels of lightness, each a grey and nine hues.
constexpr int kColumns70 = 10;
constexpr QRgb kColors70[] = {
    0xFFFFFF, 0xFFC0C0, 0xFFE0C0, 0xFFFFC0, 0xC0FFC0, 0xC0FFEC, 0xC0ECFF, 0xC0C0FF, 0xECC0FF, 0xFFC0EC,  //
    0xD4D4D4, 0xFF8080, 0xFFC080, 0xFFFF80, 0x80FF80, 0x80FFD8, 0x80D8FF, 0x8080FF, 0xD880FF, 0xFF80D8,  //
    0xAAAAAA, 0xFF4040, 0xFFA040, 0xFFFF40, 0x40FF40, 0x40FFC4, 0x40C4FF, 0x4040FF, 0xC440FF, 0xFF40C4,  //
    0x808080, 0xFF0000, 0xFF8000, 0xFFFF00, 0x00FF00, 0x00FFB0, 0x00B0FF, 0x0000FF, 0xB000FF, 0xFF00B0,  //
    0x545454, 0xC00000, 0xC06000, 0xC0C000, 0x00C000, 0x00C085, 0x0085C0, 0x0000C0, 0x8500C0, 0xC00085,  //
    0x2A2A2A, 0x800000, 0x804000, 0x808000, 0x008000, 0x008058, 0x005880, 0x000080, 0x580080, 0x800058,  //
    0x000000, 0x400000, 0x402000, 0x404000, 0x004000, 0x00402C, 0x002C40, 0x000040, 0x2C0040, 0x40002C,  //
};

// Reading and writing both go through here, so that they reach the same place.
Gq_Settings colorSettings() { return Gq_Settings(Gq_Settings::InstalledProduct, nullptr, true, false, true); }

// Both the start of each key and the mark by which saving finds old ones; the first colour is
// under "ColorPickerCustomColors-0".
constexpr char kKeyStart[] = "ColorPickerCustomColors-";

QString keyOf(std::size_t index) { return kKeyStart + QString::number(index); }

// What the settings hold, as far as this process knows.
std::vector<QColor>& storedColors() {
    // Never deleted, so a picker destroyed while the program exits can still use it.
    static auto* const colors = new std::vector<QColor>;
    return *colors;
}

}  // namespace

// `columns` lasts only with the set of 17, as the sets of 40 and 70 put their own number in its
// place.
Gq_ColorPicker::Gq_ColorPicker(int columns, InitColors colors, QWidget* parent, const char* name,
                               bool offersColorDialog, bool isDefaultColorVisible)
    : Qt_ColorPicker(columns, parent, name, offersColorDialog),
      isDefaultColorVisible_(isDefaultColorVisible) {
    loadCustomColors();
    setStandardColors(colors);
}

Gq_ColorPicker::Gq_ColorPicker(InitColors colors, QWidget* parent, const char* name, bool offersColorDialog,
                               bool isDefaultColorVisible)
    : Gq_ColorPicker(0, colors, parent, name, offersColorDialog, isDefaultColorVisible) {}

Gq_ColorPicker::Gq_ColorPicker(QWidget* parent, const char* name, bool offersColorDialog,
                               bool isDefaultColorVisible)
    : Gq_ColorPicker(StandardColors40, parent, name, offersColorDialog, isDefaultColorVisible) {}

// The base class is still whole at this point, so its custom colours can be read.
Gq_ColorPicker::~Gq_ColorPicker() { saveCustomColors(); }

// Any other value inserts nothing.
void Gq_ColorPicker::setStandardColors(InitColors colors) {
    if (colors == StandardColors17) setStandardColors17();
    if (colors == StandardColors40) setStandardColors40();
    if (colors == StandardColors70) setStandardColors70();
}

void Gq_ColorPicker::setStandardColors17() { insertSet({std::begin(kColors17), std::end(kColors17)}); }

void Gq_ColorPicker::setStandardColors40() {
    insertSet({std::begin(kColors40), std::end(kColors40)});
    setColumns(kColumns40);
}

void Gq_ColorPicker::setStandardColors70() {
    insertSet({std::begin(kColors70), std::end(kColors70)});
    setColumns(kColumns70);
}

// The set goes in from index 0. With the default entry visible, an invalid QColor stands for it at
// 0 and the first colour moves to 1.
void Gq_ColorPicker::insertSet(const QList<QColor>& colors) {
    int index = 0;
    if (isDefaultColorVisible_) insertColor(QColor(), "Default", index++);
    for (const QColor& color : colors) insertColor(color, index++);
}

void Gq_ColorPicker::loadCustomColors() {
    static bool isLoaded = false;
    // exchange() sets the flag and answers its old value, so only the first call goes on, even if
    // it then finds no colours.
    if (std::exchange(isLoaded, true)) return;
    const Gq_Settings settings = colorSettings();
    std::vector<QColor> colors;
    // The number of colours read so far is the next key's index. The first key without a valid
    // colour ends the loop: with 0, 1 and 3 stored, only two are loaded.
    for (QColor color; (color = QColor(settings.readEntry(keyOf(colors.size())))).isValid();)
        colors.push_back(color);
    setCustomColors(storedColors() = colors);
}

void Gq_ColorPicker::saveCustomColors() {
    std::vector<QColor> colors;
    getCustomColors(colors);
    // Spares the settings a write when nothing has changed.
    if (storedColors() == colors) return;
    const bool isStored = gui::changeSettings(colorSettings(), [&](QSettings& file) {
        // Old keys go first because the list may have become shorter. If three were stored and two
        // remain, a leftover key 2 would come back at the next load. childKeys() answers a list of
        // its own, so removing keys doesn't disturb the loop.
        for (const QString& key : file.childKeys()) {
            if (key.startsWith(kKeyStart)) file.remove(key);
        }
        // Numbers the keys from 0 without gaps, as loading needs. name() writes #rrggbb, which
        // leaves out the alpha.
        for (std::size_t index = 0; index < colors.size(); ++index)
            file.setValue(keyOf(index), colors[index].name());
    });
    // After a failed write the old list stays, so the next picker to be destroyed sees a
    // difference and tries again.
    if (isStored) storedColors() = colors;
}

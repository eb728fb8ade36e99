/*
 * Holds the parts of a document and reads and writes them as lines of tab-separated fields.
 * Opening and the sample list go through Part::fromLine, saving through Part::line. Edits change
 * the parts first and then call announce, which marks the document as modified and tells the
 * views; loading and generating append without it, so a fresh list counts as unmodified. Failures
 * are shown to the user and answered with false.
 */
#include "examples/parts_editor/PartsList.h"

#include <QFileInfo>
#include <QSaveFile>
#include <QStringDecoder>
#include <QTextDocument>
#include <unordered_set>

#include "gui/appfw/basics/Gq_OverrideCursor.h"
#include "gui/dialogs/Gq_MessageBox.h"

namespace {

constexpr int kGeneratedParts = 1'000'000;

// onNewModel uses the parsed lines without a check, so each must be one that fromLine accepts.
constexpr const char* kSample[] = {
    "Logic/FPGA\tU1 gate array\t1\tyes\tIC",
    "Logic/FPGA\tC1 100 nF\t24\tyes\tCapacitor",
    "Logic/Memory\tU2 configuration PROM\t1\tyes\tIC",
    "Logic/Memory\tU10 SRAM\t2\tno\tIC",
    "Power/Regulators\tU3 1.2 V core\t1\tyes\tIC",
    "Power/Regulators\tU4 3.3 V I/O\t1\tyes\tIC",
    "Power/Filters\tC2 47 µF\t6\tyes\tCapacitor",
    "Power/Filters\tC11 4.7 µF\t4\tno\tCapacitor",
    "Connectors/Debug\tJ1 JTAG header\t1\tyes\tConnector",
    "Connectors/Debug\tR1 4.7 k pull-up\t3\tyes\tResistor",
    "Connectors\tJ2 supply jack\t1\tyes\tConnector",
};

// Always false, for the hook to answer.
bool report(const QString& text) {
    // The box takes rich text; without the conversion a "<" in a file name would be read as
    // markup.
    Gq_MessageBox::warning(Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
    return false;
}

}  // namespace

std::optional<Part> Part::fromLine(const QString& line) {
    const QStringList fields = line.split('\t');
    bool isNumber = false;
    // value(2) gives an empty string when the field is missing, which fails as a number. So do
    // counts too big for an int; 0 is allowed.
    const int count = fields.value(2).toInt(&isNumber);
    if (fields.size() != 5 || fields[0].isEmpty() || !isNumber || count < 0) return std::nullopt;
    if (fields[3] != "yes" && fields[3] != "no") return std::nullopt;
    return Part{fields[0], fields[1], count, fields[3] == "yes", fields[4]};
}

QString Part::line() const {
    // The reverse of fromLine, which holds only while no field contains a tab or a line break.
    return QStringList{group, name, QString::number(count), fitted ? "yes" : "no", kind}.join('\t') + '\n';
}

bool Part::isIn(const QString& path) const {
    // "Power/Filters" is in "Power", but "Powerful" is not, as no slash follows. The comparison of
    // sizes keeps the index within the string.
    return path.isEmpty() ||
           (group.startsWith(path) && (group.size() == path.size() || group[path.size()] == '/'));
}

void PartsList::announce(PartsChange change) {
    setModified(true);
    // The views get the address of a local object, which is valid only during this call.
    broadcastModelChange(&change);
}

Part* PartsList::add(const QString& group) {
    // A part can't have an empty group, because fromLine would refuse its line when the file is
    // opened again.
    append({group.isEmpty() ? tr("New group") : group, tr("New part"), 1, true, "IC"});
    announce(PartsChange(PartsChange::Rows));
    return parts_.back();
}

void PartsList::change(Part& part, const Part& values) {
    // exchange() returns the old values, so entering the same ones again tells nobody and leaves
    // the document unmodified.
    if (std::exchange(part, values) != values) announce(PartsChange(PartsChange::Values));
}

void PartsList::remove(const std::vector<void*>& parts) {
    const std::unordered_set<void*> unwanted(parts.begin(), parts.end());
    // Only the pointers go; the parts stay in storage_ until deleteContents, so addresses held
    // elsewhere remain valid.
    if (std::erase_if(parts_, [&](Part* part) { return unwanted.contains(part); }) > 0)
        announce(PartsChange(PartsChange::Rows));
}

// Renaming "Power" to "Supply" makes "Supply/Filters" of "Power/Filters". The path must not be
// empty, since each part is in "" and would get the new path put in front.
void PartsList::renameGroup(const QString& path, const QString& newPath) {
    for (Part* part : parts_)
        if (part->isIn(path)) part->group.replace(0, path.size(), newPath);
    announce(PartsChange(PartsChange::Rows, path, newPath));
}

bool PartsList::onNewModel() {
    if (getModelType() == Sample)
        for (const char* line : kSample) append(*Part::fromLine(line));
    if (getModelType() != Million) return true;

    const Gq_WaitCursor waiting;
    QStringList groups;
    for (int shelf = 0; shelf < 100; ++shelf)
        groups << tr("Store %1/Shelf %2").arg(shelf / 10).arg(shelf % 10);
    const QString kinds[] = {"Resistor", "Capacitor", "IC"};
    for (int number = 0; number < kGeneratedParts; ++number) {
        // 7919 has no factor in common with a million, so each number comes up once: 1 gives
        // P7919, 127 gives P5713. The product exceeds an int, hence qint64.
        const qint64 shuffled = qint64(number) * 7919 % kGeneratedParts;
        append({groups[number % 100], 'P' + QString::number(shuffled), 1 + number % 47, number % 13 != 0,
                kinds[number % 3]});
    }
    return true;
}

bool PartsList::onOpenModel(const QString& fileName) {
    QFile file(fileName);
    const auto fail = [&](const QString& reason) {
        return report(tr("Cannot open '%1':\n%2").arg(fileName, reason));
    };
    // A missing file passes this test, so that open() fails and supplies the system's own reason.
    if (QFileInfo::exists(fileName) && !QFileInfo(fileName).isFile())
        return fail(tr("It is no ordinary file."));
    // Text mode drops the carriage return of Windows line ends, which would otherwise stick to the
    // last field.
    if (!file.open(QFile::ReadOnly | QFile::Text)) return fail(file.errorString());

    // What isn't read exactly would be lost at the next save.
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(file.readAll());
    // Comes before the check of the decoder, since a read that broke off may end within a
    // character and look like bad UTF-8.
    if (file.error() != QFile::NoError) return fail(file.errorString());
    if (decoder.hasError()) return fail(tr("It is no text in UTF-8."));

    int number = 0;
    for (const QStringView line : text.tokenize(u'\n')) {
        // Empty lines count too, so the number in the message is that of a text editor.
        ++number;
        if (line.isEmpty()) continue;
        const std::optional<Part> part = Part::fromLine(line.toString());
        if (!part)
            return fail(
                tr("Line %1 is not: group, name, count, yes or no, kind; parted by tabs.").arg(number));
        append(*part);
    }
    return Gq_MvModel::onOpenModel(fileName);
}

bool PartsList::onSaveModel(const QString& fileName) {
    // Must come first: the views now write what their editors hold, and the loop below has to find
    // it in the parts.
    emit aboutToSave();
    const auto fail = [&](const QString& reason) {
        return report(tr("Cannot save '%1':\n%2").arg(fileName, reason));
    };
    if (QFileInfo::exists(fileName) && !QFileInfo(fileName).isFile())
        return fail(tr("It is no ordinary file."));

    // The old file stays until the new one is whole.
    QSaveFile file(fileName);
    // Returning without commit() discards the new file, so a failure below leaves the old one as
    // it was.
    if (!file.open(QFile::WriteOnly)) return fail(file.errorString());
    for (const Part* part : parts_)
        if (file.write(part->line().toUtf8()) < 0) return fail(file.errorString());
    // commit() doesn't notice when what is still buffered finds no room.
    if (!file.flush() || !file.commit()) return fail(file.errorString());
    return Gq_MvModel::onSaveModel(fileName);
}

void PartsList::deleteContents() {
    // The pointers go before the parts they point to.
    parts_.clear();
    storage_.clear();
    Gq_MvModel::deleteContents();
}

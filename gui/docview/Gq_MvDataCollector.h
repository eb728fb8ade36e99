#pragma once

#include <QList>
#include <QPointer>
#include <QStringList>

#include "gui/docview/Gq_MvModel.h"
#include "platform/Export.h"

// These records describe a kind of file that a factory creates, opens or saves, and a modified document.
// `extensions` are patterns such as "*.vhd *.v"; `defaultExtension` has no dot.
struct Gq_MvNewFileData {
    Gq_MvFactory* factory = nullptr;
    int modelType = 0;
    QString description{};
};

struct Gq_MvOpenFileData {
    Gq_MvFactory* factory = nullptr;
    int modelType = 0;
    QString description{};
    QString extensions{};
};

struct Gq_MvSaveFileAsData {
    QString description;
    QString extensions;
    QString defaultExtension;
};

// `model` becomes null when the document is deleted, as it may be while the user is asked about others.
struct Gq_MvModifiedFileData {
    QPointer<Gq_MvModel> model{};
    QString fileName{};
};

// Goes round the factories before a file operation, and takes the kinds of file that they can create, open
// and save, or their modified documents. An index out of range gives an empty record; a search that finds
// nothing gives -1.
class DORVEL_API Gq_MvDataCollector {
public:
    enum DataType {
        WantNewFileData = 1,
        WantOpenFileData = 2,
        WantSaveFileAsData = 4,
        WantModifiedFileData = 8
    };

    explicit Gq_MvDataCollector(int desiredDataType) : desiredDataType_(desiredDataType) {}
    Gq_MvDataCollector(const Gq_MvDataCollector&) = delete;
    Gq_MvDataCollector& operator=(const Gq_MvDataCollector&) = delete;

    int getDesiredDataType() const { return desiredDataType_; }
    bool wantsNewFileData() const { return desiredDataType_ & WantNewFileData; }
    bool wantsOpenFileData() const { return desiredDataType_ & WantOpenFileData; }
    bool wantsSaveFileAsData() const { return desiredDataType_ & WantSaveFileAsData; }
    bool wantsModifiedFileData() const { return desiredDataType_ & WantModifiedFileData; }
    // The document that is about to be saved.
    void setSaveFileAsModel(Gq_MvModel* model) { saveFileAsModel_ = model; }
    Gq_MvModel* getSaveFileAsModel() const { return saveFileAsModel_; }

    // These three ignore an entry with a null factory or an empty text.
    void addNewFileData(Gq_MvFactory* factory, int modelType, const QString& description);
    void addOpenFileData(Gq_MvFactory* factory, int modelType, const QString& description,
                         const QString& extensions);
    void addSaveFileAsData(const QString& description, const QString& extensions,
                           const QString& defaultExtension);
    void addModifiedFileData(Gq_MvModel* model, const QString& fileName);

    int getNewFileDataCount() const { return static_cast<int>(newFiles_.size()); }
    int getOpenFileDataCount() const { return static_cast<int>(openFiles_.size()); }
    int getSaveFileAsDataCount() const { return static_cast<int>(saveFiles_.size()); }
    int getModifiedFileDataCount() const { return static_cast<int>(modifiedFiles_.size()); }
    Gq_MvNewFileData getNewFileData(int index) const { return newFiles_.value(index); }
    Gq_MvOpenFileData getOpenFileData(int index) const { return openFiles_.value(index); }
    Gq_MvSaveFileAsData getSaveFileAsData(int index) const { return saveFiles_.value(index); }
    Gq_MvModifiedFileData getModifiedFileData(int index) const { return modifiedFiles_.value(index); }

    int getOpenFileDataIndexUsingFilter(const QString& filter) const;
    int getSaveFileAsDataIndexUsingFilter(const QString& filter) const;
    // The first entry with a pattern that the name fits, whatever the case; "*.*" fits all.
    int getOpenFileDataIndexUsingFileName(const QString& fileName) const;
    int getSaveFileAsDataIndexUsingFileName(const QString& fileName) const;
    int getModifiedFileDataIndexUsingFileName(const QString& fileName) const;

    // The entries' filters, joined by ";;"; the entry for all files is added unless one has "*.*".
    QString getOpenFileDataFilters(bool withAllFilesEntry) const;
    QString getSaveFileAsDataFilters(bool withAllFilesEntry) const;

    // These make "Source Files (*.vhd *.v)" from its two parts, and take it apart again.
    static QString buildFilter(const QString& description, const QString& extensions);
    static void parseFilter(const QString& filter, QString& description, QString& extensions);

    // Takes the extensions out of patterns. With `byPattern`, "*.tar.gz" gives "tar.gz", and "*.*" gives "*",
    // which fits every extension. Without it "*.tar.gz" gives "tar" and "gz", and "*.*" gives nothing.
    static QStringList parseExtensions(const QString& extensions, bool byPattern);
    // Whether the extension is among those that parseExtensions answers, whatever the case. `matched` gets
    // the one that fitted.
    static bool isExtension(const QString& extension, const QString& extensions, bool byPattern,
                            QString* matched = nullptr);
    // Does the same for what follows the last dot of a file's name.
    static bool hasExtension(const QString& fileName, const QString& extensions, bool byPattern,
                             QString* matched = nullptr);
    // Appends the default extension to a name that has none; with `force` also to one whose extension isn't
    // listed.
    static void appendExtensionIfNeeded(QString& fileName, const QString& extensions,
                                        const QString& defaultExtension, bool force);

private:
    const int desiredDataType_;
    Gq_MvModel* saveFileAsModel_ = nullptr;
    QList<Gq_MvNewFileData> newFiles_;
    QList<Gq_MvOpenFileData> openFiles_;
    QList<Gq_MvSaveFileAsData> saveFiles_;
    QList<Gq_MvModifiedFileData> modifiedFiles_;
};

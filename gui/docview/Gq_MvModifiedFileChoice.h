#pragma once

#include "gui/docview/Gq_MvDataCollector.h"

class QWidget;

// Which of the modified documents the user wants saved before they are closed, and whether to go on at all.
class DORVEL_API Gq_MvModifiedFileChoice {
public:
    Gq_MvModifiedFileChoice(bool continueWithOperation = true) : continues_(continueWithOperation) {}

    // Asks the user about the documents in the collector. A single document asks its own question and saves
    // itself at once, so it is listed as ignored. For several there is one dialog, and nothing is saved yet.
    static Gq_MvModifiedFileChoice getUsersChoice(Gq_MvDataCollector& collector, QWidget* parent);
    // Saves in order; false at the first that fails or is cancelled.
    static bool doSaveActions(const Gq_MvModifiedFileChoice& choice);

    bool continueWithOperation() const { return continues_; }
    void setContinueWithOperation(bool continues) { continues_ = continues; }

    void saveFile(Gq_MvModel* model, const QString& fileName) { toSave_.append({model, fileName}); }
    int getSaveFileCount() const { return static_cast<int>(toSave_.size()); }
    Gq_MvModifiedFileData getSaveFile(int index) const { return toSave_.value(index); }

    void ignoreFile(Gq_MvModel* model, const QString& fileName) { toIgnore_.append({model, fileName}); }
    int getIgnoreFileCount() const { return static_cast<int>(toIgnore_.size()); }
    Gq_MvModifiedFileData getIgnoreFile(int index) const { return toIgnore_.value(index); }

private:
    friend class Gq_MvApplication;
    friend class Gq_MvMainFrame;

    // Saves; then gives up the changes of the ignored documents, so that closing them asks no more.
    bool carryOut() const;

    QList<Gq_MvModifiedFileData> toSave_;
    QList<Gq_MvModifiedFileData> toIgnore_;
    bool continues_;
};

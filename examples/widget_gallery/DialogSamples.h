#pragma once

#include <QString>
#include <span>

class GalleryWindow;

// One entry of the menu Dialogs.
struct DialogSample {
    const char* command;
    const char* menuText;
    const char* statusText;
    // Runs the dialog, and answers what came of it.
    QString (*run)(GalleryWindow& window);
    const char* standardCommand = nullptr;  // one that does the same
    bool beginsGroup = false;
};

std::span<const DialogSample> dialogSamples();

// The dialogs with pages, from PagedSamples.cpp.
QString runPropertySheet(GalleryWindow& window);
QString runPlainWizard(GalleryWindow& window);
QString runWizardWithList(GalleryWindow& window);
QString runWizardWithHeadings(GalleryWindow& window);
QString runPrintPreview(GalleryWindow& window);

// An editor for parts lists, to show the toolkit's documents and views, its list view and its big table.
//
//     ./run parts_editor [FILE.parts]...
#include <QFileInfo>
#include <cstdio>
#include <string_view>

#include "examples/parts_editor/PartsEditor.h"
#include "gui/docview/Gq_MvApplication.h"

int main(int argc, char** argv) {
    const std::string_view word = argc > 1 ? argv[1] : "";
    if (word == "-h" || word == "--help") return std::puts("Usage: parts_editor [FILE.parts]...") < 0;
    Gq_MvApplication application(argc, argv);
    Gq_Application::setCmdArgs(argc, argv);
    application.setAppName("Parts Editor");

    PartsFactory factory;
    application.addFactory(&factory);
    PartsWindow window;

    // From the event loop, when the window is there and the recent files have been read.
    QTimer::singleShot(0, &window, [&] {
        for (const QString& argument : QCoreApplication::arguments().mid(1)) {
            // The whole path, since it goes among the recent files.
            const QString file = QFileInfo(argument).absoluteFilePath();
            if (!argument.startsWith('-') && !factory.getModel(file)) factory.openModelFile(file);
        }
        if (factory.getModelCount() == 0) factory.openModelFile({}, PartsList::Sample);
    });
    return Gq_Application::startup(&window);
}

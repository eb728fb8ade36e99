// ./run widget_gallery [-nosplash] shows every dialog and widget of the GUI toolkit.
#include <cstdio>
#include <string_view>

#include "examples/widget_gallery/Gallery.h"

int main(int argc, char** argv) {
    const std::string_view word = argc > 1 ? argv[1] : "";
    if (word == "-h" || word == "--help") return std::puts("Usage: widget_gallery [-nosplash]") < 0;
    GalleryApplication application(argc, argv);
    Gq_Application::setCmdArgs(argc, argv);
    GalleryWindow window;
    return Gq_Application::startup(&window);
}

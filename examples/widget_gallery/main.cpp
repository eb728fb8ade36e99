// ./run widget_gallery [-nosplash] shows every dialog and widget of the GUI toolkit.
#include "examples/widget_gallery/Gallery.h"

int main(int argc, char** argv) {
    GalleryApplication application(argc, argv);
    Gq_Application::setCmdArgs(argc, argv);
    GalleryWindow window;
    return Gq_Application::startup(&window);
}

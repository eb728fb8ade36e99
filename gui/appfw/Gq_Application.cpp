#include "gui/appfw/Gq_Application.h"

#include <QFileInfo>
#include <QWidget>
#include <clocale>
#include <thread>

#include "foundation/portability/Port_StartUp.h"

namespace {

const std::thread::id guiThread = std::this_thread::get_id();
Gq_Application* instance_ = nullptr;

}  // namespace

Gq_Application::Gq_Application(int& argc, char** argv) : QApplication(argc, argv) {
    std::setlocale(LC_NUMERIC, "C");
    instance_ = this;
    appName_ = QFileInfo(arguments().value(0)).completeBaseName();
}

Gq_Application::~Gq_Application() { instance_ = nullptr; }

Gq_Application* Gq_Application::getInstance() { return instance_; }

bool Gq_Application::isGuiThread() { return std::this_thread::get_id() == guiThread; }

# Qt is needed by gui/ and by the examples that stand on it, and by nothing else. They are left out with
# -DDORVEL_GUI=OFF, and are no part of the target `installation`, so that nobody waits for them unasked.
option(DORVEL_GUI "Build the GUI toolkit and its examples" ON)
add_custom_target(gui_installation)
add_dependencies(gui_installation installation_data)

if(DORVEL_GUI)
  find_package(Qt6 6.4 REQUIRED COMPONENTS Widgets PrintSupport Test)
  find_package(X11 REQUIRED)
endif()

# What nearly every source with widgets includes.
set(DORVEL_QT_HEADERS <QApplication> <QBoxLayout> <QDialog> <QIcon> <QKeyEvent> <QLabel> <QMainWindow> <QMenu>
  <QMessageBox> <QPainter> <QPointer> <QPushButton> <QStyleOption> <QTimer> <QToolButton> <QWidget>)

# The first line of a room that needs Qt. ./run knows a GUI program by this line in examples/NAME/CMakeLists.txt.
macro(dorvel_needs_gui)
  if(NOT DORVEL_GUI)
    return()
  endif()
  set(DORVEL_INSTALLATION gui_installation)
endmacro()

# AUTOMOC looks again only when a file that it knows has changed, and so would miss new ones in these targets.
function(dorvel_watch_for_moc)
  foreach(target IN LISTS ARGN)
    get_target_property(sources ${target} SOURCES)
    file(CONFIGURE OUTPUT ${target}.sources CONTENT "${sources}")
    set_property(TARGET ${target} APPEND PROPERTY AUTOGEN_TARGET_DEPENDS ${CMAKE_CURRENT_BINARY_DIR}/${target}.sources)
  endforeach()
endfunction()

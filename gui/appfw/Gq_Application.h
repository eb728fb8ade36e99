#pragma once

#include <QApplication>
#include <QPointer>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "platform/Export.h"

// The application object of a program that stands on the toolkit.
class DORVEL_API Gq_Application : public QApplication, public Gq_Initializable {
    Q_OBJECT

public:
    Gq_Application(int& argc, char** argv);
    ~Gq_Application() override;

    // Null while there is none.
    static Gq_Application* getInstance();
    // Whether the caller is the thread that has loaded the library. For any thread.
    static bool isGuiThread();

    // At first the name of the program's file without its last extension.
    virtual void setAppName(const QString& name) { appName_ = name; }
    virtual QString getAppName() const { return appName_; }

    void setMainWidget(QWidget* widget) { mainWidget_ = widget; }
    QWidget* mainWidget() const { return mainWidget_; }

private:
    QString appName_;
    QPointer<QWidget> mainWidget_;
};

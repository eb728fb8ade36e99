#pragma once

#include <QCoreApplication>
#include <QHash>
#include <QSet>
#include <map>
#include <memory>

#include "foundation/portability/text/Port_String.h"
#include "gui/appfw/basics/Gq_HostServices.h"
#include "platform/Export.h"

class Gq_HelpMap;
class QWidget;

// Shows help: looks a topic up in the map of a help file and starts a browser or a PDF reader on what it
// finds. A help file is the path of a map, or a name such as "tools" for data/helpmap/tools.map of the
// installation.
//
// What goes wrong is told to the user in a box, a missing map only once. For the GUI thread.
class DORVEL_API Gq_HelpManager {
    Q_DECLARE_TR_FUNCTIONS(Gq_HelpManager)

public:
    using String = Port::StringBase<char>;
    // The word in front of the topic in the map's keys: "topic", "index" or none.
    enum TopicPrefix : int { TopicPrefixTopic, TopicPrefixIndex, TopicPrefixNone };

    static Gq_HelpManager* getInstance();

    // True when a program was started. Where several documents match, the user chooses.
    bool showHelpTopic(const QString& helpFile, const QString& topic, TopicPrefix prefix = TopicPrefixTopic);
    bool showHelpContents(const QString& helpFile) { return showHelpTopic(helpFile, "contents"); }
    bool isHelpTopicAvailable(const QString& helpFile, const QString& topic,
                              TopicPrefix prefix = TopicPrefixTopic);
    // Whether the help file has been added or used.
    bool hasHelpFile(const QString& helpFile) const;
    // False when the help file has no map.
    bool addHelpFile(const QString& helpFile);
    // Adds a folder that is laid out like an installation, and is searched before it.
    void appendHelpFilePath(const QString& folder);

    // What F1 and Shift+F1 do for a widget and those inside it: show a topic, or call its slot, written with
    // SLOT().
    void setHelpForWidget(QWidget* widget, const String& helpFile, const String& topic);
    void setHelpForWidget(QWidget* widget, const char* slot);
    // Shows the help of the widget with the focus, or of the main widget; false when that has none.
    bool onF1Help();

    // A PDF viewer and a web browser are given as the command that starts them. "%1" in it is the place of
    // the document, which otherwise comes last. getPDFViewer and getWebBrowser answer the first of the four
    // below them that isn't empty.
    QString getPDFViewer();
    QString getPDFViewerFromRegistry();  // the user's setting
    QString getPDFViewerFromInstallation();
    QString getPDFViewerFromExtensionAssociation();
    QString getPDFViewerFromComputer();
    void writePDFViewerToRegistry(const QString& command);
    bool runPDFReader(const char* path);

    QString getWebBrowser();
    QString getWebBrowserFromRegistry();
    QString getWebBrowserFromInstallation() { return {}; }  // no installation brings a browser
    QString getWebBrowserFromExtensionAssociation();
    QString getWebBrowserFromComputer();
    void writeWebBrowserToRegistry(const QString& command);
    // Tries the browsers in turn until one starts.
    bool runWebBrowser(const char* url);
    // Shows the page in the Gq_IWebBrowserService of the program, or else as runWebBrowser does.
    bool openWebBrowser(const char* url);

    // Addresses of the maker's web services, in the user's language.
    QString GetRedirectUrl() const;
    QString getDorvelHomeUrl() const { return GetRedirectUrl() + "&topic=home"; }
    QString getDorvelSupportHomeUrl() const { return GetRedirectUrl() + "&topic=support"; }
    QString getDorvelAppNotesHomeUrl() const { return GetRedirectUrl() + "&topic=application+notes"; }
    QString getDorvelTivoroHomeUrl() const { return GetRedirectUrl() + "&topic=online+case"; }
    QString getDorvelUserForumUrl() const;
    // The address of the Japanese form of a message such as "ERROR:Utilities:42 - …"; empty for another text.
    String GetTranslationUrl(const String& message);
    // The address of the support search for an error or a warning; empty for another text.
    String GetSolvenoteUrl(const String& message);
    // "jp" chooses the Japanese support server.
    void SetSolvenoteLocale(const QString& locale);
    QString GetSolvenoteLocale();

private:
    struct HelpFile {
        String path;
        std::unique_ptr<Gq_HelpMap> map;
    };
    struct WidgetHelp {
        QString helpFile;
        QString topic;
        int slot = -1;
    };

    Gq_HelpManager();
    ~Gq_HelpManager();

    // These two warn, and answer null, when there is no map.
    HelpFile* findHelpFile(const QString& helpFile);
    Gq_HelpMap* getHelpMap(const QString& helpFile);
    void warnMissingHelpFile(const QString& helpFile);
    bool showLocalPage(const QString& path);
    void setWidgetHelp(QWidget* widget, const WidgetHelp& help);
    bool showWidgetHelp(QWidget* widget);

    std::map<QString, HelpFile> helpFiles_;
    QSet<QString> warnedFiles_;
    QHash<const QObject*, WidgetHelp> widgetHelp_;
    bool debug_;
    bool hearsShiftF1_ = false;
};

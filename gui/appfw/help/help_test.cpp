/*
 * Tests help from the map file to the program that is started. The Help fixture points PATH at a
 * folder of its own and enters recorders as browser and reader, so a test triggers help and then
 * compares the arguments that arrived. Maps and documents are written into the test's folder, and
 * message boxes and dialogs are announced before the call that brings them up. Settings, PATH, the
 * current folder and registered services are shared by the process, so changes to the last three
 * are undone where they are made.
 */
#include <QDir>
#include <QLineEdit>
#include <QListWidget>
#include <QScopeGuard>
#include <QTest>
#include <QTextDocument>

#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "gui/appfw/Gq_MainFrame.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/help/detail/Gq_HelpMap.h"
#include "gui/appfw/help/detail/OutsidePrograms.h"
#include "gui/testing/GuiTest.h"
#include "tests/support/TestMessages.h"

using namespace gui::test;

namespace {

Gq_HelpManager& help() { return *Gq_HelpManager::getInstance(); }

TEST(HelpCommands, AreSplitFirstSoThatTheDocumentIsOneArgument) {
    // The document a "b" %1 holds a blank, quotes and the placeholder itself, so splitting or
    // replacing once too often would show. In the second case only the first "%1" is filled and
    // the later one stays. The last two have no program to start, and so give an empty list.
    const std::pair<const char*, QStringList> cases[] = {
        {"  view  -n ", {"view", "-n", "a \"b\" %1"}},
        {"view --file=%1# %1", {"view", "--file=a \"b\" %1#", "%1"}},
        {R"("/my apps/view" "" "%1")", {"/my apps/view", "", "a \"b\" %1"}},
        {R"("a\"b"c\d" x"y "")", {"a\"bc\\d", "x\"y", "a \"b\" %1"}},
        {"\"never closed", {"never closed", "a \"b\" %1"}},
        {"%1 -x", {}},
        {" ", {}},
    };
    for (const auto& [command, arguments] : cases)
        EXPECT_EQ(gui::commandFor(command, "a \"b\" %1"), arguments) << command;
}

// No program of the machine is found; the browser and the reader are recorders.
class Help : public GuiTest {
protected:
    void SetUp() override {
        GuiTest::SetUp();
        // The "." stands first so that a test can show that relative folders of PATH are passed
        // over.
        qputenv("PATH", (".:" + pathOf("bin")).toUtf8());
        help().writeWebBrowserToRegistry(browser.command());
        // The placeholder inside an argument shows that the path is put in there and not added at
        // the end.
        help().writePDFViewerToRegistry(reader.command() + " --open=%1");
    }
    // The members still exist while a destructor's body runs, so path_ can be used here.
    ~Help() override { qputenv("PATH", path_); }

    QStringList targets(const Gq_HelpMap::Found& found) const {
        QStringList locations;
        // Without the test folder's own path, the expected places are the same on each run.
        for (const auto& target : found.targets)
            locations << Gq_String::convert(target.location).remove(pathOf(""));
        return locations;
    }

    // The blank in the name checks that a command can carry such a path as one word.
    const Recorder browser{*this, "my browser"};
    const Recorder reader{*this, "reader"};

private:
    // Initialised when the fixture is constructed, hence before SetUp changes the variable.
    QByteArray path_ = qgetenv("PATH");
};

TEST_F(Help, MapsAreReadWithTheirIncludesAndTheFirstSectionOfAKeyHolds) {
    help().appendHelpFilePath(pathOf("extra"));
    // Includes main.map, which is being read at that moment, and repeats [topic early]. Neither an
    // endless loop nor a second file "late" may come of it.
    writeFile("extra/data/helpmap/shared.map",
              "#include main\n[topic early]\nfile=late\n[topic shared]\ntype=url\nfile=s\n");
    // The include stands inside [topic early], so the "a=b" after it must still land in that
    // section. In [topic long], "title=" and 2042 letters make 2048 characters before
    // "file=wrong", all on one line; a reader that cut the line there would take the rest for a
    // statement.
    const QString main =
        writeFile("extra/data/helpmap/main.map",
                  "file = before any section\n"
                  "[topic early]\r\n type = URL\n#include shared\n# only a comment\n#nospace\nfile = a=b \n"
                  "[ topic   two \t words ]\ntype=url\nfile=\n=file\nfiles = c\nfile=second\n"
                  "[topic long]\ntype=url\ntitle=" +
                      QByteArray(2042, 'x') +
                      "file=wrong\nfile=right\n"
                      "[bare]\ntype=url\nfile=b1\nfile=b2\n"
                      "[errors topic_not_found]\ntype=url\nfile=e\n");
    const Port::TestMessages messages;
    Gq_HelpMap map;
    ASSERT_TRUE(map.readFile(Gq_String::convert(main)));
    EXPECT_THAT(messages.text(), testing::HasSubstr("include statement #nospace does not have space"));

    // "two   words" gives "c" alone, since a topic keeps its first target and "files" counts as
    // "file". "Early" finds nothing, because keys keep their case and this map has no fallback for
    // topics.
    const std::pair<const char*, QStringList> topics[] = {
        {"early", {"a=b"}}, {"shared", {"s"}}, {"two   words", {"c"}}, {"long", {"right"}}, {"Early", {}}};
    for (const auto& [topic, found] : topics) EXPECT_EQ(targets(map.lookupTopic(topic)), found) << topic;
    // No [index bare] exists, so the lookup goes on to [bare], and here both files are kept.
    EXPECT_EQ(targets(map.lookupIndex("bare")), (QStringList{"b1", "b2"}));
    EXPECT_EQ(targets(map.lookupAny("errors 42")), QStringList{"e"});
    EXPECT_TRUE(help().isHelpTopicAvailable("main.chm", "errors 42", Gq_HelpManager::TopicPrefixNone));
    // Being available is stricter than being found: the index lookup above falls back on [bare],
    // but the question about the index asks for its own section.
    EXPECT_FALSE(help().isHelpTopicAvailable("main", "bare", Gq_HelpManager::TopicPrefixIndex));
}

TEST_F(Help, DocumentsComeFromTheInstallationTheMapsFolderOrTheWeb) {
    help().appendHelpFilePath(pathOf("extra"));
    writeFile("extra/doc/usenglish/installed.html", "");
    writeFile("beside.html", "");
    // One document that isn't on the machine, one in the installation's folder and one beside the
    // map. The second has two '#', of which the last begins the anchor.
    const QByteArray section = "[a]\nfile=remote.html#r\nfile=installed.html#x#i\nfile=beside.html#b\n";
    Gq_HelpMap plain, own;
    plain.readFile(Gq_String::convert(writeFile("plain.map", section)));
    own.readFile(Gq_String::convert(writeFile("own.map", section + "[prefix helpurl]\nfile=own:")));
    EXPECT_EQ(targets(plain.lookupAny("a")),
              (QStringList{"https://docs.dorvel.example/documents/dorvel10/remote.html#r",
                           "/extra/doc/usenglish/installed.html#i", "/beside.html#b"}));
    EXPECT_EQ(plain.lookupAny("a").targets[2].kind, Gq_HelpMap::Kind::Page);
    // The map's own [prefix helpurl] replaces the built-in address.
    EXPECT_EQ(targets(own.lookupAny("a")).first(), "own:remote.html#r");

    // Written after both maps were read, yet it takes effect, as the preference is asked at each
    // lookup. The document beside the map now comes from the web, and the user's "mine:" beats the
    // map's "own:".
    Gq_Settings("Gq").writeEntry("AlwayOnWeb", true);
    Gq_Settings("Gq").writeEntry("HelpUrlPrefix", "mine:");
    EXPECT_EQ(targets(own.lookupAny("a")).last(), "mine:beside.html#b");
}

TEST_F(Help, EachKindOfTargetGoesToItsProgramAsOneArgument) {
    // '%', '#' and '?' have a meaning in addresses, so a path put into one without encoding would
    // come out as another file.
    const QString folder = "100%25 c#?/";
    const QString page = writeFile(folder + "a b.html", ""),
                  manual = writeFile(folder + "the manual.pdf", "");
    const QString compiled = writeFile(folder + "book/page.html", "");
    writeFile(folder + "book/TOC.HHC", "");
    const QString map = writeFile(
        folder + "kinds.map",
        "[topic contents]\nfile=a b.html#top\n[topic web]\ntype=url\nfile=https://dorvel.example/\" -x `id`\n"
        "[topic pdf]\ntype=Acrobat\nfile=the manual.pdf#page=3\n[topic book]\nfile=book/page.html\n");
    EXPECT_TRUE(help().showHelpContents(QDir::current().relativeFilePath(map)));
    // Had the browser received more than one argument, the '|' between them would spoil the
    // address and the comparison.
    const QUrl opened(browser.nextArguments().join('|'), QUrl::StrictMode);
    EXPECT_EQ(QDir::cleanPath(opened.toLocalFile()), page);
    EXPECT_EQ(opened.fragment(), "top");
    EXPECT_TRUE(help().showHelpTopic(map, "web"));
    // Quotes, an option and backquotes reach the browser unchanged within a single argument.
    EXPECT_EQ(browser.nextArguments(), QStringList{"https://dorvel.example/\" -x `id`"});
    EXPECT_TRUE(help().showHelpTopic(map, "pdf"));
    // The anchor "#page=3" is gone, since the reader is given a file.
    EXPECT_EQ(reader.nextArguments(), QStringList{"--open=" + manual});

    EXPECT_TRUE(help().showHelpTopic(map, "book"));
    EXPECT_EQ(browser.nextArguments(), QStringList{QUrl::fromLocalFile(compiled).toEncoded()});
    // Once this program exists in the PATH folder's subfolder, the same topic goes to it instead
    // of the browser, as a plain path and no longer as an address.
    const Recorder viewer(*this, "bin/unwrapped/kemhelpviewer");
    EXPECT_TRUE(help().showHelpTopic(map, "book"));
    EXPECT_EQ(viewer.nextArguments(), (QStringList{"-existing", compiled}));
}

TEST_F(Help, TheUserChoosesAmongSeveralDocuments) {
    const QString map =
        writeFile("m.map", "[index cable]\ntype=url\nfile=u1\ntitle=One\nfile=u2\ntitle=Two\nfile=u3\n");
    // Announced beforehand, because showHelpTopic returns only after the user has chosen.
    expectDialog([](QDialog& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "Topics Found");
        auto& list = child<QListWidget>(dialog, "listBox");
        // Three files but two titles: the list shows the two that have a title.
        EXPECT_EQ(list.count(), 2);
        QTest::keyClick(&list, Qt::Key_Down);
        clickButton(dialog, "OK");
    });
    EXPECT_TRUE(help().showHelpTopic(map, "cable", Gq_HelpManager::TopicPrefixIndex));
    // One step down from the first row leads to the second title, and with it to the second file.
    EXPECT_EQ(browser.nextArguments(), QStringList{"u2"});
    expectDialog([](QDialog& dialog) { clickButton(dialog, "Cancel"); });
    EXPECT_FALSE(help().showHelpTopic(map, "cable", Gq_HelpManager::TopicPrefixIndex));
}

TEST_F(Help, AMissingOrBrokenMapIsToldOfAndOutsideTextStaysText) {
    const Port::TestMessages messages;
    // A bare name, a full path to nothing, a folder and a device, none of which may be read as a
    // map.
    for (const QString& file :
         {QString("absent"), pathOf("absent.map"), pathOf("") + '/', QString("/dev/zero")}) {
        // One box for two calls: both return false, but the user is told of the same map once.
        expectBox();
        EXPECT_FALSE(help().showHelpContents(file));
        EXPECT_FALSE(help().showHelpContents(file));
        EXPECT_TRUE(
            boxes.last().text.startsWith(file + ": The help file for this package was not installed"));
    }
    EXPECT_THAT(messages.text(), testing::HasSubstr("Cannot read file"));

    expectBox();
    EXPECT_FALSE(help().showHelpTopic(
        writeFile("noise.map", QByteArray("[\n[]\n=\n\0\xff[x\ntype==\n[y]\ntype==\n#", 30)),
        "<img src=x>%1"));
    // Reading the box's text back as rich text shows what the user sees. A tag in the topic must
    // come out as letters, and its "%1" must not be filled in.
    QTextDocument shown;
    shown.setHtml(boxes.last().text);
    EXPECT_EQ(shown.toPlainText().simplified(), "Help not found for [topic <img src=x>%1]");
}

TEST_F(Help, BrowsersAreTriedInTurnAndFailuresListed) {
    help().writeWebBrowserToRegistry("gone --new");
    // The current folder is set to the one with this recorder below. Were it found through the "."
    // in PATH, runWebBrowser would succeed and the box would not appear.
    const Recorder planted(*this, "xdg-open");  // in the current folder, which PATH names
    const QString before = QDir::currentPath();
    QDir::setCurrent(pathOf(""));
    expectBox();
    EXPECT_FALSE(help().runWebBrowser("u:%1\n"));
    QDir::setCurrent(before);
    // The newline has left the address and its "%1" is still there. The last source adds no line
    // of its own, having no text for a missing program.
    EXPECT_EQ(boxes.last().text,
              "gone --new u:%1: failed.\nSystem default browser not set. Trying another browser.\n"
              "Failed to launch Web Browser for URL u:%1.\nPlease install a web browser as system default "
              "browser.\n");

    // The order matters: xdg-open is tried before x-www-browser, so the latter has to be checked
    // while the former isn't installed.
    for (const char* name : {"bin/x-www-browser", "bin/xdg-open"}) {
        const Recorder installed(*this, name);
        EXPECT_TRUE(help().runWebBrowser(name));
        EXPECT_EQ(installed.nextArguments(), QStringList{name});
    }
    expectBox();
    // The dash comes to the front only once the newline is removed, and the address must still be
    // refused.
    EXPECT_FALSE(help().runWebBrowser("\n--remote-debugging"));
}

TEST_F(Help, AMissingReaderIsToldOf) {
    help().writePDFViewerToRegistry("");
    // A bare name can't come from the search of PATH, which gives full paths; it is the
    // installation's value. As no such program is in the PATH folder, starting it fails and the
    // box appears.
    EXPECT_EQ(help().getPDFViewer(), "xdg-open");
    expectBox();
    EXPECT_FALSE(help().runPDFReader("a.pdf"));
    EXPECT_EQ(boxes.last().text, "Could not find a PDF reader.");
}

TEST_F(Help, TheProgramsOwnBrowserServiceComesFirst) {
    struct Service final : CommonI::TComponent<Gq_IWebBrowserService> {
        void openUrl(const Gq_HelpManager::String& address, const Gq_HelpManager::String& title) override {
            seen = address + title;
        }
        Gq_HelpManager::String seen;
    };
    const auto service = CommonI::RefCountPtr<Service>::Adopt(new Service);
    CitP::InstanceTable::RegisterInstance(Gq_WebBrowserServiceId, service.get());
    EXPECT_TRUE(help().openWebBrowser("u"));
    // The address is handed over as the title too, hence "u" twice.
    EXPECT_EQ(service->seen, "uu");
    // Takes the service out again, so that the next call and later tests get the browser.
    CitP::InstanceTable::RegisterInstance(Gq_WebBrowserServiceId, nullptr);
    EXPECT_TRUE(help().openWebBrowser("v"));
    EXPECT_EQ(browser.nextArguments(), QStringList{"v"});
}

TEST_F(Help, F1AsksTheFocusWidgetThenItsAncestorsThenTheContents) {
    const QString map = writeFile(
        "w.map", "[topic contents]\ntype=url\nfile=contents\n[topic panel]\ntype=url\nfile=panel\n");
    Gq_Application::getInstance()->setHelpFileName(map);
    // The application object outlives the test, so its help file name is cleared on each way out.
    const auto restore = qScopeGuard([] { Gq_Application::getInstance()->setHelpFileName({}); });
    Gq_MainFrame window;
    window.setCentralWidget(new QWidget);
    auto* const field = new QLineEdit("text", window.centralWidget());
    showActive(window);
    field->setFocus();

    // Neither the field nor a widget around it has a topic yet, so the contents are shown.
    press(window, "F1");
    EXPECT_EQ(browser.nextArguments(), QStringList{"contents"});
    // Set on the parent while the focus stays in the field: the search has to climb one step.
    help().setHelpForWidget(window.centralWidget(), Gq_String::convert(map), "panel");
    press(window, "F1");
    EXPECT_EQ(browser.nextArguments(), QStringList{"panel"});
    // Help for a widget may also be a slot. Here it is the field's own clear(), so the emptied
    // text proves that the click called it.
    help().setHelpForWidget(field, SLOT(clear()));
    Gq_CmdManager::getInstance()->enterShiftF1Mode();
    click(*field);
    EXPECT_EQ(field->text(), "");
}

TEST_F(Help, AddressesCarryTheReleaseAndTheEncodedMessage) {
    EXPECT_TRUE(help().getDorvelUserForumUrl().contains(
        QRegularExpression(R"(/documents/redirect\?locale=..&topic=forum\+Pelorin$)")));
    // The class is written in small letters and the number is taken from between the colon and the
    // dash. Without a number, as below, there is no address.
    EXPECT_EQ(
        help().GetTranslationUrl("ERROR:NetDb:42 - x"),
        "https://japan.dorvel.example/messages/translate?message_class=netdb&message_num=42&sw_ver=12_1");
    EXPECT_EQ(help().GetTranslationUrl("ERROR:NetDb - x"), "");

    help().SetSolvenoteLocale("jp");
    EXPECT_EQ(
        help().GetSolvenoteUrl("WARNING:%20 a&b[`]"),
        "https://japan.support.dorvel.example/support/search?E=12.1&B=12.1&T=WARNING:%2520%20a%26b%5B%60%5D");
    for (const char* other : {"ERROR:x", "error: long", "INFO: long"})
        EXPECT_EQ(help().GetSolvenoteUrl(other), "");
    // A long message is cut so that the whole address, not just the message, has 450 characters.
    EXPECT_EQ(help().GetSolvenoteUrl("ERROR:" + std::string(600, 'x')).size(), 450u);
}

}  // namespace

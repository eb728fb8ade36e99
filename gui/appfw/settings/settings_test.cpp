/*
 * Tests the settings stores, the recent file list, the show choice and the widget placement,
 * mostly by writing through one call and reading through another. The tests on GuiSettings go
 * through the file that QSettings("Dorvel") names, so some of them look at that file directly,
 * damage it or put a directory in its place. The WidgetPlacement tests work on texts and
 * rectangles alone.
 */
#include <QDir>
#include <QSettings>

#include "gui/appfw/settings/Gq_Settings.h"
#include "gui/appfw/settings/Gq_WidgetState.h"
#include "gui/testing/GuiTest.h"
#include "tests/support/TestDisk.h"

using namespace gui::test;

namespace {

using GuiSettings = GuiTest;

QStringList entriesOf(const Gq_RecentFileList& list) { return {list.begin(), list.end()}; }

TEST_F(GuiSettings, StoresKeepTheirEntriesInTheirScope) {
    // With the first flag set, a scope is product, 12.1 and name, and 12.1 stays even where the
    // last flag is false, as in the second case. Without it the scope begins at Common, and the
    // name and 12.1 follow only when the second and third flags ask for them.
    const std::pair<Gq_Settings, const char*> cases[] = {
        {Gq_Settings(), "Pelorin/12.1/Viewer"},
        {Gq_Settings("Gq", true, true, false), "Pelorin/12.1/Gq"},
        {Gq_Settings(nullptr, true, false, true), "Pelorin/12.1/Common"},
        {Gq_Settings("Tool", false, true, true), "Common/Tool/12.1"},
        {Gq_Settings("Tool", false, true, false), "Common/Tool"},
        {Gq_Settings("Tool", false, false, true), "Common/12.1"},
        {Gq_Settings("Tool", false, false, false), "Common"},
        {Gq_Settings(Gq_Settings::SotrakProduct, "Tool", true, true, true), "Sotrak/12.1/Tool"},
        {Gq_Settings(Gq_Settings::Product(9), "Tool", true, true, true), "Kem/12.1/Tool"},
    };
    for (auto [store, scope] : cases) {
        QSettings file("Dorvel");
        // Emptied for each case, so that the one key found afterwards is the one this store has
        // just written.
        file.clear();
        EXPECT_TRUE(store.writeEntry("a/b", 1));
        EXPECT_EQ(file.allKeys(), QStringList{QString(scope) + "/a/b"});
    }
}

TEST_F(GuiSettings, ReadsGiveTheDefaultForWhatIsMissingOrOfAnotherKind) {
    Gq_Settings store;
    // The comma and the @ have meanings of their own in Qt's INI format, so this text shows that
    // they come back unchanged.
    store.writeEntry("text", "a, @b");
    store.writeEntry("number", -7);
    store.writeEntry("real", 0.25);
    store.writeEntry("flag", true);
    EXPECT_EQ(store.readEntry("text"), "a, @b");
    EXPECT_EQ(store.readNumEntry("number"), -7);
    EXPECT_EQ(store.readDoubleEntry("real"), 0.25);
    EXPECT_TRUE(store.readBoolEntry("flag"));

    // These start as true, so a false can only come from the read itself.
    bool numberOk = true, realOk = true, flagOk = true, textOk = true;
    EXPECT_EQ(store.readNumEntry("text", 3, &numberOk), 3);
    EXPECT_EQ(store.readDoubleEntry("text", 1.5, &realOk), 1.5);
    EXPECT_FALSE(store.readBoolEntry("text", false, &flagOk));
    // The key differs from the stored one in case alone, and counts as missing.
    EXPECT_EQ(store.readEntry("Text", "none", &textOk), "none");
    EXPECT_FALSE(numberOk || realOk || flagOk || textOk);
}

TEST_F(GuiSettings, RemovingAnEntryLeavesAllOthers) {
    Gq_Settings store;
    // Here a is an entry and also the scope of others. QSettings::remove("a") would take those
    // along, so removeEntry has to spare them.
    for (const char* key : {"a", "a/b", "a/c/d"}) store.writeEntry(key, 1);
    EXPECT_FALSE(store.removeEntry(""));
    EXPECT_TRUE(store.removeEntry("a"));
    EXPECT_EQ(store.entryList(""), QStringList());
    EXPECT_EQ(store.entryList("a"), QStringList{"b"});
    EXPECT_EQ(store.subkeyList("a"), QStringList{"c"});
}

TEST_F(GuiSettings, ADamagedFileIsReadAsFarAsItGoesAndCanBeWritten) {
    QFile file(QSettings("Dorvel").fileName());
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    // Qt reads the unquoted a,b as a list of two, which readEntry has to join into one text again.
    // The odd entry gives no number, hence the default 5, and the broken lines after it must not
    // prevent a later write.
    file.write(
        "[Pelorin]\n12.1\\Viewer\\list=a,b\n12.1\\Viewer\\odd=@Variant(\xff\x01)\n[broken\n\xfe\xfe\n");
    file.close();

    Gq_Settings store;
    EXPECT_EQ(store.readEntry("list"), "a,b");
    EXPECT_EQ(store.readNumEntry("odd", 5), 5);
    EXPECT_TRUE(store.writeEntry("new", 6));
    EXPECT_EQ(store.readNumEntry("new"), 6);
}

TEST_F(GuiSettings, AWriteThatDoesNotReachTheFileIsAFailure) {
    const QString path = QSettings("Dorvel").fileName();
    QFile::remove(path);
    // A directory under the file's own name keeps the file from being written, whatever rights the
    // test runs with.
    ASSERT_TRUE(QDir().mkpath(path));
    EXPECT_FALSE(Gq_Settings().writeEntry("key", 1));
    QDir().rmdir(path);
}

TEST_F(GuiSettings, AFullDiskLeavesTheOldFile) {
    const QString text(300, 'a');
    Gq_Settings store;
    for (int i = 0; i < 20; ++i) EXPECT_TRUE(store.writeEntry(QString("key%1").arg(i), text));
    QFile file(QSettings("Dorvel").fileName());
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray content = file.readAll();
    // The room is what the new entry may use. Its key is written as 12.1\Viewer\one%20more= and
    // takes 23 bytes, so with 300 letters and a line end the smaller entry needs 324, and even 320
    // cuts it off.
    for (const qint64 room : {0, 5, 200, 320}) {
        const platform::FullDisk full(content.size() + room);
        EXPECT_FALSE(store.writeEntry("one more", text)) << room;
        EXPECT_FALSE(store.writeEntry("another", text + text)) << room;
    }
    // Opened again by its path, since the old handle would go on showing the old content if
    // another file had been moved into place.
    file.close();
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    EXPECT_EQ(file.readAll(), content);
    EXPECT_EQ(store.readEntry("one more", "none"), "none");
    // Drafts and the lock lie beside the settings file during a change, so a single entry shows
    // that the failed writes left none behind.
    EXPECT_EQ(QFileInfo(file).dir().entryList(QDir::Files | QDir::Dirs | QDir::NoDotAndDotDot).size(), 1);
}

TEST_F(GuiSettings, RecentFilesAreEachListedOnceTheNewestFirst) {
    Gq_RecentFileList list;
    // Four names are kept. After /e the list is /e /d /c /b; then /sub/../b is reduced to /b and
    // moves to the front, and /./B becomes /B, which differs by its case and pushes /c out.
    for (const char* name : {"/a", "/b", "/c", "/d", "/e", "/sub/../b", "/./B"}) list.push_front(name);
    EXPECT_EQ(entriesOf(list), (QStringList{"/B", "/b", "/e", "/d"}));
    // A full list gives up its front entry, here /B, for a new one at the back.
    list.push_back("c:\\files\\a.txt");
    EXPECT_EQ(entriesOf(list), (QStringList{"/b", "/e", "/d", "C:/files/a.txt"}));
    EXPECT_EQ(list.at(4), list.end());

    list.set_capacity(2);
    // The argument comes from the list itself, which now holds /b /e, and has to survive being
    // moved to the front.
    list.push_front(*list.at(1));
    EXPECT_EQ(entriesOf(list), (QStringList{"/e", "/b"}));
    list.push_front("sub/../here");
    EXPECT_TRUE(list.contains(QDir::current().filePath("here")));
    list.remove("here");
    EXPECT_EQ(entriesOf(list), QStringList{"/e"});
    list.set_capacity(0);
    list.push_front("/a");
    EXPECT_EQ(list.size(), 0u);
}

TEST_F(GuiSettings, RecentFilesAreStoredAsNumberedEntries) {
    Gq_Settings store;
    // Sorted as text, 10 would come before 2; the list goes by the number. Six entries also raise
    // the capacity above the usual four.
    for (const int number : {10, 9, 1, 2, 30, 7})
        store.writeEntry(QString("R/file%1").arg(number), QString("/%1").arg(number));
    store.writeEntry("R/Other", "");
    Gq_RecentFileList list = store.readRecentFileListEntry("R");
    EXPECT_EQ(entriesOf(list), (QStringList{"/1", "/2", "/7", "/9", "/10", "/30"}));
    EXPECT_EQ(list.capacity(), 6u);

    list.set_capacity(2);
    EXPECT_TRUE(store.writeEntry("R", list));
    // Writing two files removes the other numbered entries, but not Other, which isn't one of
    // them.
    EXPECT_EQ(store.entryList("R"), (QStringList{"File1", "File2", "Other"}));
}

TEST_F(GuiSettings, ShowChoicesAreStoredAsOneOfTwoWords) {
    Gq_Settings store;
    EXPECT_EQ(store.readShowChoiceEntry("notice").getValue(false), Gq_ShowChoice::Unknown);
    // A value outside the enumeration is written as Show.
    store.writeEntry("notice", Gq_ShowChoice(Gq_ShowChoice::Value(7)));
    EXPECT_EQ(store.readEntry("notice"), "Show");
    store.writeEntry("notice", "dONTsHOW");
    EXPECT_EQ(store.readShowChoiceEntry("notice").getValue(true), Gq_ShowChoice::DontShow);
    EXPECT_EQ(Gq_ShowChoice::decode("Don't Show").getValue(false), Gq_ShowChoice::Unknown);
    EXPECT_EQ(Gq_ShowChoice::decode(nullptr).getValue(false), Gq_ShowChoice::Unknown);
    EXPECT_EQ(Gq_ShowChoice::decodeFromLocalizedString("don't show").getValue(false),
              Gq_ShowChoice::DontShow);
}

TEST(WidgetPlacement, ReadsOnlyItsOwnTextForm) {
    // The refused texts have a number too few, a number too many, an unknown type word, a part
    // that is no number, and 4294967295, which doesn't fit an int.
    const std::pair<const char*, const char*> cases[] = {
        {"toplevel,maximized,-4,-4,1288,938", "toplevel,maximized,-4,-4,1288,938"},
        {"Dialog,HIDDEN,10,20,300,200", "dialog,hidden,10,20,300,200"},
        {"toplevel,normal,1,2,3", ""},
        {"toplevel,normal,1,2,3,4,5", ""},
        {"window,normal,1,2,3,4", ""},
        {"other,normal,1,2,x,4", ""},
        {"other,normal,1,2,3,4294967295", ""},
    };
    for (const auto& [text, again] : cases)
        EXPECT_EQ(Gq_WidgetPlacement(QString(text)).encode(), again) << text;
    EXPECT_EQ(Gq_WidgetPlacement(Gq_WidgetPlacement::Type(7), Gq_WidgetPlacement::VisualState(-9), {}, {1, 1})
                  .encode(),
              "other,normal,0,0,1,1");
}

TEST(WidgetPlacement, BringsWindowsWithinReach) {
    const QList<QRect> one{{0, 0, 1280, 1024}};
    const QList<QRect> two{{0, 0, 1280, 1024}, {1280, 0, 1280, 1024}};
    const QList<QRect> uneven{{0, 0, 1280, 1024}, {1280, 0, 800, 600}};
    // Two screens make a desktop 2560 wide. At 2540 only 20 columns of the window show, so it goes
    // to the corner; at 2530 there are 30 and it stays. At -380 and -370 the same counts hold for
    // its right part. In the uneven case 1500,700 lies below the second screen, which is 600 high.
    const struct {
        QList<QRect> screens;
        QPoint pos;
        QSize size;
        QRect fitted;
    } cases[] = {
        {one, {1270, 10}, {400, 300}, {1270, 10, 400, 300}},
        {one, {1280, 10}, {1600, 1200}, {0, 0, 1280, 1024}},
        {two, {2540, 100}, {400, 300}, {0, 0, 400, 300}},
        {two, {2530, 100}, {400, 300}, {2530, 100, 400, 300}},
        {two, {-380, 100}, {400, 300}, {0, 0, 400, 300}},
        {two, {-370, 100}, {400, 300}, {-370, 100, 400, 300}},
        {two, {100, -5}, {400, 300}, {0, 0, 400, 300}},
        {two, {INT_MAX, INT_MAX}, {INT_MAX, INT_MAX}, {0, 0, 2560, 1024}},
        {uneven, {1500, 700}, {400, 300}, {0, 0, 400, 300}},
    };
    // Bound as copies, because fitToScreens writes its result into pos and size.
    for (auto [screens, pos, size, fitted] : cases) {
        gui::fitToScreens(pos, size, screens);
        EXPECT_EQ(QRect(pos, size), fitted);
    }
}

TEST_F(GuiSettings, AWindowComesBackWhereItWasAndUsable) {
    Gq_Settings store;
    QWidget first;
    first.move(30, 40);
    first.resize(200, 100);
    EXPECT_TRUE(Gq_WidgetState::saveWidgetPlacement(&first, &store, "place"));
    EXPECT_EQ(store.readEntry("place"), "toplevel,hidden,30,40,200,100");

    // The dialog case is moved as well, because restoring goes by the type of the live window. The
    // size 0,-7 is unusable, so the window keeps its 111 by 222 and takes only the position.
    const std::pair<const char*, QRect> cases[] = {
        {"toplevel,hidden,30,40,200,100", {30, 40, 200, 100}},
        {"toplevel,minimized,9000,9000,200,100", {0, 0, 200, 100}},
        {"dialog,normal,9000,9000,200,100", {0, 0, 200, 100}},
        {"toplevel,normal,30,40,0,-7", {30, 40, 111, 222}},
    };
    for (const auto& [text, place] : cases) {
        store.writeEntry("place", text);
        QWidget window;
        window.resize(111, 222);
        EXPECT_TRUE(Gq_WidgetState::restoreWidgetPlacement(&window, &store, "place", true));
        EXPECT_EQ(QRect(window.pos(), window.size()), place) << text;
        EXPECT_EQ(Gq_WidgetPlacement(&window).getVisualState(), Gq_WidgetPlacement::Normal);
    }
    store.writeEntry("place", "nonsense");
    EXPECT_FALSE(Gq_WidgetState::restoreWidgetPlacement(&first, &store, "place", true));
    EXPECT_FALSE(first.isVisible());
}

}  // namespace

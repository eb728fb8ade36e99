/*
 * Drives a visible header of three 88-pixel sections by calls, mouse and keys, and compares its
 * sizes, order and signals. The fixture turns each signal into an entry in one text log, and
 * takeLog hands that log over and empties it, so an expectation covers what came since the last
 * one. Steps within a test build on the state that the earlier ones left, so their order matters.
 */
#include "gui/listview/Gq_Header.h"

#include <QAbstractItemModelTester>
#include <QHeaderView>
#include <QScopedValueRollback>
#include <QTest>

#include "gui/testing/GuiTest.h"

namespace {

using namespace gui::test;

class Header : public GuiTest {
protected:
    void SetUp() override {
        GuiTest::SetUp();
        header = std::make_unique<Gq_Header>(3);
        header->resize(400, 24);
        showActive(*header);
        // The header owns the tester, which watches the inner model for as long as the header
        // lives.
        new QAbstractItemModelTester(header->findChild<QHeaderView*>()->model(), header.get());
        listen(&Gq_Header::pressed, "pressed");
        listen(&Gq_Header::released, "released");
        listen(&Gq_Header::clicked, "clicked");
        listen(&Gq_Header::sectionClicked, "index");
        listen(&Gq_Header::sizeChange, "size");
        listen(&Gq_Header::moved, "moved");
        listen(&Gq_Header::indexChange, "order");
        listen(&Gq_Header::sectionHandleDoubleClicked, "grip");
    }

    template <class... Numbers>
    void listen(void (Gq_Header::*signal)(Numbers...), QString name) {
        QObject::connect(header.get(), signal, [=, this](Numbers... numbers) {
            // The fold appends each argument, so moved(0, 3) is logged as "moved 0 3".
            log << (name + ... + QString(" %1").arg(numbers));
        });
    }
    QString takeLog() { return std::exchange(log, {}).join(", "); }

    void pull(std::initializer_list<int> way) {
        QTest::mousePress(header->windowHandle(), Qt::LeftButton, {}, {*way.begin(), 10});
        // The way starts at the press itself, so the first move covers no distance.
        for (const int x : way) QTest::mouseMove(header->windowHandle(), {x, 10});
        QTest::mouseRelease(header->windowHandle(), Qt::LeftButton, {}, {*std::rbegin(way), 10});
    }
    QList<int> sizes() const {
        return {header->sectionSize(0), header->sectionSize(1), header->sectionSize(2)};
    }

    std::unique_ptr<Gq_Header> header;
    QStringList log;
};

TEST_F(Header, KeepsSectionsApartFromTheirPlaces) {
    EXPECT_EQ(header->addLabel("last", 30), 3);
    header->moveSection(0, 3);
    EXPECT_EQ(header->mapToIndex(0), 2);
    EXPECT_EQ(header->sectionPos(0), 176);
    EXPECT_EQ(header->sectionAt(88), 2);
    // The sections end at 3 * 88 + 30 = 294, and that position still counts as the last one.
    EXPECT_EQ(header->sectionAt(295), -1);
    EXPECT_EQ(header->mapToSection(4), -1);
    EXPECT_EQ(header->sectionSize(4), 0);

    header->removeLabel(1);
    header->setOrientation(Qt::Vertical);
    // The order 1, 2, 0, 3 lost section 1, and the later numbers fell by one: 1, 0, 2.
    EXPECT_EQ(header->mapToSection(0), 1);
    EXPECT_EQ(header->sectionRect(2), QRect(0, 176, 400, 30));
    EXPECT_EQ(header->label(2), "last");
    EXPECT_EQ(header->label(1), "2");
    const QScopedValueRollback nullLabels(qt_Gq_Header_label_return_null_strings, true);
    EXPECT_TRUE(header->label(1).isNull());
    EXPECT_EQ(takeLog(), "");
}

TEST_F(Header, TellsOfClicksAndMovesBySectionAndIndex) {
    pull({40, 100, 250});
    EXPECT_EQ(takeLog(), "pressed 0, moved 0 3, order 0 0 3, released 0");
    pull({200, 202});
    EXPECT_EQ(takeLog(), "pressed 0, released 0, index 2, clicked 0");
    EXPECT_EQ(header->sortIndicatorSection(), -1);
    header->setClickEnabled(false, 1);
    // Section 1 stands first now, and without clicks it neither signals nor moves.
    pull({40, 100, 250});
    EXPECT_EQ(takeLog(), "");
    EXPECT_EQ(header->mapToIndex(1), 0);
    QTest::mouseDClick(header->windowHandle(), Qt::LeftButton, {}, {87, 10});
    EXPECT_EQ(takeLog(), "grip 1");
}

TEST_F(Header, TellsOfAResizeAtItsEndUnlessItTracks) {
    pull({87, 97, 107});
    EXPECT_EQ(takeLog(), "size 0 88 108");
    header->setTracking(true);
    pull({107, 97, 87});
    EXPECT_EQ(takeLog(), "size 0 108 98, size 0 98 88");
    pull({175, 10});
    EXPECT_EQ(header->sectionSize(1), 2 * header->style()->pixelMetric(QStyle::PM_HeaderGripMargin));
    header->setResizeEnabled(false);
    pull({87, 50});
    EXPECT_EQ(header->sectionSize(0), 88);
}

TEST_F(Header, StretchesOneSectionOrAll) {
    header->setStretchEnabled(true, 1);
    EXPECT_EQ(takeLog(), "size 1 88 224");
    header->setStretchEnabled(true);
    EXPECT_EQ(sizes(), QList({133, 133, 134}));
    // Section 0 gives up 30 pixels and the last one takes them.
    pull({132, 102});
    EXPECT_EQ(sizes(), QList({103, 133, 164}));
    header->resize(430, 24);
    EXPECT_EQ(sizes(), QList({113, 143, 174}));
    // A third of 50 is 16, so the floor of 20 holds and the sections outgrow the header.
    header->resize(50, 24);
    header->adjustHeaderSize();
    EXPECT_EQ(sizes(), QList({20, 20, 20}));
}

TEST_F(Header, IsWorkedByKeys) {
    // Wraps from index 0 to 2, so the following keys work on section 2.
    QTest::keyClick(header.get(), Qt::Key_Left);
    QTest::keyClick(header.get(), Qt::Key_Right, Qt::ControlModifier);
    QTest::keyClick(header.get(), Qt::Key_Left, Qt::ControlModifier | Qt::ShiftModifier);
    // Wraps again, taking section 2 to index 0, where Space then clicks it.
    QTest::keyClick(header.get(), Qt::Key_Right, Qt::AltModifier);
    QTest::keyClick(header.get(), Qt::Key_Space);
    EXPECT_EQ(
        takeLog(),
        "size 2 88 98, size 2 98 97, moved 2 0, order 2 2 0, pressed 2, released 2, index 0, clicked 2");
}

}  // namespace

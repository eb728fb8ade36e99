#include <QLineEdit>
#include <QPainter>
#include <QTest>

#include "gui/listview/testing/TreeModel.h"
#include "gui/testing/GuiTest.h"

namespace {

using namespace gui::test;

struct OpenDelegate : Gq_ItemDelegate {
    using Gq_ItemDelegate::alphaBlend;
    using Gq_ItemDelegate::doLayout;
    using Gq_ItemDelegate::ellipsisText;
};

class ItemDelegate : public GuiTest {
protected:
    static QStyleOptionViewItem cellOption() {
        QStyleOptionViewItem option;
        option.rect = QRect(0, 0, 100, 30);
        option.decorationAlignment = {};
        return option;
    }
};

TEST_F(ItemDelegate, LaysOutByTheDecorationsPosition) {
    struct Case {
        QStyleOptionViewItem::Position position;
        bool hint;
        QRect pixmap, text;
    };
    const Case cases[] = {
        {QStyleOptionViewItem::Left, false, {1, 10, 10, 10}, {12, 1, 87, 28}},
        {QStyleOptionViewItem::Right, false, {42, 10, 10, 10}, {1, 1, 40, 28}},
        {QStyleOptionViewItem::Top, false, {1, 1, 10, 10}, {1, 12, 98, 17}},
        {QStyleOptionViewItem::Bottom, false, {1, 16, 10, 10}, {1, 1, 98, 12}},
        {QStyleOptionViewItem::Left, true, {0, 0, 10, 14}, {11, 0, 40, 14}},
        {QStyleOptionViewItem::Bottom, true, {0, 13, 42, 10}, {0, 0, 42, 12}},
    };
    for (const Case& each : cases) {
        QStyleOptionViewItem option = cellOption();
        option.decorationPosition = each.position;
        QRect pixmap(0, 0, 10, 10), text(0, 0, 40, 12);
        OpenDelegate().doLayout(option, &pixmap, &text, each.hint);
        EXPECT_EQ(pixmap, each.pixmap) << &each - cases;
        EXPECT_EQ(text, each.text) << &each - cases;
    }
}

TEST_F(ItemDelegate, ShortensAtTheEndAwayFromTheAlignment) {
    const QFontMetrics metrics(QApplication::font());
    const int room = metrics.horizontalAdvance("123") + metrics.horizontalAdvance("...") + 1;
    const OpenDelegate delegate;
    EXPECT_EQ(delegate.ellipsisText(metrics, room, Qt::AlignLeft, "1234567"), "123...");
    EXPECT_EQ(delegate.ellipsisText(metrics, room - 1, Qt::AlignLeft, "1234567"), "12...");
    EXPECT_EQ(delegate.ellipsisText(metrics, room, Qt::AlignRight, "1234567"), "...567");
    EXPECT_EQ(delegate.ellipsisText(metrics, 1, Qt::AlignLeft, "\U0001F600ab"), "\U0001F600...");
    EXPECT_EQ(delegate.ellipsisText(metrics, 1, Qt::AlignRight, "ab\U0001F600"), "...\U0001F600");
}

TEST_F(ItemDelegate, PaintsDecorationsAndColoursOfTheModel) {
    TreeModel model("a");
    const auto painted = [&](const QVariant& decoration, bool selected = false, QColor ink = Qt::black) {
        model.node("a").roles = {{Qt::DecorationRole, decoration}, {Qt::BackgroundRole, QColor(Qt::yellow)}};
        QImage image(100, 30, QImage::Format_RGB32);
        image.fill(Qt::white);
        QStyleOptionViewItem option = cellOption();
        option.palette.setColor(QPalette::Highlight, Qt::blue);
        option.palette.setColor(QPalette::Text, ink);
        option.state.setFlag(QStyle::State_Selected, selected);
        QPainter painter(&image);
        model.delegate->paint(&painter, option, &model, model.index(0, 0, {}));
        return image;
    };
    EXPECT_EQ(painted(QColor(Qt::red)).pixelColor(20, 24), Qt::red);
    EXPECT_EQ(painted(QColor(Qt::red)).pixelColor(90, 15), Qt::yellow);
    EXPECT_EQ(painted({}).pixelColor(99, 29), Qt::yellow);
    const QPoint tick(1 + 6, 7 + 9);
    EXPECT_EQ(painted(true).pixelColor(tick), Qt::black);
    EXPECT_EQ(painted(true, false, Qt::green).pixelColor(tick), Qt::green);
    EXPECT_EQ(painted(false).pixelColor(tick), Qt::yellow);
    EXPECT_EQ(painted(true, true).pixelColor(tick), QColor(0, 0, 127));
    EXPECT_EQ(painted(true, true).pixelColor(90, 15), Qt::blue);
}

TEST_F(ItemDelegate, TintsAgainstTheTopRightCornerWhenAllDiffer) {
    QImage image(2, 2, QImage::Format_RGB32);
    for (int corner = 0; corner < 4; ++corner) image.setPixel(corner % 2, corner / 2, qRgb(corner * 2, 0, 0));
    QColor tint(Qt::green);
    OpenDelegate().alphaBlend(image, tint);
    EXPECT_EQ(image.pixel(1, 0), qRgb(2, 0, 0));
    EXPECT_EQ(image.pixel(1, 1), qRgb(3, 127, 0));
}

TEST_F(ItemDelegate, EditsOnlyWithFocusAndTurnsKeysIntoSignals) {
    TreeModel model("a");
    OpenDelegate delegate;
    QStyleOptionViewItem option = cellOption();
    EXPECT_EQ(delegate.editor(nullptr, option, &model, model.index(0, 0, {})), nullptr);
    option.state |= QStyle::State_HasFocus;
    QWidget* const editor = delegate.editor(nullptr, option, &model, model.index(0, 0, {}));
    delegate.updateEditorGeometry(editor, option, &model, model.index(0, 0, {}));
    EXPECT_EQ(editor->geometry(), QRect(2, 1, 97, 28));

    QStringList log;
    QObject::connect(&delegate, &Gq_ItemDelegate::commitData, [&] { log << "commit"; });
    QObject::connect(&delegate, &Gq_ItemDelegate::doneEditing, [&] { log << "done"; });
    editor->installEventFilter(&delegate);
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_Enter, Qt::Key_Escape}) QTest::keyClick(editor, key);
    EXPECT_EQ(log.join(' '), "commit done done");
    delegate.releaseEditor(editor);
}

}  // namespace

#include <QBuffer>
#include <QDir>
#include <QPalette>

#include "gui/appfw/images/Gq_IconFactory.h"
#include "gui/appfw/images/Gq_ImageManager.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

const QMap<QChar, QRgb> kColors{{'.', 0},          {'#', 0xFF000000}, {'w', 0xFFFFFFFF}, {'r', 0xFFFF0000},
                                {'g', 0xFF00FF00}, {'b', 0xFF0000FF}, {'-', 0xFFEEEEEE}};

// Rows are separated by blanks.
QImage drawn(const QString& text, QImage::Format format = QImage::Format_ARGB32) {
    const QStringList rows = text.split(' ');
    QImage image(static_cast<int>(rows.first().size()), static_cast<int>(rows.size()), format);
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) image.setPixel(x, y, kColors[rows[y][x]]);
    }
    return image;
}

QString textOf(const QImage& image) {
    QString text;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            text += qAlpha(image.pixel(x, y)) == 0 ? '.' : kColors.key(image.pixel(x, y), '?');
        text += ' ';
    }
    return text.trimmed();
}

QString textOf(const QPixmap& pixmap) { return textOf(pixmap.toImage()); }

Gq_ImageManager& images() { return *Gq_ImageManager::getInstance(); }

using Images = GuiTest;

TEST_F(Images, AreFoundByNameWhateverItsCaseAndLoadedInTheOrderOfTheirKinds) {
    QBuffer file;
    drawn("rg").save(&file, "PNG");
    const Embed table[] = {{static_cast<std::uint32_t>(file.size()),
                            reinterpret_cast<const uchar*>(file.data().data()), "Built-In"},
                           {}};
    images().addImages(table, sizeof(Embed) + 1);
    EXPECT_TRUE(images().getImage("built-in").isNull());
    images().addImages(table, sizeof(Embed));
    EXPECT_EQ(textOf(images().getImage("BUILT-in")), "rg");

    writeFile("broken.png", "no picture");
    drawn("r").save(pathOf("both.png"));
    for (const char* name : {"both.bmp", "broken.bmp"}) drawn("b").save(pathOf(name));
    const QString fromImages =
        QDir(qEnvironmentVariable("DORVEL") + "/data/images").relativeFilePath(pathOf(""));
    EXPECT_EQ(textOf(images().getOrLoadImage(fromImages + "/both")), "r");
    EXPECT_EQ(textOf(images().getOrLoadImage(fromImages + "/broken")), "b");
    EXPECT_TRUE(images().getOrLoadCachedPixmap("missing").isNull());
}

TEST_F(Images, WithoutTransparencyLoseTheColourOfTheirCorner) {
    const QImage opaque = drawn("grg rrb", QImage::Format_RGB32);
    images().addImage("masked", opaque);
    EXPECT_EQ(textOf(images().getOrLoadCachedPixmap("masked")), ".r. rrb");
    images().addImage("masked", drawn("g."));
    EXPECT_EQ(textOf(images().getOrLoadCachedPixmap("masked")), "g.");
    EXPECT_EQ(textOf(Gq_ImageManager::createPixmapWithMaskWithPoint(opaque, {1, 0})), "g.g ..b");
    EXPECT_EQ(textOf(Gq_ImageManager::createPixmapWithMaskWithPoint(opaque, {-1, 5})), ".r. rrb");
}

TEST_F(Images, TheDisabledLookEmbossesTheDarkParts) {
    QPalette colors;
    colors.setColor(QPalette::Window, kColors['-']);
    colors.setColor(QPalette::WindowText, Qt::blue);
    EXPECT_EQ(textOf(Gq_ImageManager::createDisabledImage(drawn("#g.. .r.. ...#"), &colors)),
              "bw-- wbw- -w-b");
    EXPECT_EQ(textOf(Gq_ImageManager::createDisabledImage(drawn(".. .."), &colors)), "-- --");
    EXPECT_TRUE(Gq_ImageManager::createDisabledImage({}).isNull());
}

TEST_F(Images, IconsShowThePictureOfTheMomentOrItsVariants) {
    const QIcon icon = Gq_IconFactory::loadIconSet("late");
    const auto small = [&](QIcon::Mode mode, QIcon::State state = QIcon::Off) {
        return textOf(icon.pixmap({16, 16}, 1, mode, state));
    };
    EXPECT_TRUE(icon.isNull());
    images().addImage("late-sn0", drawn("b"));
    EXPECT_EQ(small(QIcon::Normal), "b");
    EXPECT_EQ(small(QIcon::Disabled), "");

    images().addImage("late", drawn("r. w."));
    images().addImage("late-sd1", drawn("g"));
    EXPECT_EQ(small(QIcon::Normal), "r. w.");
    EXPECT_EQ(small(QIcon::Active), "r. w.");
    EXPECT_EQ(small(QIcon::Selected), "r. w.");
    EXPECT_EQ(small(QIcon::Disabled), "?. w.");
    EXPECT_EQ(small(QIcon::Disabled, QIcon::On), "g");
    EXPECT_EQ(textOf(QIcon(new Gq_IconFactory(QIcon(QPixmap::fromImage(drawn("r. w.")))))
                         .pixmap({16, 16}, 1, QIcon::Disabled)),
              "?. w.");
    EXPECT_EQ(icon.pixmap({32, 32}, 1).size(), QSize(24, 24));
    EXPECT_EQ(textOf(icon.pixmap({16, 16}, 2)), "rr.. rr.. ww.. ww..");
}

}  // namespace

#pragma once

#include <QTabBar>

#include "platform/Export.h"

// A tab bar whose tabs are stacked from top to bottom, for a strip beside the pages; connect currentChanged()
// to what shows them. Up and Down move through the tabs, and arrows appear at the bottom when they don't fit.
class DORVEL_API Gq_VerticalTabBar : public QTabBar {
    Q_OBJECT

public:
    // The side of the pages on which the bar stands.
    enum VShape : int { VRoundedRight, VRoundedLeft };
    enum TextAlignment : int { TextHorizontal, TextTopToBottom, TextBottomToTop };

    // At the left, with horizontal texts.
    explicit Gq_VerticalTabBar(QWidget* parent = nullptr, const char* name = nullptr);

    virtual VShape getVShape() const { return shape() == RoundedWest ? VRoundedLeft : VRoundedRight; }
    virtual void setVShape(VShape side) { setShape(side == VRoundedLeft ? RoundedWest : RoundedEast); }
    TextAlignment getTextAlignment() const { return textAlignment_; }
    void setTextAlignment(TextAlignment alignment);

    void removeAllTabs();
    // The index of the tab at a point; -1 when there is none.
    virtual int selectTab(const QPoint& point) const { return tabAt(point); }
    // Has the tabs laid out anew; Qt does that by itself whenever they or the bar change.
    virtual void layoutTabs() { setElideMode(elideMode()); }

    QObject* qObject() { return this; }

public slots:
    virtual void setCurrentTab(int index) { setCurrentIndex(index); }

signals:
    void layoutChanged();

protected:
    // Paints what stands on a tab that the style has drawn: turns the painter with the text, and calls
    // paintLabel.
    virtual void paint(QPainter* painter, int index, bool selected) const;
    // Paints icon and text, from left to right.
    virtual void paintLabel(QPainter* painter, const QRect& rect, int index, bool hasFocus) const;

    QSize tabSizeHint(int index) const override;
    void tabLayoutChange() override { emit layoutChanged(); }
    void initStyleOption(QStyleOptionTab* option, int index) const override;
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    using QTabBar::setShape;
    using QTabBar::shape;

    TextAlignment textAlignment_ = TextHorizontal;
    bool paintingShapes_ = false;
};

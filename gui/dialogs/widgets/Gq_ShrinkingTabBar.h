#pragma once

#include <QSet>
#include <QTabBar>
#include <QTabWidget>
#include <vector>

#include "platform/Export.h"

// A tab bar whose tabs get narrower when they don't fit, instead of running off its end. A narrowed tab shows
// the start of its text, and all of it as its tool tip unless it has another.
class DORVEL_API Gq_ShrinkingTabBar : public QTabBar {
    Q_OBJECT

public:
    explicit Gq_ShrinkingTabBar(QWidget* parent = nullptr, const char* name = nullptr);

    // At least as wide as the parent.
    QSize sizeHint() const override;
    // Has the tabs laid out anew; Qt does that by itself whenever they or the bar change.
    virtual void layoutTabs();

signals:
    void layoutChanged();

protected:
    // Paints the icon and the text of a tab into its rectangle.
    virtual void paintLabel(QPainter* painter, const QRect& rect, int index, bool hasFocus) const;

    QSize tabSizeHint(int index) const override;
    QSize minimumTabSizeHint(int index) const override;
    void tabLayoutChange() override;
    void initStyleOption(QStyleOptionTab* option, int index) const override;
    void paintEvent(QPaintEvent* event) override;

private:
    void computeWidths() const;
    void updateToolTips();

    mutable std::vector<int> widths_;  // by index, while Qt lays the tabs out
    mutable int lastAsked_ = 0;
    mutable bool shrinking_ = false;
    bool paintingShapes_ = false;
    QSet<QString> ownToolTips_;
};

class DORVEL_API Gq_ShrinkingTabWidget : public QTabWidget {
public:
    explicit Gq_ShrinkingTabWidget(QWidget* parent = nullptr, const char* name = nullptr);
};

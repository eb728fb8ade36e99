#pragma once

#include <QLabel>
#include <QList>

class QSpacerItem;
class QVBoxLayout;

// One title in the list of pages.
class Gq_WizardPageListEntry : public QWidget {
public:
    Gq_WizardPageListEntry(const QString& title, QWidget* parent);

    const QString& title() const { return title_; }
    // The current entry has an arrow.
    void setCurrent(bool current) { arrow_->setVisible(current); }
    // Entries that the user has yet to come to are grey. The others are dark blue, or on a dark ground as
    // other texts are.
    void setAhead(bool ahead);
    static QString entryText(const QString& text, bool highlighted);

protected:
    void changeEvent(QEvent* event) override;

private:
    void takeColors();

    QString title_;
    QLabel* arrow_;
    QLabel* label_;
};

// The list of pages, under the wizard's caption.
class Gq_WizardPageListLayout : public QWidget {
public:
    Gq_WizardPageListLayout(const QString& title, QWidget* parent);

    void setTitle(const QString& title) { title_->setText(title); }
    void addEntry(const QString& title);
    void setCurrent(const QString& title);

private:
    QLabel* title_;
    QVBoxLayout* rows_;
    QList<Gq_WizardPageListEntry*> entries_;
};

// The panel at the left: the page's picture, the list of pages and the maker's notices.
class Gq_WizardLayoutStyle : public QWidget {
public:
    explicit Gq_WizardLayoutStyle(QWidget* parent);

    void showCopyright(bool show);
    // Chooses between the two trademark labels, by whether the text is empty, and shows that one.
    void setCopyrightLink(const QString& text);
    bool showsNothing() const {
        return graphic->isHidden() && pageList->isHidden() && copyright_->isHidden();
    }

    QLabel* const graphic;
    Gq_WizardPageListLayout* const pageList;

private:
    QLabel* copyright_;
    QLabel* trademark_;
    QLabel* trademarkLink_;
    QVBoxLayout* notices_;
};

// The white band above a page.
class Gq_WizardPageHeadingEntry : public QWidget {
public:
    Gq_WizardPageHeadingEntry(const QString& title, const QString& description, QWidget* parent);

    QLabel* const graphic;
};

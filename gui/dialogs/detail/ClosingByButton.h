#pragma once

class QAbstractButton;
class QDialog;

namespace gui {

// Lets Escape and the close button of the title bar press this button of the dialog, so that nobody gets past
// the question or the refusal behind it. While the program has hidden the button, they do nothing; the
// program itself may close the dialog at any time.
void closeByButton(QDialog& dialog, QAbstractButton& button);

}  // namespace gui

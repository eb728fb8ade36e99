#pragma once

namespace gui {

// Lives while the user is asked about modified documents, and while they are saved for that.
class ChangesQuestion {
public:
    ChangesQuestion() { ++open_; }
    ~ChangesQuestion() { --open_; }
    ChangesQuestion(const ChangesQuestion&) = delete;
    ChangesQuestion& operator=(const ChangesQuestion&) = delete;

    static bool isOpen() { return open_ > 0; }

private:
    static inline int open_ = 0;
};

}  // namespace gui

#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "components/msgdispatch/catalogue/Port_SsInfo.h"
#include "foundation/thread/Port_ThrMutex.h"
#include "foundation/thread/Port_ThrThreadData.h"

// The message catalogues of the installation, msg/<language>/<application>.msg. Each is read when it is
// first asked for and then stays as it is, and so does what was found in it. For use from any thread.
//
// A file that is missing or damaged brings one warning; the messages that can't be read are as if there
// were none. With DOR_NO_TRANSLATE set, or without an installation, there are no messages and no warnings.
class MessageCatalogues {
public:
    static constexpr const char* kLanguage = "usenglish";

    // An application without a catalogue in the language has the one in the language above.
    const Port_SsInfo& get(const std::string& application, const std::string& language = kLanguage) {
        return find(application, language).messages;
    }
    // False when this call is the first to look for the file, and finds none.
    bool load(const std::string& application);

private:
    enum File { Missing, Damaged, Good };
    struct Catalogue {
        Port_SsInfo messages;
        File file = Missing;
        int badLine = 0;
    };
    const Catalogue& find(const std::string& application, const std::string& language);
    static std::unique_ptr<const Catalogue> read(const std::string& application, const std::string& language);
    static void warnAbout(const Catalogue& catalogue, const std::string& name);

    // A search for a catalogue. To read one and to warn about it may bring messages, which ask for catalogues
    // themselves, on the same thread.
    class Search {
    public:
        explicit Search(MessageCatalogues& catalogues);
        ~Search();
        Search(const Search&) = delete;

        int depth() const { return outer_ ? outer_->depth() + 1 : 1; }

    private:
        MessageCatalogues& catalogues_;
        const Search* outer_;
    };

    Port_ThrThreadData<const Search*> innermostSearch_{nullptr};
    Port_ThrMutex lock_;  // not held while a file is read or a message issued
    std::unordered_map<std::string, std::unique_ptr<const Catalogue>> catalogues_;
};

#include "components/msgdispatch/catalogue/MessageCatalogues.h"

#include "components/msgdispatch/FileText.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace {

bool isTranslating() {
    const char* const installation = Port_Env::GetEnv("DORVEL");
    return installation && *installation && !Port_Env::GetEnv("DOR_NO_TRANSLATE");
}

std::string findFile(const std::string& application, const std::string& language) {
    // The word comes from the issuing code, and must not lead to another folder.
    if (application.find_first_of("/\\") != application.npos) return {};
    return findInstalledFile("msg/" + language + '/' + application + ".msg");
}

}  // namespace

MessageCatalogues::Search::Search(MessageCatalogues& catalogues)
    : catalogues_(catalogues), outer_(catalogues.innermostSearch_.getData()) {
    catalogues_.innermostSearch_.setData(this);
}
MessageCatalogues::Search::~Search() { catalogues_.innermostSearch_.setData(outer_); }

bool MessageCatalogues::load(const std::string& application) {
    {
        const Port_ThrGuard guard(lock_);
        if (catalogues_.contains(std::string(kLanguage) + '/' + application)) return true;
    }
    return find(application, kLanguage).file != Missing;
}

const MessageCatalogues::Catalogue& MessageCatalogues::find(const std::string& application,
                                                            const std::string& language) {
    static const auto& none = *new Catalogue;  // never destroyed: threads may ask while the process ends
    if (application.empty()) return none;
    const std::string name = language + '/' + application;
    {
        const Port_ThrGuard guard(lock_);
        const auto known = catalogues_.find(name);
        if (known != catalogues_.end()) return *known->second;
    }
    const Search search(*this);
    if (search.depth() > 2) return none;
    auto catalogue = read(application, language);
    bool isNew = false;  // another thread may have been faster
    const Catalogue* kept = nullptr;
    {
        const Port_ThrGuard guard(lock_);
        const auto entry = catalogues_.try_emplace(name, std::move(catalogue));
        isNew = entry.second;
        kept = entry.first->second.get();
    }
    if (isNew && search.depth() == 1) warnAbout(*kept, name + ".msg");
    return *kept;
}

std::unique_ptr<const MessageCatalogues::Catalogue> MessageCatalogues::read(const std::string& application,
                                                                            const std::string& language) {
    auto catalogue = std::make_unique<Catalogue>();
    std::string path = findFile(application, language);
    if (path.empty() && language != kLanguage) path = findFile(application, kLanguage);
    if (path.empty()) return catalogue;
    const bool good = !isTranslating() || catalogue->messages.load(path, catalogue->badLine);
    catalogue->file = good ? Good : Damaged;
    return catalogue;
}

void MessageCatalogues::warnAbout(const Catalogue& catalogue, const std::string& name) {
    if (catalogue.file == Good || !isTranslating()) return;
    const std::string place = catalogue.badLine ? ':' + std::to_string(catalogue.badLine) : "";
    PORT_MESSAGE("UtilitiesC")
        .issueWarning(catalogue.file == Missing ? "Message file \"%s\" wasn't found.\n"
                                                : "Error reading message file \"%s\".\n",
                      name + place);
}

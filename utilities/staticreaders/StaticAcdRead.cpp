#include "utilities/staticreaders/StaticAcdRead.h"

#include "foundation/portability/files/UT_PATH.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "utilities/staticreaders/detail/AcdFields.h"
#include "utilities/staticreaders/detail/StaticAcdRead_mgr.h"

namespace {

using Text = StaticAcdRead::Text;
using Entry = StaticAcdRead::Entry;

char first(const char* separator) { return separator ? *separator : 0; }
std::string_view view(const char* text) { return text ? text : std::string_view(); }

// The name of a shared file for readers that give none.
std::string compareNameOf(const std::string& file) {
    const std::string tail = UT_PATH::GetTail(file.c_str(), nullptr);
    const std::string folder = file.substr(0, file.size() - tail.size());
    return folder.substr(0, folder.find_last_of('/')) + ':' + tail + ":-:-";
}

std::shared_ptr<StaticAcdReadImp> share(const char* file, const std::string& compareName,
                                        StaticAcdReadImp::KeyList searchKeys, bool quiet, bool deferred) {
    auto& registry = StaticAcdRead_mgr::instance();
    if (auto shared = registry.find(compareName, StaticAcdReadImp::searchKeysOf(searchKeys))) return shared;
    const auto opened = std::make_shared<StaticAcdReadImp>(file, compareName, searchKeys, quiet, deferred);
    return opened->isValid() ? registry.add(opened) : opened;
}

}  // namespace

StaticAcdRead::StaticAcdRead(const char* file, const char* comparename, const char* const* searchkeys,
                             bool quiet, bool deferred, bool shared) {
    const std::string compareName = comparename ? comparename : file && shared ? compareNameOf(file) : "";
    file_ = shared && !compareName.empty()
                ? share(file, compareName, searchkeys, quiet, deferred)
                : std::make_shared<StaticAcdReadImp>(file, compareName, searchkeys, quiet, deferred);
}

bool StaticAcdRead::ReadFile(const char* path) { return file_->readFile(path); }
bool StaticAcdRead::IsLoaded() const { return file_->isLoaded(); }
bool StaticAcdRead::Decode() { return file_->decode(); }

bool StaticAcdRead::IsValid() const { return file_->isValid(); }
const char* StaticAcdRead::getlocation() const { return file_->location().c_str(); }
const char* StaticAcdRead::getcomparename() const { return file_->compareName().c_str(); }
short StaticAcdRead::getnsearchkeys() const { return file_->givenSearchKeys(); }
unsigned StaticAcdRead::size() const { return static_cast<unsigned>(file_->searchKeys().size()); }
int StaticAcdRead::getnumkeys() const { return static_cast<int>(file_->entries().size()); }

const char* StaticAcdRead::getkeyeddata(const char* key) const {
    const Port_ThrGuard guard(file_->lock());
    const auto found = file_->entries().find(view(key));
    return found == file_->entries().end() ? nullptr : found->entry.second.c_str();
}

Text StaticAcdRead::GetStringByKey(const char* key, const char* sep1, short index1, const char* sep2,
                                   short index2) const {
    return GetStringByString(getkeyeddata(key), sep1, index1, sep2, index2);
}

Text StaticAcdRead::GetStringByString(const char* text, const char* sep1, short index1, const char* sep2,
                                      short index2) const {
    if (sep2 && !sep1) return {};
    return GetStringFromString(text, first(sep1), index1, first(sep2), index2);
}

Text StaticAcdRead::GetStringFromString(const char* text, char sep1, short index1, char sep2, short index2) {
    return AcdFields::select(view(text), sep1, index1, sep2, index2);
}

std::pair<short, short> StaticAcdRead::GetMaxIndex(const char* key, char sep1, char sep2) const {
    return GetMaxIndexFromString(getkeyeddata(key), sep1, sep2);
}

std::pair<short, short> StaticAcdRead::GetMaxIndexByString(const char* text, char sep1, char sep2) const {
    return GetMaxIndexFromString(text, sep1, sep2);
}

std::pair<short, short> StaticAcdRead::GetMaxIndexFromString(const char* text, char sep1, char sep2) {
    return AcdFields::maxIndex(view(text), sep1, sep2);
}

void StaticAcdRead::getmaxindex(const char* key, const char* sep1, short& count1, const char* sep2,
                                short& count2) const {
    getmaxindexbystring(getkeyeddata(key), sep1, count1, sep2, count2);
}

void StaticAcdRead::getmaxindexbystring(const char* text, const char* sep1, short& count1, const char* sep2,
                                        short& count2) const {
    if (!sep1) {
        count1 = 1;
    } else if (!sep2) {
        count1 = AcdFields::count(view(text), *sep1);
    } else {
        count2 = AcdFields::count(AcdFields::select(view(text), *sep1, count1, 0, 0), *sep2);
    }
}

StaticAcdRead::Iterator StaticAcdRead::begin() const { return Iterator(file_->entries().begin()); }
StaticAcdRead::Iterator StaticAcdRead::end() const { return Iterator(file_->entries().end()); }

std::pair<StaticAcdRead::Iterator, bool> StaticAcdRead::insert(const Entry& entry) {
    const Port_ThrGuard guard(file_->lock());
    const auto [place, isNew] = file_->entries().insert({entry, 0});
    return {Iterator(place), isNew};
}

void StaticAcdRead::sortaddnewkey(const char* text) {
    const std::string_view entry = view(text);
    const std::size_t equals = entry.find('=');
    if (equals == entry.npos) {
        PORT_MESSAGE("StaticReaders")
            .issueFatal(22, "acd file <%s> has bad key <%s>", getlocation(), std::string(entry));
    }
    insert({entry.substr(0, equals), entry.substr(equals + 1)});
}

StaticAcdRead StaticAcdRead::detached() const {
    const Port_ThrGuard guard(file_->lock());
    return StaticAcdRead(std::make_shared<StaticAcdReadImp>(*file_));
}

void StaticAcdRead::dump(const char* file) const {
    const Port_ThrGuard guard(file_->lock());
    file_->dump(file);
}

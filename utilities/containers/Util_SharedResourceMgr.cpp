#include "utilities/containers/Util_SharedResourceMgr.h"

#include <map>
#include <mutex>

namespace Util::Details {
namespace {

// They outlive whoever uses the library, as they are made when it is loaded.
std::mutex lock;
std::map<std::string, void*> resources;

}  // namespace

void* SharedResourceMgr::find(const std::string& name) {
    const std::lock_guard guard(lock);
    const auto found = resources.find(name);
    return found == resources.end() ? nullptr : found->second;
}

void SharedResourceMgr::insert(const std::string& name, void* resource) {
    const std::lock_guard guard(lock);
    resources.emplace(name, resource);
}

void SharedResourceMgr::erase(const std::string& name) {
    const std::lock_guard guard(lock);
    resources.erase(name);
}

void SharedResourceMgr::destroy() {
    const std::lock_guard guard(lock);
    resources.clear();
}

}  // namespace Util::Details

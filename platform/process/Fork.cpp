#include "platform/process/Fork.h"

#include <utility>

#include "platform/forks/Forks.h"

namespace platform {

OwnerProcess::OwnerProcess() : forksBefore_(forks::count()) {}

bool OwnerProcess::isThisOne() const { return forks::count() == forksBefore_; }

UnsharedDescriptor::UnsharedDescriptor(const std::function<int()>& open) {
    const forks::Pause pause;
    file_ = Descriptor(open());
    forks::setUnshared(file_.number(), true);
}

UnsharedDescriptor& UnsharedDescriptor::operator=(UnsharedDescriptor other) noexcept {
    std::swap(owner_, other.owner_);
    std::swap(file_, other.file_);
    return *this;
}

UnsharedDescriptor::~UnsharedDescriptor() {
    if (file_.number() < 0) return;
    if (!owner_.isThisOne()) {
        file_.release();
        return;
    }
    const forks::Pause pause;
    forks::setUnshared(file_.number(), false);
    file_ = Descriptor();
}

}  // namespace platform

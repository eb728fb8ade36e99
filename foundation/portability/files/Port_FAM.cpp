#include "foundation/portability/files/Port_FAM.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string>
#include <system_error>
#include <utility>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "platform/files/FolderWatch.h"

namespace Port {
namespace {

using String = StringBase<char>;
using platform::FolderWatch;

struct FileState {
    std::int64_t size;
    bool isProtected;
};

std::optional<FileState> stateOf(const std::filesystem::path& file) {
    struct stat status;
    if (stat(file.c_str(), &status) != 0) return std::nullopt;
    return FileState{status.st_size, (status.st_mode & 0222) == 0};
}

FAMException noState(const String& file) {
    FAMException exception(PORT_ORIGIN("Portability"));
    exception.setDescription("Could not get stats for file %s\n", file.c_str());
    return exception;
}

struct WatchedFile {
    String name;  // as the caller gave it
    unsigned changes;
    FileState told;              // what the caller knows
    std::filesystem::path path;  // in full, and behind all links
    int folderNumber = -1;
    bool lost = false;

    bool isMeantBy(const FolderWatch::Change& change) const {
        return folderNumber >= 0 && (change.folder == -1 || change.folder == folderNumber) &&
               (change.name.empty() || change.name == path.filename());
    }
    bool differsFrom(const FileState& now) const {
        return ((changes & FAM::Size) && now.size != told.size) ||
               ((changes & FAM::Attributes) && now.isProtected != told.isProtected);
    }
};

}  // namespace

struct FAM::Watch {
    std::mutex lock;
    std::condition_variable resumed;
    std::vector<WatchedFile> files;
    std::shared_ptr<FileCallback> callback;
    std::shared_ptr<FolderWatch> folders;  // of the present start; null while there is none
    bool suspended = false;
    bool exited = false;

    struct News {
        String file;
        bool isLost;
    };
    void run(const std::shared_ptr<FolderWatch>& own);
    std::optional<News> takeNews(const std::vector<FolderWatch::Change>& changes, std::size_t& next);
};

// About the first file from `next` on that is not as it was told last; `next` is the one behind it then.
std::optional<FAM::Watch::News> FAM::Watch::takeNews(const std::vector<FolderWatch::Change>& changes,
                                                     std::size_t& next) {
    while (next < files.size()) {
        WatchedFile& file = files[next++];
        if (std::ranges::none_of(changes, [&](const auto& change) { return file.isMeantBy(change); }))
            continue;
        const auto now = stateOf(file.path);
        const bool wasLost = std::exchange(file.lost, !now);
        if (!now && !wasLost) return News{file.name, true};
        if (!now || !file.differsFrom(*now)) continue;
        file.told = *now;
        return News{file.name, false};
    }
    return std::nullopt;
}

// The monitor's thread. It ends when another start, or none, has taken the place of its own; a callback may
// do that, or suspend the monitor, before it has told all.
void FAM::Watch::run(const std::shared_ptr<FolderWatch>& own) {
    std::vector<FolderWatch::Change> changes = {{-1, ""}};  // what changed before the start, too
    for (std::size_t next = 0;;) {
        std::unique_lock guard(lock);
        resumed.wait(guard, [&] { return !suspended || folders != own; });
        if (folders != own) return;
        const auto news = takeNews(changes, next);
        if (!news) {
            guard.unlock();
            changes = own->wait();
            next = 0;
            continue;
        }
        const auto listener = callback;
        guard.unlock();
        if (news->isLost) {
            noState(news->file).report();
            continue;
        }
        try {
            if (listener) (*listener)(news->file);
        } catch (const Exception& exception) {
            exception.report();
        }
    }
}

FileCallback::~FileCallback() = default;
bool FileCallback::operator()(const StringBase<char>&) { return true; }

FAM::FAM() : watch_(std::make_shared<Watch>()) {}

FAM::~FAM() {
    ExitMonitor();
    leaveThread();
}

void FAM::leaveThread() {
    if (!thread_.joinable()) return;
    if (thread_.get_id() == std::this_thread::get_id()) {
        thread_.detach();
    } else {
        thread_.join();
    }
}

bool FAM::MonitorFile(const StringBase<char>& fileName, unsigned changes) {
    std::error_code error;
    const auto path = std::filesystem::canonical(FilePath(fileName).text(), error);
    const auto state = stateOf(path);
    if (!state) throw noState(fileName);
    const std::lock_guard guard(watch_->lock);
    if (std::ranges::find(watch_->files, fileName, &WatchedFile::name) != watch_->files.end()) return false;
    watch_->files.push_back({fileName, changes, *state, path});
    return true;
}

bool FAM::SetFileCallback(std::shared_ptr<FileCallback> callback) {
    const std::lock_guard guard(watch_->lock);
    watch_->callback = std::move(callback);
    return true;
}

bool FAM::StartMonitor() {
    const auto folders = std::make_shared<FolderWatch>();
    std::vector<std::pair<String, int>> failures;
    {
        const std::lock_guard guard(watch_->lock);
        if (watch_->folders || watch_->exited) return true;
        watch_->folders = folders;
        for (WatchedFile& file : watch_->files) {
            file.folderNumber = folders->add(file.path.parent_path());
            if (file.folderNumber < 0) failures.emplace_back(file.name, errno);
        }
    }
    for (const auto& [name, error] : failures) {
        PORT_MESSAGE("Portability")
            .issueError("Exception Occured While Starting Monitoring on File : %s\n", name.c_str());
        FAMException(PORT_ORIGIN("Portability"))
            .setDescription("Event Object Could Not Be Created %d\n", error)
            .report();
    }
    leaveThread();  // of an earlier start
    try {
        thread_ = std::thread([watch = watch_, folders] { watch->run(folders); });
    } catch (const std::system_error&) {
        PORT_MESSAGE("Portability").issueError("Exception While Creating Polling Thread\n");
    }
    return true;
}

bool FAM::SuspendMonitor() {
    const std::lock_guard guard(watch_->lock);
    watch_->suspended = true;
    return true;
}

bool FAM::ResumeMonitor() {
    const std::lock_guard guard(watch_->lock);
    watch_->suspended = watch_->exited = false;
    watch_->resumed.notify_all();
    return true;
}

bool FAM::ExitMonitor() {
    const std::lock_guard guard(watch_->lock);
    if (watch_->exited) return true;
    watch_->exited = watch_->suspended = true;
    if (const auto folders = std::exchange(watch_->folders, nullptr)) folders->wake();
    watch_->resumed.notify_all();
    return true;
}

}  // namespace Port

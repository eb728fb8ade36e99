#pragma once

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

namespace platform {

// For unit tests: a new, empty folder that goes with the object, but not with the copies of it in child
// processes.
class TestFolder {
public:
    TestFolder() : path_(std::filesystem::temp_directory_path() / "test.XXXXXX") {
        path_ = ::mkdtemp(path_.data());
    }
    ~TestFolder() {
        if (::getpid() != process_) return;
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }
    TestFolder(const TestFolder&) = delete;

    const std::string& path() const { return path_; }
    std::string operator/(const std::string& name) const { return path_ + '/' + name; }

    // Writes a file, with the folders it lies in, and answers its path.
    std::string write(const std::string& name, const std::string& content) const {
        const std::string file = *this / name;
        std::filesystem::create_directories(std::filesystem::path(file).parent_path());
        std::ofstream(file, std::ios::binary) << content;
        return file;
    }
    std::string read(const std::string& name) const {
        std::ifstream file(*this / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // How many files and folders it holds itself.
    auto size() const {
        return std::distance(std::filesystem::directory_iterator(path_),
                             std::filesystem::directory_iterator());
    }

private:
    std::string path_;
    const pid_t process_ = ::getpid();
};

}  // namespace platform

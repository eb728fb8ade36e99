#pragma once

#include <string>

#include "foundation/streams/filtering_stream.h"

namespace ksl::iostreams {

// Chain builders for filtering_stream. Each takes the open mode, std::ios_base::openmode as a number.
// One that writes begins the file anew or, in a mode with `app`, goes on behind what is there.

// The bytes of a file as they are.
class DORVEL_API basic_file {
public:
    explicit basic_file(int mode) : mode_(mode) {}
    void operator()(const location& file, filtering_stream<input>& stream) const;
    void operator()(const location& file, filtering_stream<output>& stream) const;

private:
    int mode_;
};

// A protected container of one version. Throws key_error when its keys are missing. Appending to a
// damaged container is refused, because nobody could read what follows the damage.
class DORVEL_API dp_version {
public:
    void operator()(const location& file, filtering_stream<input>& stream) const;
    void operator()(const location& file, filtering_stream<output>& stream) const;

protected:
    dp_version(const char* tag, int mode) : tag_(tag), mode_(mode) {}

private:
    const char* tag_;
    int mode_;
};

template <char Major, char Minor>
class dp_version_of : public dp_version {
public:
    explicit dp_version_of(int mode) : dp_version(kTag, mode) {}

private:
    static constexpr char kTag[] = {'D', 'v', 'r', 'V', Major, Minor, 'E', 'B', '\0'};
};

using dp_version33 = dp_version_of<'3', '3'>;
using dp_version37 = dp_version_of<'3', '7'>;
using dp_version38 = dp_version_of<'3', '8'>;
using dp_version50 = dp_version_of<'5', '0'>;
using dp_version51 = dp_version_of<'5', '1'>;
using dp_version60 = dp_version_of<'6', '0'>;
using dp_version61 = dp_version_of<'6', '1'>;
using dp_version62 = dp_version_of<'6', '2'>;
using dp_version64 = dp_version_of<'6', '4'>;
using dp_version80 = dp_version_of<'8', '0'>;
using dp_hybrid_version = dp_version_of<'H', 'Y'>;

// Takes the form that the file's first eight bytes name: the version of a container, or a plain file.
class DORVEL_API dp_autodetect {
public:
    explicit dp_autodetect(int mode) : mode_(mode) {}
    void operator()(const location& file, filtering_stream<input>& stream) const;
    void operator()(const location& file, filtering_stream<output>& stream) const;

private:
    int mode_;
};

// These answer questions about a file. A descriptor stays at its position.
namespace dp {

DORVEL_API bool is_dp_format(const location& file);
DORVEL_API bool is_encrypted(const location& file);
DORVEL_API std::string get_version(const location& file);  // such as "3.7"; empty for other files

}  // namespace dp
}  // namespace ksl::iostreams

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

struct dp_version33 : dp_version {
    explicit dp_version33(int mode) : dp_version("DvrV33EB", mode) {}
};
struct dp_version37 : dp_version {
    explicit dp_version37(int mode) : dp_version("DvrV37EB", mode) {}
};
struct dp_version38 : dp_version {
    explicit dp_version38(int mode) : dp_version("DvrV38EB", mode) {}
};
struct dp_version50 : dp_version {
    explicit dp_version50(int mode) : dp_version("DvrV50EB", mode) {}
};
struct dp_version51 : dp_version {
    explicit dp_version51(int mode) : dp_version("DvrV51EB", mode) {}
};
struct dp_version60 : dp_version {
    explicit dp_version60(int mode) : dp_version("DvrV60EB", mode) {}
};
struct dp_version61 : dp_version {
    explicit dp_version61(int mode) : dp_version("DvrV61EB", mode) {}
};
struct dp_version62 : dp_version {
    explicit dp_version62(int mode) : dp_version("DvrV62EB", mode) {}
};
struct dp_version64 : dp_version {
    explicit dp_version64(int mode) : dp_version("DvrV64EB", mode) {}
};
struct dp_version80 : dp_version {
    explicit dp_version80(int mode) : dp_version("DvrV80EB", mode) {}
};
struct dp_hybrid_version : dp_version {
    explicit dp_hybrid_version(int mode) : dp_version("DvrVHYEB", mode) {}
};

// What the file's first eight bytes say: the version of a container, or a plain file.
class DORVEL_API dp_autodetect {
public:
    explicit dp_autodetect(int mode) : mode_(mode) {}
    void operator()(const location& file, filtering_stream<input>& stream) const;
    void operator()(const location& file, filtering_stream<output>& stream) const;

private:
    int mode_;
};

// Questions about a file; a descriptor stays where it is.
namespace dp {

DORVEL_API bool is_dp_format(const location& file);
DORVEL_API bool is_encrypted(const location& file);
DORVEL_API std::string get_version(const location& file);  // such as "3.7"; empty for other files

}  // namespace dp
}  // namespace ksl::iostreams

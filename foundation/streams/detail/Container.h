#pragma once

#include <string>

#include "foundation/streams/detail/BlockIndex.h"
#include "foundation/streams/detail/Descriptor.h"
#include "foundation/streams/detail/Stages.h"

namespace ksl::iostreams::filter {

// The plain data of a container. A damaged block ends it with errno 5; a move beyond that block goes on.
class dp_reader final : public chain {
public:
    dp_reader(std::string tag, device::file_source source, Stages stages);
    std::string tag() const override { return tag_; }

protected:
    int_type underflow() override;
    pos_type seekoff(off_type offset, std::ios_base::seekdir way, std::ios_base::openmode which) override;
    pos_type seekpos(pos_type position, std::ios_base::openmode which) override;

private:
    bool load(const BlockIndex::Place& place);

    std::string tag_;
    device::file_source source_;
    Stages stages_;
    BlockIndex index_;
    Block block_;                // the buffer lies in its payload
    std::int64_t position_ = 0;  // of the buffer's end in the plain data
};

// Cuts what it gets into blocks: full ones, and whatever there is at a flush. It can't move; whoever
// asks for its position flushes it and gets the size of the plain data. Behind a block that was lost
// nobody could read more: from then on every flush fails.
class dp_writer final : public chain {
public:
    dp_writer(std::string tag, Descriptor sink, Stages stages, std::int64_t plainSize);
    ~dp_writer() override;
    std::string tag() const override { return tag_; }

protected:
    int_type overflow(int_type next) override;
    int sync() override;
    pos_type seekoff(off_type offset, std::ios_base::seekdir way, std::ios_base::openmode which) override;
    pos_type seekpos(pos_type position, std::ios_base::openmode which) override;

private:
    void beginBlock();

    std::string tag_;
    Descriptor sink_;
    Stages stages_;
    std::int64_t plainSize_;
    Block block_;   // the buffer lies in its payload
    int lost_ = 0;  // the error number of the block that couldn't be written
};

// At the end of the file. When there is no room for all of it, nothing remains: behind a part of a block
// nobody could append another one.
bool writeBlock(Descriptor& sink, std::string_view tag, Block& block);

}  // namespace ksl::iostreams::filter

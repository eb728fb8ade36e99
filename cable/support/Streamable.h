#pragma once

#include <iosfwd>
#include <optional>
#include <string>

#include "cable/support/DebugTrace.h"
#include "platform/Export.h"

namespace DorCommNS {

// A record that goes through a text stream, item by item, each with a line feed. A record that can't be read
// leaves the stream failed.
class DORVEL_API Streamable {
public:
    // A record overrides these. Their bodies here read and write only the id.
    virtual void readStream(std::istream& in) = 0;
    virtual void writeStream(std::ostream& out) const = 0;

    int getId() const { return id_; }

protected:
    Streamable() = default;
    Streamable(const Streamable&) = default;
    Streamable& operator=(const Streamable&) = default;
    ~Streamable() = default;

    DebugTrace trace_;

private:
    int id_ = 0;
};

// A text of its own, null at first. In a stream it is its length and then its bytes, null as the empty text.
class DORVEL_API NetString final : public Streamable {
public:
    void setString(const char* text) { text_ = text ? std::optional<std::string>(text) : std::nullopt; }
    const char* getString() const { return text_ ? text_->c_str() : nullptr; }

    void readStream(std::istream& in) override;
    void writeStream(std::ostream& out) const override;

private:
    std::optional<std::string> text_;
};

}  // namespace DorCommNS

#pragma once

#include "cable/support/Streamable.h"

namespace DorCommNS {

class TamborSocket;

// The base of messages that a cable server carries out. Without a class of its own a message has only an id,
// and does nothing.
class NetMessage : public Streamable {
public:
    void readStream(std::istream& in) override { Streamable::readStream(in); }
    void writeStream(std::ostream& out) const override { Streamable::writeStream(out); }
    virtual bool execute(TamborSocket*) { return false; }
};

}  // namespace DorCommNS

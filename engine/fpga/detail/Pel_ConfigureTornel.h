#pragma once

#include "engine/fpga/detail/Pel_Configure.h"

namespace PelRT {

// The earlier generations.

class Pel_ConfigureTornel : public Pel_Configure {
public:
    explicit Pel_ConfigureTornel(const Task& task) : Pel_Configure(task) {}

private:
    void doConfigure() override;
    void preloadSequence() const;
    void load();
};

class Pel_ConfigureTornelII : public Pel_Configure {
public:
    explicit Pel_ConfigureTornelII(const Task& task) : Pel_Configure(task) {}

private:
    void doConfigure() override;
    void shutdown() const;
    void load();
};

// Also for the families with 16-bit packets.
class Pel_ConfigureBrisca3 : public Pel_Configure {
public:
    explicit Pel_ConfigureBrisca3(const Task& task) : Pel_Configure(task) {}

private:
    void doConfigure() override;
    void load();
};

}  // namespace PelRT

#pragma once

#include "engine/fpga/detail/Pel_Configure.h"

namespace PelRT {

// The later generations: one way with a few differences.

class Pel_ConfigureTornel4 : public Pel_Configure {
public:
    explicit Pel_ConfigureTornel4(const Task& task) : Pel_Configure(task) {}

    // Steps that the access to frames needs too.
    static void shutdown(const FpgaDevice& device);
    static void startup(const FpgaDevice& device);
    // Only for engineering samples.
    static void applyVccauxReduction(const FpgaDevice& device);

protected:
    virtual void resetByProgram() const;
    virtual void shutdown() const { shutdown(device_); }
    // The outputs of a device that still runs stay quiet while it gets the data.
    virtual void insertAssertGhigh();
    virtual void startup() const { startup(device_); }

private:
    void doConfigure() final;
    bool aligns() const final;
};

class Pel_ConfigureTornel5 : public Pel_ConfigureTornel4 {
public:
    using Pel_ConfigureTornel4::Pel_ConfigureTornel4;

protected:
    void resetByProgram() const override;
    void insertAssertGhigh() override;
};

class Pel_ConfigureTornel6 : public Pel_ConfigureTornel5 {
public:
    using Pel_ConfigureTornel5::Pel_ConfigureTornel5;

private:
    void resetByProgram() const override;
    void shutdown() const override;
    // Not when the device tells of errors in the data.
    void startup() const override;

    std::uint32_t readBootStatus() const;
    bool hasBootErrors() const;
};

}  // namespace PelRT

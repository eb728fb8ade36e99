#pragma once

#include <atomic>
#include <cstdint>

#include "foundation/portability/components/CommonI_IRefCount.h"

namespace CommonI {

// The reference count of a component, as a member of its class. It begins with one reference; the last
// release deletes the component.
template <class Class>
class TRefCountHelper final : public IRefCount {
public:
    explicit TRefCountHelper(Class* component) : component_(component) {}

    CitI::IInterface* query(const Port::DUID& id) override { return component_->query(id); }
    void AddReference() override { count_.fetch_add(1, std::memory_order_relaxed); }
    void Release() override {
        if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1) delete component_;
    }
    std::uint32_t GetCount() const { return count_.load(std::memory_order_relaxed); }

private:
    Class* component_;
    std::atomic<std::uint32_t> count_ = 1;
};

// What a component class derives from; it then only implements the operations of its interfaces:
//     class Clock final : public CommonI::TComponent<IClock> {
//     public:
//         static constexpr Port::DUID ClassId{"{…}"};
template <class... Interfaces>
class TComponent : public Interfaces... {
public:
    CitI::IInterface* query(const Port::DUID& id) override {
        CitI::IInterface* answer = nullptr;
        ((id == Interfaces::InterfaceId && (answer = static_cast<Interfaces*>(this))), ...);
        if (!answer && (id == IRefCount::InterfaceId || id == CitI::IInterface::InterfaceId))
            answer = &references_;
        return answer;
    }

private:
    TRefCountHelper<TComponent> references_{this};
};

}  // namespace CommonI

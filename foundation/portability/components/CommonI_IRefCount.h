#pragma once

#include <utility>

#include "foundation/portability/components/CitI_IInterface.h"

namespace CommonI {

// Every component counts its references and deletes itself with the last one.
class DORVEL_API IRefCount : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{F3524653-0FB8-4605-A6C1-6E80946A2CDD}"};

    virtual void AddReference() = 0;
    virtual void Release() = 0;
};

// Holds one reference to the component behind an interface.
template <class Interface>
class RefCountPtr {
public:
    RefCountPtr() = default;
    // Takes a reference of its own.
    explicit RefCountPtr(Interface* component) : RefCountPtr(Adopt(component)) {
        if (count_) count_->AddReference();
    }
    // Takes over a reference that the caller holds, such as that of a new component.
    static RefCountPtr Adopt(Interface* component) {
        RefCountPtr adopted;
        adopted.component_ = component;
        if (CitI::IInterface* any = component) adopted.count_ = any->query<IRefCount>();
        return adopted;
    }
    RefCountPtr(const RefCountPtr& other) : component_(other.component_), count_(other.count_) {
        if (count_) count_->AddReference();
    }
    RefCountPtr(RefCountPtr&& other) noexcept
        : component_(std::exchange(other.component_, nullptr)),
          count_(std::exchange(other.count_, nullptr)) {}
    RefCountPtr& operator=(RefCountPtr other) noexcept {
        std::swap(component_, other.component_);
        std::swap(count_, other.count_);
        return *this;
    }
    ~RefCountPtr() {
        if (count_) count_->Release();
    }

    // Hands the reference to the caller.
    Interface* Detach() {
        count_ = nullptr;
        return std::exchange(component_, nullptr);
    }

    Interface* get() const { return component_; }
    Interface* operator->() const { return component_; }
    Interface& operator*() const { return *component_; }
    explicit operator bool() const { return component_ != nullptr; }

    // Another interface of the same component, empty when it has none.
    template <class Other>
    RefCountPtr<Other> query() const {
        CitI::IInterface* any = component_;
        return RefCountPtr<Other>(any ? any->query<Other>() : nullptr);
    }

private:
    Interface* component_ = nullptr;
    IRefCount* count_ = nullptr;
};

}  // namespace CommonI

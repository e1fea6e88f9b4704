// The base classes of filters, pins and allocators. Such an object normally belongs to its creator:
// references to it don't count, and `Release` never deletes it. So the creator releases the graph first, and
// then deletes the object. Objects that the graph creates for itself come from `MakeCounted`.
#pragma once

#include "library/mediagraph/interfaces/Basics.h"

#include <mutex>

namespace ReRuv {

using D_CCritSec = std::recursive_mutex;
using ScopedCritSec = std::lock_guard<D_CCritSec>;

// Counts the living objects, so that leaks show.
class D_CBaseObject {
public:
    static int32_t ObjectCount() { return objectCount; }

protected:
    D_CBaseObject() { ++objectCount; }
    D_CBaseObject(const D_CBaseObject&) = delete;
    ~D_CBaseObject() { --objectCount; }

private:
    static inline std::atomic<int32_t> objectCount = 0;
};

// The object's own implementation of `D_IUnknown`, which an outer object calls if this one is a part of it.
struct D_INonDelegatingUnknown {
    virtual HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) = 0;
    virtual uint32_t NonDelegatingAddRef() = 0;
    virtual uint32_t NonDelegatingRelease() = 0;

protected:
    ~D_INonDelegatingUnknown() = default;
};

class D_CUnknown : public virtual D_IUnknown, public D_INonDelegatingUnknown, public D_CBaseObject {
public:
    // If there is an `outerObject`, all interfaces pass their `D_IUnknown` calls to it.
    explicit D_CUnknown(D_IUnknown* outerObject = nullptr) : outer(outerObject) {}
    ~D_CUnknown() override = default;

    HRESULT QueryInterface(InterfaceId id, void*& out) override;
    uint32_t AddRef() override;
    uint32_t Release() override;

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override; // derived classes call it last
    uint32_t NonDelegatingAddRef() override;
    uint32_t NonDelegatingRelease() override;

private:
    template <class Object, class... Arguments>
    friend Ref<Object> MakeCounted(Arguments&&... arguments);

    D_IUnknown* const outer;
    std::atomic<int32_t> references = 0;
    bool ownedByReferences = false;
};

// Creates an object that lives until its last reference is released.
template <class Object, class... Arguments>
Ref<Object> MakeCounted(Arguments&&... arguments) {
    auto* object = new Object(std::forward<Arguments>(arguments)...);
    static_cast<D_CUnknown*>(object)->ownedByReferences = true;
    return object;
}

} // namespace ReRuv

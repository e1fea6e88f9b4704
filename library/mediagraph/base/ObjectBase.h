// What filters, pins and allocators stand on. Such an object belongs to whoever made it: references to it are
// not counted up, and no `Release` destroys it. So its maker releases the graph first and deletes it then.
// Objects without such an owner, those that the graph makes for itself, come from `MakeCounted`.
#pragma once

#include "library/mediagraph/interfaces/Basics.h"

#include <mutex>

namespace ReRuv {

using D_CCritSec = std::recursive_mutex;
using ScopedCritSec = std::lock_guard<D_CCritSec>;

// Counts the objects that are alive, so that one that was forgotten shows.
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

// An object's own answers, also when it serves as a piece of another.
struct D_INonDelegatingUnknown {
    virtual HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) = 0;
    virtual uint32_t NonDelegatingAddRef() = 0;
    virtual uint32_t NonDelegatingRelease() = 0;

protected:
    ~D_INonDelegatingUnknown() = default;
};

class D_CUnknown : public virtual D_IUnknown, public D_INonDelegatingUnknown, public D_CBaseObject {
public:
    // All its interfaces speak for `outerObject`, when there is one.
    explicit D_CUnknown(D_IUnknown* outerObject = nullptr) : outer(outerObject) {}
    ~D_CUnknown() override = default;

    HRESULT QueryInterface(InterfaceId id, void*& out) override;
    uint32_t AddRef() override;
    uint32_t Release() override;

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override; // derived classes end with it
    uint32_t NonDelegatingAddRef() override;
    uint32_t NonDelegatingRelease() override;

private:
    template <class Object, class... Arguments>
    friend Ref<Object> MakeCounted(Arguments&&... arguments);

    D_IUnknown* const outer;
    std::atomic<int32_t> references = 0;
    bool ownedByReferences = false;
};

// An object that lives until its last reference is gone.
template <class Object, class... Arguments>
Ref<Object> MakeCounted(Arguments&&... arguments) {
    auto* object = new Object(std::forward<Arguments>(arguments)...);
    static_cast<D_CUnknown*>(object)->ownedByReferences = true;
    return object;
}

} // namespace ReRuv

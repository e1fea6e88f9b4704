/*
 * Sends each `D_IUnknown` call to the outer object if there is one, and otherwise to the object's
 * own non-delegating version. Derived classes therefore extend only `NonDelegatingQueryInterface`.
 */
#include "library/mediagraph/base/ObjectBase.h"

#include <algorithm>

namespace ReRuv {

HRESULT D_CUnknown::QueryInterface(InterfaceId id, void*& out) {
    return outer ? outer->QueryInterface(id, out) : NonDelegatingQueryInterface(id, out);
}

uint32_t D_CUnknown::AddRef() { return outer ? outer->AddRef() : NonDelegatingAddRef(); }

uint32_t D_CUnknown::Release() { return outer ? outer->Release() : NonDelegatingRelease(); }

HRESULT D_CUnknown::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    out = nullptr;
    return Offer<D_IUnknown>(*this, id, out) ? S_OK : E_NOINTERFACE;
}

uint32_t D_CUnknown::NonDelegatingAddRef() {
    return std::max(uint32_t(ownedByReferences ? ++references : references.load()), 1u);
}

uint32_t D_CUnknown::NonDelegatingRelease() {
    // Read before the decrement, because afterwards another thread may release the last reference
    // and delete the object.
    const bool mayEnd = ownedByReferences;
    const int32_t left = --references;
    if (left != 0 || !mayEnd) return std::max(uint32_t(left), 1u);
    references = 1; // the destructor may create and release references once more
    delete this;
    return 0;
}

} // namespace ReRuv

// Reference-counted objects with several interfaces: each interface can be asked for the others. The media
// graph and the byte stream of the sound converter are made of them.
//
//     if (const Ref<D_IMediaSeeking> seeking = Query<D_IMediaSeeking>(filter)) seeking->SetRate(2);
#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <string_view>
#include <utility>

namespace ReRuv {

using HRESULT = int32_t; // below 0: a failure
constexpr bool Failed(HRESULT result) { return result < 0; }
constexpr bool Succeeded(HRESULT result) { return result >= 0; }

inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1; // success, but the answer is "no" or the work is incomplete
inline constexpr HRESULT E_FAIL = -1;
inline constexpr HRESULT E_NOTIMPL = -2;
inline constexpr HRESULT E_NOINTERFACE = -3;
inline constexpr HRESULT E_POINTER = -4;
inline constexpr HRESULT E_INVALIDARG = -5;
inline constexpr HRESULT E_UNEXPECTED = -6;
inline constexpr HRESULT E_OUTOFMEMORY = -7;

using InterfaceId = std::string_view; // each interface has its own as `Id`

// Interfaces derive from it virtually, so that one object has it once.
struct D_IUnknown {
    static constexpr InterfaceId Id = "IUnknown";
    virtual HRESULT QueryInterface(InterfaceId id, void*& out) = 0; // adds a reference for the caller
    virtual uint32_t AddRef() = 0;
    virtual uint32_t Release() = 0;

protected:
    virtual ~D_IUnknown() = default;
};

// A counted reference to an object, or null.
template <class Object>
class Ref {
public:
    Ref() = default;
    Ref(Object* shared) : object(shared) {
        if (object) object->AddRef();
    }
    Ref(const Ref& other) : Ref(other.object) {}
    Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <std::derived_from<Object> Derived>
    Ref(const Ref<Derived>& other) : Ref(other.Get()) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~Ref() {
        if (object) object->Release();
    }

    // Takes over a reference that is counted already.
    static Ref Adopt(Object* counted) {
        Ref ref;
        ref.object = counted;
        return ref;
    }

    Object* Get() const { return object; }
    Object* operator->() const { return object; }
    Object& operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }
    bool operator==(const Ref&) const = default;

private:
    Object* object = nullptr;
};

// Null when the object doesn't offer the interface.
template <class Interface>
Ref<Interface> Query(D_IUnknown& object) {
    void* found = nullptr;
    if (Failed(object.QueryInterface(Interface::Id, found))) return {};
    return Ref<Interface>::Adopt(static_cast<Interface*>(found));
}

// The other side of `Query`: fills `out` and gives true when `id` is one of the interfaces.
template <class... Interfaces, class Object>
bool Offer(Object& object, InterfaceId id, void*& out) {
    const bool offered = ((id == Interfaces::Id && (out = static_cast<Interfaces*>(&object))) || ...);
    if (offered) object.AddRef();
    return offered;
}

// An object with one interface that destroys itself with its last reference. Made by `MakeSelfCounted`.
template <class Interface>
class SelfCounted : public Interface {
public:
    HRESULT QueryInterface(InterfaceId id, void*& out) override {
        out = nullptr;
        return Offer<Interface, D_IUnknown>(*this, id, out) ? S_OK : E_NOINTERFACE;
    }
    uint32_t AddRef() override { return ++references; }
    uint32_t Release() override {
        const uint32_t left = --references;
        if (left == 0) delete this;
        return left;
    }

private:
    std::atomic<uint32_t> references = 1;
};

template <class Object, class... Arguments>
Ref<Object> MakeSelfCounted(Arguments&&... arguments) {
    return Ref<Object>::Adopt(new Object(std::forward<Arguments>(arguments)...));
}

} // namespace ReRuv

// The basic types of the Live2D framework: texts, lists, ids and the renderer's objects, all in tracked
// memory.
#pragma once

#include "library/core/TracedLock.h"
#include "library/core/memory/TrackedMemory.h"

#include <array>
#include <optional>
#include <string_view>

namespace ReRuv {

struct Live2DObject {
    virtual ~Live2DObject() = default;

    static void* operator new(size_t size) noexcept { return TrackedAlloc(size); } // null without memory
    static void operator delete(void* object) { TrackedFree(object); }
};

template <class T>
using D_csmVector = TrackedVector<T>;

// A zero-terminated text. Up to `Capacity` - 2 units are stored in the object itself. A longer text needs
// memory; when there is none, the text is lost and reads as empty.
template <class Unit, size_t Capacity>
class ShortText {
public:
    ShortText() = default;
    explicit ShortText(std::basic_string_view<Unit> text) {
        try {
            if (text.size() + 1 >= Capacity) heap.resize(text.size() + 1);
            text.copy(heap.empty() ? inside.data() : heap.data(), text.size());
        } catch (const std::bad_alloc&) {
            lost = true;
        }
    }

    std::basic_string_view<Unit> View() const { return heap.empty() ? inside.data() : heap.data(); }
    const Unit* UnlessLost() const { return lost ? nullptr : View().data(); }

private:
    TrackedVector<Unit> heap;
    std::array<Unit, Capacity> inside{};
    bool lost = false;
};

// A UTF-8 text with a hash for quick comparisons. Conversions to other encodings are cached.
class D_csmString {
public:
    D_csmString() = default;
    D_csmString(const char* utf8);

    void Clear() { *this = D_csmString(); }

    int Length() const { return int(text.View().size()); }
    int32_t Hash() const { return hash; } // never -1

    // The pointers are valid until the text changes. A conversion returns null when there was no memory for
    // it.
    const char* Chars() const { return text.View().data(); }
    const char* InCharCode() const; // the library's 8-bit code
    const char16_t* Wide() const;

    bool operator==(const char* utf8) const { return text.View() == utf8; }
    bool operator==(const D_csmString& other) const {
        return hash == other.hash && text.View() == other.text.View();
    }

private:
    ShortText<char, 64> text;
    int32_t hash = 0;
    mutable std::optional<ShortText<char, 64>> inCharCode;
    mutable std::optional<ShortText<char16_t, 128>> wide;
};

// Stores each id only once, so ids can be compared by their addresses.
class Live2DIdTable : public Live2DObject {
public:
    static constexpr size_t Capacity = 65536;

    const D_csmString* Register(const char* id); // from any thread; null when the table is full
    int Count();

private:
    struct Id : Live2DObject {
        D_csmString text;
    };

    TracedLock lock;
    D_csmVector<std::unique_ptr<Id>> ids;
};

struct D_CubismRenderState_ReRuv : Live2DObject {
    struct Stored {};
    D_csmVector<Stored> stored;
};

// Objects that a renderer shares between its models. `Live2D_End` deletes them.
struct Live2DRendererObjects {
    std::unique_ptr<D_CubismRenderState_ReRuv> renderState;
    std::unique_ptr<Live2DObject> shared;
};
Live2DRendererObjects& Live2D_RendererObjects();
void Live2D_DeleteRendererObjects();

} // namespace ReRuv

/*
 * Implements the framework's texts, which are hashed once and converted on demand, the table that
 * gives each id one lasting address, and the owner of the renderer's shared objects.
 */
#include "library/live2d/Framework.h"

#include "library/text/CharCodes.h"
#include "platform/system/CodePages.h"

#include <ranges>

namespace ReRuv {
namespace {

// The sum of all bytes (as signed values), each times 31 to the power of its index. Never -1.
int32_t HashOf(std::string_view text) {
    uint32_t sum = 0;
    // Going backwards lets each step multiply what came later: "ab" gives 98, then 98 * 31 + 97 =
    // 3135. Unsigned arithmetic lets long texts wrap around.
    for (const char byte : text | std::views::reverse) sum = sum * 31 + uint32_t(int8_t(byte));
    return int32_t(sum) == -1 ? -2 : int32_t(sum);
}

} // namespace

// Hashes the stored copy, so `text` must stay declared before `hash`.
D_csmString::D_csmString(const char* utf8) : text(utf8), hash(HashOf(text.View())) {}

const char* D_csmString::InCharCode() const {
    if (!inCharCode) inCharCode.emplace(ConvertStringCharCode(text.View(), Utf8, GetCharCodeFormat()));
    return inCharCode->UnlessLost();
}

const char16_t* D_csmString::Wide() const {
    if (!wide) wide.emplace(Platform::Utf8ToUtf16(text.View()));
    return wide->UnlessLost();
}

const D_csmString* Live2DIdTable::Register(const char* id) {
    const D_csmString text = id;
    // Held over search and insertion, so two threads can't both add the same id.
    TracedLockGuard guard(lock);
    for (const auto& known : ids)
        if (known->text == text) return &known->text;
    // The new object is null when memory runs out, which ends like a full table. Each id has its
    // own allocation, so its address stays when the list grows.
    auto added = ids.size() < Capacity ? std::make_unique<Id>() : nullptr;
    if (!added) return nullptr;
    added->text = text;
    return &ids.emplace_back(std::move(added))->text;
}

int Live2DIdTable::Count() {
    TracedLockGuard guard(lock);
    return int(ids.size());
}

Live2DRendererObjects& Live2D_RendererObjects() {
    static Live2DRendererObjects objects;
    return objects;
}

void Live2D_DeleteRendererObjects() { Live2D_RendererObjects() = {}; }

} // namespace ReRuv

/*
 * Keeps system memory buffers by shape, so that repeated uploads needn't allocate each time.
 * `Transfer` takes an entry in its constructor and returns it in its destructor, and sends both
 * steps to the main thread because the pool has no lock of its own. An entry moves from free to in
 * use to idle; an idle one is reused for the same shape, or freed by age, by a full pool or when
 * memory runs out. Slots are emptied in place and not erased, so an index stays valid while its
 * entry is in use.
 */
#include "library/graphics/d3d9/TransferPool.h"

#include "library/core/LibThread.h"
#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/core/Time.h"
#include "library/graphics/d3d9/OnMainThread.h"

#include <algorithm>
#include <utility>

namespace ReRuv::D3D9 {
namespace {

// Goes into the log for each failed creation, also when the size was over the limit and no
// allocation was tried.
constexpr uint32_t OutOfMemoryCode = 0x8007000E;

int64_t Milliseconds() { return int64_t(GetSystemMicroseconds() / 1000); }

void LogFailure(std::string_view object, std::string_view position, const TransferShape& shape) {
    const size_t bytes = GetTrackedByteCount();
    LogFormat("メモリ%sの作成に失敗しました%s  エラーコード:0x%08x SizeX:%d SizeY:%d Format:%d "
              "総メモリ確保数:%d 総確保メモリサイズ:%dByte(%dKByte)",
              object, position, OutOfMemoryCode, shape.size.width, shape.size.height, shape.format,
              GetTrackedBlockCount(), bytes, bytes / 1024);
}

} // namespace

// Counts one face even for a cube map, since faces are converted one at a time. A size of 8x2 with
// 3 levels has 16 + 4 + 2 = 22 pixels, which makes 88 bytes at 4 bytes each.
size_t TransferShape::Bytes() const {
    size_t pixels = 0;
    for (int level = 0; level < levels; ++level)
        pixels += size_t(std::max(size.width >> level, 1)) * size_t(std::max(size.height >> level, 1));
    return pixels * size_t(Platform::BytesPerUnit(format));
}

BaseImage ImageIn(uint8_t* memory, IntSize size, PixelFormat format) {
    return {*GetColorFormat(format), size.width, size.height, size.width * Platform::BytesPerUnit(format),
            memory};
}

int TransferPool::Get(const TransferShape& shape) {
    int matches = 0;
    for (Entry& entry : entries) {
        if (!entry.memory || entry.shape != shape) continue;
        if (!entry.inUse) {
            entry.inUse = true;
            ++entry.useCount;
            return int(&entry - entries.data());
        }
        // Only entries in use get this far, so this limits how many of one shape are out at once.
        if (++matches == MostOfOneShape) return -1;
    }
    const int slot = FreeSlot();
    if (slot < 0) return -1;
    // Overwriting the slot frees the memory of an idle entry that had to make room.
    Entry& entry = entries[size_t(slot)] = {.shape = shape, .useCount = 1};
    if (!CreateObject(entry)) {
        // Gives up the idle buffers and tries once more. `Release` passes over this entry because
        // it has no memory yet, so its shape survives for the second try.
        Release(true);
        if (!CreateObject(entry)) return -1;
    }
    entry.inUse = true;
    return slot;
}

// A free slot; in a full pool, the slot of the entry that was used least often.
int TransferPool::FreeSlot() {
    const auto free = std::ranges::find_if(entries, [](const Entry& entry) { return !entry.memory; });
    const int slot = int(free - entries.begin());
    // Without a free slot, `slot` equals the number of entries, which is the index of the one
    // appended here.
    if (slot < Capacity) {
        if (free == entries.end()) entries.emplace_back();
        return slot;
    }
    // Stays -1 if all entries are in use. Among equal use counts the last one is chosen.
    int least = -1;
    for (int index = 0; index < Capacity; ++index)
        if (!(*this)[index].inUse && (least < 0 || (*this)[index].useCount <= (*this)[least].useCount))
            least = index;
    return least;
}

bool TransferPool::CreateObject(Entry& entry) {
    const size_t bytes = entry.shape.Bytes();
    if (bytes <= size_t(MaxImageBytes) * 4) entry.memory.reset(static_cast<uint8_t*>(TrackedAlloc(bytes)));
    if (entry.memory) return true;
    const bool isSurface = kind == Surfaces;
    const char* object = isSurface          ? "サーフェス"
                         : entry.shape.cube ? "キューブマップテクスチャ"
                                            : "テクスチャ";
    LogFailure(object, isSurface ? " PosNo.1" : "", entry.shape);
    // The full list of entries is logged only at a pool's first failure. A cube map returns before
    // the flag is set, so it doesn't use up that one report.
    if (entry.shape.cube || std::exchange(hasFailedBefore, true)) return false;
    LogFailure(object, isSurface ? " PosNo.2" : "", entry.shape);
    LogFormat("非管理テクスチャへのデータ転送用システムメモリ配置%sの数：%d", object, Count());
    LogEntries();
    return false;
}

void TransferPool::LogEntries() const {
    for (size_t index = 0; index < entries.size(); ++index) {
        const auto& [shape, memory, inUse, useCount, returnTime] = entries[index];
        if (!memory) continue;
        std::string size = FormatText("SizeX:%d SizeY:%d", shape.size.width, shape.size.height);
        if (kind == Textures)
            size = FormatText("CubeMap:%d %s MipMapCount:%d", shape.cube, size, shape.levels);
        LogFormat("No%d. UseFlag:%d UseCount:%d %s Format:%d", index, inUse, useCount, size, shape.format);
    }
}

// Accepts the -1 of a `Transfer` that got no entry. A second return doesn't renew the idle time.
void TransferPool::Return(int index) {
    if (index < 0 || size_t(index) >= entries.size()) return;
    Entry& entry = entries[size_t(index)];
    if (std::exchange(entry.inUse, false)) entry.returnTime = Milliseconds();
}

int TransferPool::Count() const {
    return int(std::ranges::count_if(entries, [](const Entry& entry) { return entry.memory != nullptr; }));
}

int TransferPool::CountInUse(const TransferShape& shape) const {
    return int(std::ranges::count_if(
        entries, [&](const Entry& entry) { return entry.inUse && entry.shape == shape; }));
}

// With `keepInUse` false, buffers in use are freed too, so no `Transfer` may still be working with
// one.
void TransferPool::Release(bool keepInUse) {
    for (Entry& entry : entries)
        if (entry.memory && !(keepInUse && entry.inUse)) entry = {};
}

void TransferPool::ReleaseIdle() {
    const int64_t now = Milliseconds();
    for (Entry& entry : entries)
        if (entry.memory && !entry.inUse && now - entry.returnTime >= IdleMilliseconds) entry = {};
}

Transfer::Transfer(TransferPool& pool, const TransferShape& shape) : pool(pool) {
    while (OnMainThread([&] { return TakeOrMustWait(shape); })) {
        if (!IsLoadingThread()) RunMainThreadRequests(); // loading threads need these to return their entries
        SleepMilliseconds(1);
    }
}

// True when no entry could be taken but a loading thread will return one.
bool Transfer::TakeOrMustWait(const TransferShape& shape) {
    index = pool.Get(shape);
    if (index >= 0) memory = pool[index].memory.get();
    // Waits only if the shape's limit is the cause and loading requests are pending. After any
    // other failure `Memory()` stays null and the caller has to handle it.
    return index < 0 && pool.CountInUse(shape) >= TransferPool::MostOfOneShape &&
           GetAsyncLoadRequestCount() > 0 && !IsLibraryEndFlagSet();
}

Transfer::~Transfer() {
    OnMainThread([&] { pool.Return(index); });
}

} // namespace ReRuv::D3D9

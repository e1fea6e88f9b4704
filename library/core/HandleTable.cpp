/*
 * Keeps the live objects of one kind in an array of slots and in a list linked by age, and finds
 * the table of a kind through `tables`. `Register` has to come first; then `Add` picks a slot,
 * builds the handle and links the record, and `Remove` undoes that. Lookups compare the whole
 * handle with the record's own, so an outdated check number finds nothing. Deletions settle
 * pending loads before they take the lock.
 */
#include "library/core/HandleTable.h"

#include "library/core/Log.h"
#include "library/core/memory/TrackedMemory.h"

#include <algorithm>
#include <array>

namespace ReRuv {
namespace {

// Bits 26 to 30 hold the kind, 18 to 25 the check number and 0 to 17 the slot. Font is 8, so its
// first automatic handle is 8 << 26 | 1 << 18 | 0 = 537133056.
constexpr int TypeShift = 26;
constexpr int CheckShift = 18;
constexpr int LastCheckNumber = 254;

std::array<HandleTableBase*, 32> tables{};

// Only the kind counts here; the table checks the rest of the handle. A negative handle and a kind
// without a table both give -1.
template <class Call>
int WithTableOf(int handle, Call call) {
    HandleTableBase* table = handle < 0 ? nullptr : tables[size_t(handle >> TypeShift)];
    return table ? call(*table) : -1;
}

} // namespace

// As this is `noexcept`, a null result makes the `new` expression give null without running a
// constructor, and `Add` turns that into -1.
void* HandleRecord::operator new(size_t size) noexcept { return TrackedAlloc(size); }

void* HandleRecord::operator new(size_t size, std::align_val_t alignment) noexcept {
    return TrackedAllocAligned(size, size_t(alignment));
}

void HandleRecord::operator delete(void* record) { TrackedFree(record); }

HandleTableBase::~HandleTableBase() { Unregister(); }

int HandleTableBase::Register(const HandleTypeSettings& wanted) {
    TracedLockGuard guard(lock);
    HandleTableBase*& entry = tables[size_t(wanted.type)];
    if (entry || IsRegistered() || wanted.maximum < 1 || wanted.maximum > SlotMask + 1) return -1;
    settings = wanted;
    slots.reserve(size_t(wanted.maximum)); // costs no memory until it is used; `slots` never reallocates
    entry = this;
    return 0;
}

int HandleTableBase::Unregister() {
    // Gives -1 for an unregistered table, so its destructor doesn't clear an entry of `tables`
    // that belongs to another.
    if (DeleteAllBut({}) < 0) return -1;
    TracedLockGuard guard(lock);
    while (newest) Remove(*newest); // objects that `mustStay` kept
    slots.clear();
    mustStay = {};
    tables[size_t(settings.type)] = nullptr;
    // From here on `IsRegistered` is false. `lastCheckNumber` isn't reset, so the numbering goes
    // on after a new `Register`.
    settings.maximum = 0;
    return 0;
}

// Tries the slots beside the used range first, so that a search through all of them is rare.
size_t HandleTableBase::ChooseSlot(int wantedHandle) const {
    const size_t wanted = size_t(wantedHandle & SlotMask), maximum = size_t(settings.maximum);
    if (wantedHandle >= 0 && wanted < maximum && (wanted >= slots.size() || !slots[wanted])) return wanted;
    if (count == 0) return 0;
    if (highest + 1 < maximum) return highest + 1;
    if (lowest >= 2) return lowest - 1;
    // Reached only when the last slot is in use, so `slots` has its full length. `Add` has ruled
    // out a full table, so there is a gap: with maximum 4 and slots 0, 1 and 3 in use, this gives
    // 2.
    return size_t(std::find(slots.begin(), slots.end(), nullptr) - slots.begin());
}

int HandleTableBase::Add(std::unique_ptr<HandleRecord> record, const HandleOptions& options) {
    TracedLockGuard guard(lock);
    if (!IsRegistered()) return -1;
    if (count == settings.maximum) {
        LogFormat("%sハンドルの数が限界数( %d )に達していて新たなハンドルを作成できません", settings.name,
                  settings.maximum);
        return -1;
    }
    if (!record) {
        LogFormat("%sハンドルのデータを格納するメモリ領域の確保に失敗しました", settings.name);
        return -1;
    }
    const size_t slot = ChooseSlot(options.wantedHandle);
    int checkNumber = options.wantedHandle >> CheckShift & 0xFF;
    // A wanted handle brings its own check number and leaves the counter alone. The others get 1
    // to 254, then 0 and so on, so automatic numbers repeat after 255 handles.
    if (options.wantedHandle < 0) {
        checkNumber = lastCheckNumber == LastCheckNumber ? 0 : lastCheckNumber + 1;
        lastCheckNumber = checkNumber;
    }
    record->handle = int(settings.type) << TypeShift | checkNumber << CheckShift | int(slot);
    record->resetVariable = options.resetVariable;
    record->older = newest;
    if (newest) newest->newer = record.get();
    newest = record.get();
    lowest = count ? std::min(lowest, slot) : slot;
    highest = count ? std::max(highest, slot) : slot;
    ++count;
    if (slot >= slots.size()) slots.resize(slot + 1);
    slots[slot] = std::move(record);
    // Comes after the store in `slots`, since this call gets only the handle to find the record
    // by.
    if (options.asynchronous) IncAsyncCount(newest->handle, -1);
    return newest->handle;
}

void HandleTableBase::Remove(HandleRecord& record) {
    const size_t slot = size_t(record.handle & SlotMask);
    // Destroyed at the end of this function: the record's destructor may use the table.
    const std::unique_ptr<HandleRecord> removed = std::move(slots[slot]);
    // The variable must outlive the object, or be replaced through `SetResetVariable` before it
    // goes.
    if (record.resetVariable) *record.resetVariable = -1;
    (record.newer ? record.newer->older : newest) = record.older;
    if (record.older) record.older->newer = record.newer;
    // While `count` isn't 0, both scans below are sure to meet a used slot. With slots 2, 5 and 9
    // in use, removing 9 moves `highest` to 5.
    if (--count == 0) {
        lowest = highest = 0;
        return;
    }
    while (!slots[highest]) --highest;
    while (!slots[lowest]) ++lowest;
}

int HandleTableBase::Delete(int handle) {
    const int loading = IsAsyncLoading(handle);
    if (loading < 0) return -1;
    // Comes before the lock, because the wait may be for a load that needs this lock to finish.
    // The object may be gone afterwards, hence the new lookup.
    if (loading) DropOrAwaitLoads(handle);
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record || (mustStay && mustStay(*record))) return 0;
    // `mustStay` may itself have deleted this object.
    if ((record = FindRecord(handle))) Remove(*record);
    return 0;
}

int HandleTableBase::SetResetVariable(int handle, int* variable) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record) return -1;
    record->resetVariable = variable;
    return 0;
}

// Gives numbers rather than pointers, so a caller may delete objects while it goes through them,
// if it looks each one up again.
std::vector<int> HandleTableBase::Handles() const {
    TracedLockGuard guard(lock);
    std::vector<int> handles;
    for (const HandleRecord* record = newest; record; record = record->older)
        handles.push_back(record->handle);
    return handles;
}

// Holds no lock between the deletions, so that they can wait for loads.
int HandleTableBase::DeleteAllBut(const Filter& keep) {
    if (!IsRegistered()) return -1;
    const auto shallGo = [&](int handle) {
        TracedLockGuard guard(lock);
        HandleRecord* record = FindRecord(handle);
        return record && !(keep && keep(*record));
    };
    // `mustStay` may keep an object only as long as others use it, so this repeats until a pass deletes
    // nothing.
    for (int before = -1; before != count;) {
        // If A is newer than B and must stay while B lives, the passes bring `count` from 2 to 1
        // and then to 0; a third changes nothing and ends the loop.
        before = count;
        for (const int handle : Handles())
            if (shallGo(handle)) Delete(handle);
    }
    return 0;
}

void HandleTableBase::Dump() const {
    TracedLockGuard guard(lock);
    for (const HandleRecord* record = newest; record; record = record->older)
        if (!record->IsLoading()) record->Dump();
}

int DeleteHandle(int handle) {
    return WithTableOf(handle, [&](HandleTableBase& table) { return table.Delete(handle); });
}

int SetHandleResetVariable(int handle, int* variable) {
    return WithTableOf(handle,
                       [&](HandleTableBase& table) { return table.SetResetVariable(handle, variable); });
}

int IsHandleAsyncLoading(int handle) {
    return WithTableOf(handle, [&](HandleTableBase& table) { return table.IsAsyncLoading(handle); });
}

int WaitHandleAsyncLoad(int handle) {
    return WithTableOf(handle, [&](HandleTableBase& table) { return table.WaitAsyncLoad(handle); });
}

int SetHandleLoadedCallback(int handle, std::function<void(int)> whenLoaded) {
    return WithTableOf(handle,
                       [&](HandleTableBase& table) { return table.SetLoadedCallback(handle, whenLoaded); });
}

int DeleteHandleWhenLoaded(int handle) {
    return WithTableOf(handle, [&](HandleTableBase& table) { return table.DeleteWhenLoaded(handle); });
}

int IncHandleAsyncCount(int handle, int request) {
    return WithTableOf(handle, [&](HandleTableBase& table) { return table.IncAsyncCount(handle, request); });
}

int DecHandleAsyncCount(int handle) {
    return WithTableOf(handle, [&](HandleTableBase& table) { return table.DecAsyncCount(handle); });
}

void DumpHandles() {
    for (const HandleTableBase* table : tables)
        if (table) table->Dump();
}

} // namespace ReRuv

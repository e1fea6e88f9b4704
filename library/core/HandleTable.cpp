#include "library/core/HandleTable.h"

#include "library/core/Log.h"

#include <algorithm>
#include <array>

namespace ReRuv {
namespace {

constexpr int TypeShift = 26;
constexpr int CheckShift = 18;
constexpr int LastCheckNumber = 254;

std::array<HandleTableBase*, 32> tables{};

HandleTableBase* TableOf(int handle) { return handle < 0 ? nullptr : tables[size_t(handle >> TypeShift)]; }

} // namespace

HandleTableBase::~HandleTableBase() { Unregister(); }

int HandleTableBase::Register(const HandleTypeSettings& wanted) {
    TracedLockGuard guard(lock);
    HandleTableBase*& entry = tables[size_t(wanted.type)];
    if (entry || IsRegistered() || wanted.maximum < 1 || wanted.maximum > SlotMask + 1) return -1;
    settings = wanted;
    slots.reserve(size_t(wanted.maximum)); // memory that nobody touches yet, and that never moves
    entry = this;
    return 0;
}

int HandleTableBase::Unregister() {
    TracedLockGuard guard(lock);
    if (!IsRegistered()) return -1;
    DeleteAllBut({});
    while (newest) Remove(*newest); // what wanted to stay
    slots.clear();
    mustStay = {};
    tables[size_t(settings.type)] = nullptr;
    settings.maximum = 0;
    return 0;
}

// The ends of the used range come first, so that a search through the slots is rare.
size_t HandleTableBase::ChooseSlot(int wantedHandle) const {
    const size_t wanted = size_t(wantedHandle & SlotMask), maximum = size_t(settings.maximum);
    if (wantedHandle >= 0 && wanted < maximum && (wanted >= slots.size() || !slots[wanted])) return wanted;
    if (count == 0) return 0;
    if (highest + 1 < maximum) return highest + 1;
    if (lowest >= 2) return lowest - 1;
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
    const size_t slot = ChooseSlot(options.wantedHandle);
    int checkNumber = options.wantedHandle >> CheckShift & 0xFF;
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
    return newest->handle;
}

void HandleTableBase::Remove(HandleRecord& record) {
    const size_t slot = size_t(record.handle & SlotMask);
    const std::unique_ptr<HandleRecord> removed = std::move(slots[slot]); // freed last: it may use the table
    if (record.resetVariable) *record.resetVariable = -1;
    (record.newer ? record.newer->older : newest) = record.older;
    if (record.older) record.older->newer = record.newer;
    if (--count == 0) {
        lowest = highest = 0;
        return;
    }
    while (!slots[highest]) --highest;
    while (!slots[lowest]) ++lowest;
}

int HandleTableBase::Delete(int handle) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record) return -1;
    if (mustStay && mustStay(*record)) return 0;
    // The question may have led to the deletion of this very object.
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

std::vector<int> HandleTableBase::Handles() const {
    TracedLockGuard guard(lock);
    std::vector<int> handles;
    for (const HandleRecord* record = newest; record; record = record->older)
        handles.push_back(record->handle);
    return handles;
}

int HandleTableBase::DeleteAllBut(const Filter& keep) {
    TracedLockGuard guard(lock);
    if (!IsRegistered()) return -1;
    // An object may stay only while others use it, so passes go on as long as one of them deleted something.
    for (int before = -1; before != count;) {
        before = count;
        for (const int handle : Handles()) {
            HandleRecord* record = FindRecord(handle);
            if (record && !(keep && keep(*record))) Delete(handle);
        }
    }
    return 0;
}

int DeleteHandle(int handle) {
    HandleTableBase* table = TableOf(handle);
    return table ? table->Delete(handle) : -1;
}

int SetHandleResetVariable(int handle, int* variable) {
    HandleTableBase* table = TableOf(handle);
    return table ? table->SetResetVariable(handle, variable) : -1;
}

} // namespace ReRuv

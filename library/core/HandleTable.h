// Objects that callers name by a number. A handle holds the kind of its object, a check number and a slot, so
// one that is gone is never mistaken for a newer object: it finds nothing.
//
//     struct FontRecord : HandleRecord { std::string name; };
//     HandleTable<FontRecord> fonts;
//     fonts.Register({HandleType::Font, 256, "Font"});
//     int handle = fonts.Create();
//     if (FontRecord* font = fonts.Find(handle)) font->name = "...";
#pragma once

#include "library/core/TracedLock.h"

#include <atomic>
#include <functional>
#include <memory>
#include <new>
#include <type_traits>
#include <vector>

namespace ReRuv {

enum class HandleType : int {
    Graph = 1,
    SoftImage,
    Sound,
    SoftSound,
    Music,
    Movie,
    Mask,
    Font,
    KeyInput,
    Socket,
    Light,
    Shader,
    ModelBase,
    Model,
    VertexBuffer,
    IndexBuffer,
    File,
    ShadowMap,
    ShaderConstantBuffer,
    Live2DModel
};

// What every object carries. It lives in tracked memory, and its destructor frees what it owns.
struct HandleRecord {
    HandleRecord() = default;
    HandleRecord(const HandleRecord&) = delete;
    virtual ~HandleRecord() = default;

    static void* operator new(size_t size) noexcept; // null when there is no memory
    static void* operator new(size_t size, std::align_val_t alignment) noexcept;
    static void operator delete(void* record);

    virtual void Dump() const {} // describes the object in the log
    bool IsLoading() const { return loading.count != 0; }

    int handle = -1;
    int* resetVariable = nullptr; // becomes -1 when the object is deleted

private:
    friend class HandleTableBase;
    HandleRecord* newer = nullptr;
    HandleRecord* older = nullptr;
    struct {
        std::atomic<int> count = 0; // loads that the object still waits for
        int request = -1;           // the one that will lower the count
        uint32_t thread = 0;        // that raised it last
        int result = 0;             // of the last load
        bool deleteWhenLoaded = false;
        std::function<void(int)> whenLoaded;
    } loading;
};

struct HandleTypeSettings {
    HandleType type{};
    int maximum = 0; // live objects, at most 262144
    const char* name = "";
};

struct HandleOptions {
    int wantedHandle = -1; // given again when its slot is free
    int* resetVariable = nullptr;
    bool asynchronous =
        false; // it begins with one load pending, which its creator ends: `DecHandleAsyncCount`
};

// See loading/LoadIntoHandle.h.
struct HandleLoad {
    std::function<bool()> decode;
    std::function<int(HandleRecord&)> install;
    bool failureDeletes = false;
};

// Works for every kind; `HandleTable` adds the type of the record.
class HandleTableBase {
public:
    HandleTableBase() = default;
    HandleTableBase(const HandleTableBase&) = delete;
    ~HandleTableBase();

    int Register(const HandleTypeSettings& settings); // -1 when the kind is registered already
    int Unregister(); // deletes every object; later handles still differ from old ones
    bool IsRegistered() const { return settings.maximum > 0; }

    int Delete(int handle); // -1 when there is none; drops a queued load and waits for a running one
    int SetResetVariable(int handle, int* variable);
    int Count() const { return count; }
    TracedLock& Lock() { return lock; } // held by each call here; for callers whose objects may go meanwhile
    void Dump() const;

    // As the functions at the end of this file.
    int IncAsyncCount(int handle, int request);
    int DecAsyncCount(int handle);
    int IsAsyncLoading(int handle) const;
    int WaitAsyncLoad(int handle) const;
    int SetLoadedCallback(int handle, std::function<void(int)> whenLoaded);
    int DeleteWhenLoaded(int handle);
    int Load(int handle, HandleLoad load, bool asynchronous);

protected:
    using Filter = std::function<bool(HandleRecord&)>;

    int Add(std::unique_ptr<HandleRecord> record, const HandleOptions& options);
    HandleRecord* FindRecord(int handle) const {
        if (handle < 0 || size_t(handle & SlotMask) >= slots.size()) return nullptr;
        HandleRecord* record = slots[size_t(handle & SlotMask)].get();
        return record && record->handle == handle ? record : nullptr;
    }
    HandleRecord* FindLoadedRecord(int handle) const {
        HandleRecord* record = FindRecord(handle);
        return record && record->IsLoading() ? CompleteLoad(handle) : record;
    }
    int DeleteAllBut(const Filter& keep);
    std::vector<int> Handles() const; // newest first

    Filter mustStay; // asked before each deletion; true: the object stays, the deletion still gives 0

private:
    static constexpr int SlotMask = 0x3FFFF;

    size_t ChooseSlot(int wantedHandle) const;
    void Remove(HandleRecord& record);

    int Install(int handle, const HandleLoad& load, bool decoded);
    void FinishIfLoaded(HandleRecord& record);
    HandleRecord* CompleteLoad(int handle) const;
    void DropOrAwaitLoads(int handle);

    HandleTypeSettings settings;
    std::vector<std::unique_ptr<HandleRecord>> slots;
    HandleRecord* newest = nullptr;
    int count = 0;
    size_t lowest = 0, highest = 0; // slots in use
    int lastCheckNumber = 0;
    mutable TracedLock lock;
};

template <class Record>
class HandleTable : public HandleTableBase {
    static_assert(std::is_base_of_v<HandleRecord, Record>);

public:
    // `mustStay` sees each object that is about to be deleted and may keep it by answering true.
    int Register(const HandleTypeSettings& settings, std::function<bool(Record&)> mustStayWhenDeleted = {}) {
        const int result = HandleTableBase::Register(settings);
        if (result == 0 && mustStayWhenDeleted)
            mustStay = [ask = std::move(mustStayWhenDeleted)](HandleRecord& record) {
                return ask(static_cast<Record&>(record));
            };
        return result;
    }

    // -1 when the kind is not registered or has reached its maximum.
    int Create(const HandleOptions& options = {}) { return Add(std::make_unique<Record>(), options); }

    // Takes no lock; other threads than the main one hold `Lock()`. An object that is still being loaded is
    // finished first on the main thread, and not found on others.
    Record* Find(int handle) const { return static_cast<Record*>(FindLoadedRecord(handle)); }
    Record* FindEvenIfLoading(int handle) const { return static_cast<Record*>(FindRecord(handle)); }

    // Deletes what `keep` doesn't answer true for.
    int DeleteAll(const std::function<bool(const Record&)>& keep = {}) {
        if (!keep) return DeleteAllBut({});
        return DeleteAllBut([&](HandleRecord& record) { return keep(static_cast<const Record&>(record)); });
    }

    // From the newest to the oldest, without those that are being loaded. `visit` may delete any of them.
    template <class Visit>
    void ForEach(Visit visit) {
        for (const int handle : Handles())
            if (Record* record = FindEvenIfLoading(handle); record && !record->IsLoading()) visit(*record);
    }
};

// For any kind. -1 when there is no such object.
int DeleteHandle(int handle);
int SetHandleResetVariable(int handle, int* variable);

int IsHandleAsyncLoading(int handle); // 1 or 0
int WaitHandleAsyncLoad(int handle);  // -1 also when the load failed

// Both happen as soon as no load is pending, which may be at once, or inside any call that waits for a load.
int SetHandleLoadedCallback(int handle, std::function<void(int handle)> whenLoaded);
int DeleteHandleWhenLoaded(int handle);

// For loads that don't go through `LoadIntoHandle`: count first, then let the work begin. `request` is the
// index of the request that will lower the count, or -1 when the calling thread does it.
int IncHandleAsyncCount(int handle, int request);
int DecHandleAsyncCount(int handle);

void DumpHandles(); // every object of every kind, to the log

} // namespace ReRuv

// Objects that callers refer to by a number, the handle. It holds the object's kind, its slot and a check
// number, so the handle of a deleted object finds nothing, even when a newer object has taken the slot.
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

// The base of every object in a table. It lives in tracked memory, and its destructor frees what it owns.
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
        int request = -1;           // index of the request that will lower `count`
        uint32_t thread = 0;        // the thread that last raised `count`
        int result = 0;             // result of the last load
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
    int wantedHandle = -1; // the new object gets this handle if its slot is free
    int* resetVariable = nullptr;
    // The object starts with one pending load; its creator ends that with `DecHandleAsyncCount`.
    bool asynchronous = false;
};

// See loading/LoadIntoHandle.h.
struct HandleLoad {
    std::function<bool()> decode;
    std::function<int(HandleRecord&)> install;
    bool failureDeletes = false;
};

// What the tables of all kinds share; `HandleTable` adds the type of the record.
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
    // Every call here takes the lock. Hold it yourself while another thread could delete the object you use.
    TracedLock& Lock() { return lock; }
    void Dump() const;

    // These do the work of the functions with similar names at the end of this file.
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

    // Asked before each deletion; if it gives true, the object stays and `Delete` still gives 0.
    Filter mustStay;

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
    size_t lowest = 0, highest = 0; // first and last slot in use
    int lastCheckNumber = 0;
    mutable TracedLock lock;
};

template <class Record>
class HandleTable : public HandleTableBase {
    static_assert(std::is_base_of_v<HandleRecord, Record>);

public:
    // `mustStayWhenDeleted` is asked before an object is deleted, and keeps it by giving true.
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

    // Deletes every object for which `keep` doesn't give true.
    int DeleteAll(const std::function<bool(const Record&)>& keep = {}) {
        if (!keep) return DeleteAllBut({});
        return DeleteAllBut([&](HandleRecord& record) { return keep(static_cast<const Record&>(record)); });
    }

    // Visits the objects from the newest to the oldest and skips those that are being loaded. `visit` may
    // delete any object.
    template <class Visit>
    void ForEach(Visit visit) {
        for (const int handle : Handles())
            if (Record* record = FindEvenIfLoading(handle); record && !record->IsLoading()) visit(*record);
    }
};

// These take handles of any kind. They give -1 when there is no such object.
int DeleteHandle(int handle);
int SetHandleResetVariable(int handle, int* variable);

int IsHandleAsyncLoading(int handle); // 1 or 0
int WaitHandleAsyncLoad(int handle);  // -1 also when the load failed

// The callback or the deletion comes as soon as no load is pending: at once, in a later message step, or
// inside any call that waits for a load.
int SetHandleLoadedCallback(int handle, std::function<void(int handle)> whenLoaded);
int DeleteHandleWhenLoaded(int handle);

// For loads that don't go through `LoadIntoHandle`: raise the count before the work begins. `request` is the
// index of the request that will lower the count, or -1 when the calling thread does it.
int IncHandleAsyncCount(int handle, int request);
int DecHandleAsyncCount(int handle);

void DumpHandles(); // every object of every kind, to the log

} // namespace ReRuv

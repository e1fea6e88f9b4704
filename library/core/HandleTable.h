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

#include <functional>
#include <memory>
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

// What every object carries. Its destructor frees what it owns.
struct HandleRecord {
    HandleRecord() = default;
    HandleRecord(const HandleRecord&) = delete;
    virtual ~HandleRecord() = default;

    int handle = -1;
    int* resetVariable = nullptr; // becomes -1 when the object is deleted

private:
    friend class HandleTableBase;
    HandleRecord* newer = nullptr;
    HandleRecord* older = nullptr;
};

struct HandleTypeSettings {
    HandleType type{};
    int maximum = 0; // live objects, at most 262144
    const char* name = "";
};

struct HandleOptions {
    int wantedHandle = -1; // given again when its slot is free
    int* resetVariable = nullptr;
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

    int Delete(int handle); // -1 when there is none
    int SetResetVariable(int handle, int* variable);
    int Count() const { return count; }
    TracedLock& Lock() { return lock; } // held by each call here; for callers whose objects may go meanwhile

protected:
    using Filter = std::function<bool(HandleRecord&)>;

    int Add(std::unique_ptr<HandleRecord> record, const HandleOptions& options);
    HandleRecord* FindRecord(int handle) const {
        if (handle < 0 || size_t(handle & SlotMask) >= slots.size()) return nullptr;
        HandleRecord* record = slots[size_t(handle & SlotMask)].get();
        return record && record->handle == handle ? record : nullptr;
    }
    int DeleteAllBut(const Filter& keep);
    std::vector<int> Handles() const; // newest first

    Filter mustStay; // asked before each deletion; true: the object stays, the deletion still gives 0

private:
    static constexpr int SlotMask = 0x3FFFF;

    size_t ChooseSlot(int wantedHandle) const;
    void Remove(HandleRecord& record);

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

    Record* Find(int handle) const { return static_cast<Record*>(FindRecord(handle)); }

    // Deletes what `keep` doesn't answer true for.
    int DeleteAll(const std::function<bool(const Record&)>& keep = {}) {
        if (!keep) return DeleteAllBut({});
        return DeleteAllBut([&](HandleRecord& record) { return keep(static_cast<const Record&>(record)); });
    }

    // From the newest to the oldest. `visit` may delete any of them.
    template <class Visit>
    void ForEach(Visit visit) {
        for (const int handle : Handles())
            if (Record* record = Find(handle)) visit(*record);
    }
};

// For any kind. -1 when there is no such object.
int DeleteHandle(int handle);
int SetHandleResetVariable(int handle, int* variable);

} // namespace ReRuv

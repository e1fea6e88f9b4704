// The game's own variables, and access to every value that scripts can name: variables, database cells,
// system values, places of characters. Plain data; every save holds one.
#pragma once

#include "runtime/data/VariableAddress.h"

#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

class Database;
struct SystemState;

// What takes the place of the live records while a value of a save slot is read or written.
struct SavedRecords {
    SystemState& state;
    Database& changeableDatabase;
};

// A number that is unique to a store. Assigning another store to this one changes it.
struct StoreStamp {
    StoreStamp();
    StoreStamp(const StoreStamp&) : StoreStamp() {}
    StoreStamp& operator=(const StoreStamp&) { return number = StoreStamp().number, *this; }
    uint64_t number;
};

constexpr int32_t MaximumMaps = 10'000; // events on maps from this number on have no self variables

class VariableStore {
public:
    StoreStamp stamp; // pointers to cells are valid until it changes

    // The map that the next access to a map event's self variable refers to; -1 the current one. Reads and
    // writes of values, and writes of texts, set it back.
    int32_t selfVariableMap = -1;

    // By map, event and slot; grows when written.
    std::vector<std::vector<std::vector<int32_t>>> mapSelfVariables;
    std::vector<std::vector<int32_t>> variableBlocks;        // 0 normal, 1 to 9 reserve
    std::vector<std::string> stringVariables;                // grows when written
    std::vector<std::vector<int32_t>> commonSelfInts;        // by common event: 100 each
    std::vector<std::vector<std::string>> commonSelfStrings; // by common event: 5 each

    // All values 0 or empty, with the sizes that the live system database and common events ask for.
    void Reset();
    void MakeRoomForCommonEvents(); // self variables for those that have none yet

    // The place of a variable, or of an integer self variable of a common event. Null when there is none.
    int32_t* Cell(const VariableAddress& place);
    int32_t* MapSelfCell(int32_t map, const VariableAddress& place); // makes room; null for no map

    // `Cell` by address, or an integer of a database, which moves when its type grows. Null for all others.
    int32_t* ResolveVariableAddress(int32_t address, int32_t runningCommonEvent);

    bool IsIntVariable(int32_t address) const; // also true for constants and for addresses without a place

    // Any value by its address; those that the store and the databases don't hold come from `ValueHost`. A
    // place that does not exist reads as 0, empty or "<<ERROR>>" and takes nothing. The script goes on, after
    // a report where the address is plainly a mistake.
    int32_t GetIntVariable(int32_t address, const SavedRecords* saved = nullptr);
    std::string GetStringVariable(int32_t address, const SavedRecords* saved = nullptr);
    void SetIntVariable(int32_t address, int32_t value, const SavedRecords* saved = nullptr);
    void SetStringVariable(int32_t address, std::string_view value, const SavedRecords* saved = nullptr);
};

} // namespace Tarnel

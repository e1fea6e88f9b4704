// A database: numbered types (tables) with items (columns) and data entries (rows) of integers and texts. A
// game has three. The changeable one is part of every save.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

enum class DatabaseKind { User, Changeable, System };
enum ItemKind { NoItem = -1, IntegerItem = 1, TextItem = 2 };

// One table. All entries have the same items, so their cells lie one after the other, entry by entry.
struct DatabaseType {
    std::vector<int32_t> itemCodes = {2000}; // 1000 * `ItemKind` + n: the n-th item of that kind
    int32_t intCount = 0, stringCount = 1;   // cells of one entry; `CountItems` sets them
    int32_t dataCount = 1;
    int32_t namingMode = 0; // where the names of the entries come from
    std::vector<int32_t> ints;
    std::vector<std::string> strings = std::vector<std::string>(1);

    int32_t ItemCount() const { return static_cast<int32_t>(itemCodes.size()); }
    void CountItems(); // sets intCount and stringCount

    // Null when there is no such cell of this kind.
    int32_t* IntCell(int32_t data, int32_t item);
    std::string* StringCell(int32_t data, int32_t item);
    const int32_t* IntCell(int32_t data, int32_t item) const;
    const std::string* StringCell(int32_t data, int32_t item) const;
};

// What the editor knows about a table. There may be more or fewer names than entries.
struct DatabaseTypeDef {
    std::string name;
    std::vector<std::string> dataNames = std::vector<std::string>(1);
    std::vector<std::string> itemNames = std::vector<std::string>(1);
    std::vector<int32_t> itemDefaults = {0}; // of the integer items, by item number
};

class Database {
public:
    Database() = default;
    explicit Database(DatabaseKind kind) : kind(kind) {}

    DatabaseKind kind = DatabaseKind::Changeable;
    std::vector<DatabaseType> types;
    std::vector<DatabaseTypeDef> definitions;

    int32_t GetDatabaseTypeCount() const { return static_cast<int32_t>(types.size()); }
    int32_t GetDatabaseDataCount(int32_t type) const;              // -1 when the type is missing or empty
    int32_t GetDatabaseItemCount(int32_t type) const;              // -1 when the type is missing
    int32_t GetDatabaseItemKind(int32_t type, int32_t item) const; // see ItemKind

    // Null when there is no such integer. The pointer is valid until the type grows.
    int32_t* GetDatabaseIntCell(int32_t type, int32_t data, int32_t item);

    // Integer number `slot` of an entry, or null; for scripts that have looked the item up beforehand.
    int32_t* IntSlot(uint32_t type, uint32_t data, uint32_t slot) {
        if (type >= types.size()) return nullptr;
        DatabaseType& table = types[type];
        const bool exists = data < uint32_t(table.dataCount) && slot < uint32_t(table.intCount);
        return exists ? &table.ints[size_t(data) * table.intCount + slot] : nullptr;
    }

    // New entries get the defaults of their items.
    void SetDatabaseDataCount(int32_t type, int32_t count);
    void SetDatabaseTypeCount(int32_t count);
    void FillWithDefaults(int32_t type, int32_t firstData, int32_t count); // the entries must exist

    // A cell that does not exist is reported, sets `databaseAccessErrorFlag` and reads as the item's default,
    // 0 or "<<ERROR>>"; one of the other kind reads as 0 or "<<ERROR>>" without a report.
    int32_t ReadDatabaseValue(int32_t type, int32_t data, int32_t item) const;
    std::string ReadDatabaseString(int32_t type, int32_t data, int32_t item) const;
    // False, without a report, when there is no such cell of this kind.
    bool WriteDatabaseValue(int32_t type, int32_t data, int32_t item, int32_t value);
    bool WriteDatabaseString(int32_t type, int32_t data, int32_t item, std::string_view value);

    std::string GetDatabaseTypeName(int32_t type) const;
    std::string GetDatabaseDataName(int32_t type, int32_t data, int depth = 0) const;
    std::string GetDatabaseItemName(int32_t type, int32_t item) const;
    int32_t ItemDefault(int32_t type, int32_t item) const; // 0 when there is none
};

// Types of the system database by what they list; 1 to 3 are the sound lists, in the order of SoundKind.
// Where a type lists images, item 0 is the file.
enum SystemDatabaseType {
    MapListType = 0,
    StringNamesType = 4,
    SystemStringNamesType,
    SystemVariableNamesType,
    StartPlaceType, // map, x, y
    WindowImagesType = 10,
    TransitionImagesType,
    TextColoursType,
    BackgroundListType,
    VariableNamesType // normal variables; the next nine types name the reserve blocks
};

// Each sound list ends with spare entries for sounds that scripts name by file.
constexpr int SpareSoundEntries = 10;

// The numbers by which event commands choose a database.
enum DatabaseSelector { ChangeableSelector, SystemSelector, UserSelector, DatabaseSelectorCount };
Database* SelectDatabase(int selector); // a live one; null for other numbers

} // namespace Tarnel

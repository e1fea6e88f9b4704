// A database: numbered types (tables) with items (columns) and data entries (rows) of integers and texts. A
// game has three. The changeable one is part of every save.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Tarnel {

class ReadablePath;
class WritablePath;

class SaveReader;
class SaveWriter;

enum class DatabaseKind { User, Changeable, System };
enum ItemKind { NoItem = -1, IntegerItem = 1, TextItem = 2 };

// One table. All entries have the same items, so their cells lie one after the other, entry by entry.
struct DatabaseType {
    std::vector<int32_t> itemCodes = {2000}; // 1000 * its kind + n: number n of that kind
    int32_t intCount = 0, stringCount = 1;   // of one entry; follow from the codes
    int32_t dataCount = 1;
    int32_t namingMode = 0; // where the entries have their names from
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

    // DatabaseCsv.cpp: text files with a line of item names and a line for each entry.
    bool ExportDatabaseCsv(const WritablePath& path, int32_t type, int32_t firstData, int32_t count) const;
    // The number of rows read, at most `maximumRows`. Without `store` they are only counted.
    int32_t ImportDatabaseCsv(const ReadablePath& path, int32_t type, int32_t firstData, int32_t maximumRows,
                              bool store);

private:
    friend bool InsertChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
    friend void InitChangeableDatabaseData(int32_t type, int32_t data);
    void FillWithDefaults(int32_t type, int32_t firstData, int32_t count);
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
    VariableNamesType // of the normal variables; then of the nine reserve blocks
};

// The database numbers of event commands: 0 changeable, 1 system, 2 user.
constexpr int DatabaseSelectorCount = 3;
Database* SelectDatabase(int selector); // null for other numbers

// Names to numbers. Of several things with one name the first counts.
struct DatabaseNames {
    using NumberByName = std::unordered_map<std::string, int32_t>;
    struct Index {
        NumberByName types;
        std::vector<NumberByName> data, items; // by type; a data number of -1: the entry was removed
    };
    std::array<Index, DatabaseSelectorCount> databaseNameIndex; // by selector

    // The changeable database as the game's files have it, by type, but for its contents.
    std::vector<DatabaseTypeDef> changeableDefinitions;
    std::vector<std::vector<int32_t>> changeableItemCodes;
    std::vector<int32_t> changeableDataCounts;
    int32_t ChangeableDataCount(int32_t type) const; // 0 for a missing type
};

// DatabaseFiles.cpp: reads the live databases from the data folder. A missing file ends the program after a
// message.
void LoadDatabases(bool onlySystemAndUser = false);
// Each sound list ends with spare entries for sounds that scripts name by file.
constexpr int SpareSoundEntries = 10;

// DatabaseNames.cpp.
void IndexDatabaseNames();
// Keeps the index in step when entries were inserted (delta above 0) or removed (below 0) from `firstData`
// on.
void ShiftDatabaseDataIndices(int selector, int32_t type, int32_t firstData, int32_t delta);

// DatabaseEdits.cpp: changes to the entries of the live changeable database. False: nothing was done.
void InitChangeableDatabaseData(int32_t type, int32_t data);
bool InsertChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
bool RemoveChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
bool CopyChangeableDatabaseData(int32_t type, int32_t destination, int32_t source);

// DatabaseFiles.cpp: the changeable database in saves. Types and items that the game got since the save are
// added with their defaults.
void SaveChangeableDatabase(SaveWriter& writer, const Database& database);
void LoadChangeableDatabase(SaveReader& reader, Database& database);
void CompleteChangeableDatabase(Database& database); // again, after the game's files were read anew

} // namespace Tarnel

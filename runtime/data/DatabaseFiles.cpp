/*
 * Loads the databases from the game's files and carries the changeable one into and out of saves.
 * The contents file is read before the definitions, because its key, encoding and version decide
 * how these are decoded. The same templates read tables from both game files and saves. The
 * changeable database's shape, as the game's files give it, is remembered in DatabaseNames, and a
 * loaded save is completed from it, so a full LoadDatabases has to come before any save is loaded.
 */
#include "runtime/data/DatabaseFiles.h"

#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/DataFile.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/data/SaveStream.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

namespace {

// An empty table still has its item count and its entry count, 4 bytes each. A definition has at
// least a name, two list counts and a memo.
constexpr size_t SmallestType = 8, SmallestDefinition = 16; // bytes in the file
constexpr int32_t MaximumEmptyEntries = 100'000;            // of a table without items
constexpr int32_t MaximumItems = 1000;                      // of a table; addresses can name only 100
constexpr int32_t CurrentTypeForm = -2;                     // the first number of a table in today's form
constexpr uint8_t OldestVersion = 0xC0;                     // definitions of this version end after the memo
constexpr uint8_t SaveMark = 0x6F;

// Tested on the first byte and again on the byte after the tables, where a misread table is likely
// to leave the reader at the wrong place.
bool IsVersion(uint8_t byte) { return byte >= OldestVersion && byte <= 0xC2; }

void ReadCells(DataReader& reader, int32_t count, std::vector<std::string>& cells) {
    reader.Texts(count, cells);
}
// Called once per entry, so the texts must be added behind those of the entries before.
void ReadCells(SaveReader& reader, int32_t count, std::vector<std::string>& cells) {
    for (; count > 0; --count) cells.push_back(reader.Text32());
}

// `Reader` decides how texts are stored: a data file or a save.
template <class Reader>
DatabaseType ReadType(Reader& reader) {
    DatabaseType type;
    // The first number is the item count itself or, when negative, a mark of the form. The numbers
    // 5 or -1, 5 both mean 5 items; -2, 1, 5 means naming mode 1 and 5 items.
    int32_t itemCount = reader.I32();
    if (itemCount <= CurrentTypeForm) type.namingMode = reader.I32();
    if (itemCount < 0) itemCount = reader.I32();
    type.itemCodes.resize(reader.CheckCount(itemCount, sizeof(int32_t), MaximumItems));
    reader.Ints(type.itemCodes);
    // The codes decide how many number and text cells an entry has, and everything below is sized
    // by that.
    type.CountItems();

    // The least an entry can take in the file, with 4 bytes for each number and each text: 3
    // numbers and 2 texts make 20. At 0 the size of the file can't limit the number of entries, so
    // a fixed maximum does.
    const size_t entrySize = 4 * (size_t(type.intCount) + type.stringCount);
    type.dataCount =
        reader.CheckCount(reader.I32(), entrySize, entrySize == 0 ? MaximumEmptyEntries : INT32_MAX);
    type.ints.resize(size_t(type.dataCount) * type.intCount);
    type.strings.clear();
    type.strings.reserve(size_t(type.dataCount) * type.stringCount);
    for (int32_t data = 0; data < type.dataCount; ++data) {
        // The file alternates between an entry's numbers and its texts, while memory keeps two
        // separate lists.
        reader.Ints(std::span(type.ints).subspan(size_t(data) * type.intCount, type.intCount));
        ReadCells(reader, type.stringCount, type.strings);
    }
    return type;
}

template <class Reader>
std::vector<DatabaseType> ReadTypes(Reader& reader) {
    std::vector<DatabaseType> types;
    // The loop ends at the first failed read. The tables before it are kept, and so is the one in
    // which it failed.
    const int32_t count = reader.Count(SmallestType);
    types.reserve(count);
    while (std::ssize(types) < count && reader.ok()) types.push_back(ReadType(reader));
    return types;
}

std::vector<std::string> ReadTexts(DataReader& reader) {
    std::vector<std::string> texts;
    reader.Texts(reader.Count(4), texts);
    return texts;
}

// The parts have a fixed order and no marks between them, so even those that aren't kept must be
// passed over exactly, or the defaults would be read from the wrong place.
DatabaseTypeDef ReadDefinition(DataReader& reader, bool isShort) {
    DatabaseTypeDef definition;
    definition.name = reader.Text();
    definition.itemNames = ReadTexts(reader);
    definition.dataNames = ReadTexts(reader);
    reader.SkipText(); // memo
    // These zeros last only in the short form, which stores no defaults.
    definition.itemDefaults.assign(definition.itemNames.size(), 0);
    if (isShort) return definition;

    // Skip how the editor shows the items: their kinds, texts, choices and the choices' numbers.
    reader.Skip(reader.Count(1));
    // Checking the reader in each round ends these loops at once after a failed read, whatever
    // count was claimed.
    for (int32_t left = reader.Count(4); left > 0 && reader.ok(); --left) reader.SkipText();
    for (int32_t left = reader.Count(4); left > 0 && reader.ok(); --left)
        for (int32_t texts = reader.Count(4); texts > 0 && reader.ok(); --texts) reader.SkipText();
    for (int32_t left = reader.Count(4); left > 0 && reader.ok(); --left)
        reader.Skip(4 * uint64_t(reader.Count(4)));

    definition.itemDefaults.resize(reader.Count(4));
    reader.Ints(definition.itemDefaults);
    return definition;
}

// Callers use the missing file's optional right after this call without another test, so it must
// never return.
[[noreturn]] void EndOverMissingFile(const std::string& path) {
    const std::string_view text = GetMessageText("データベースファイル読み込みに失敗、強制終了します。\n\r\n"
                                                 "\r%s\r\nのファイルがあるか確認してください");
    EndWithMessage(GetMessageText("読み込みエラー"), ReRuv::FormatText(text, path));
}

void WarnOfDamage(std::string_view stem) {
    const std::string_view text =
        GetMessageText("データベースファイル\n%sが\n破損しているか、バージョンが古い可能性があります。");
    Platform::ShowMessage(Platform::DialogKind::Ok, "MsgBox", ReRuv::FormatText(text, stem));
}

// False when the file is damaged; the database then holds the tables that could be read.
bool ReadContents(DataFile& file, Database& database, uint8_t& version) {
    // Handed out even when the check fails; the caller needs it to choose the form of the
    // definitions.
    version = file.reader.U8();
    if (!IsVersion(version)) return false;
    database.types = ReadTypes(file.reader);
    if (!IsVersion(file.reader.U8())) return false;
    file.Verify();
    return true;
}

bool ReadDefinitions(const std::string& path, const DataFile& contents, bool isShort, Database& database) {
    std::optional<std::vector<uint8_t>> bytes = ReadFileIfInside(path);
    if (!bytes) EndOverMissingFile(path);
    // Each byte is combined with the next number of a sequence seeded by the contents file's key,
    // so decoding must start at the first byte and leave none out.
    if (contents.blockKey) {
        ScrambleRandom random(static_cast<uint32_t>(*contents.blockKey));
        for (uint8_t& byte : *bytes) byte ^= random.Next();
    }
    DataReader reader(*bytes, contents.isUtf8 ? Utf8CodePage : Game().basicData.CodePage());
    const int32_t count = reader.Count(SmallestDefinition);
    database.definitions.reserve(count);
    while (std::ssize(database.definitions) < count && reader.ok())
        database.definitions.push_back(ReadDefinition(reader, isShort));
    return reader.ok();
}

Database LoadDatabaseFiles(DatabaseKind kind, std::string_view stem) {
    Database database(kind);
    const std::string path = DataFilePath(stem);
    std::optional<DataFile> file = DataFile::Load(path + ".dat", DatabaseHeader);
    if (!file) EndOverMissingFile(path + ".dat");
    uint8_t version = 0;
    // ReadContents must run first, since it sets `version`. When it fails, the definitions aren't
    // read at all and the tables stay without names.
    if (!ReadContents(*file, database, version) ||
        !ReadDefinitions(path + ".project", *file, version == OldestVersion, database))
        WarnOfDamage(stem);
    // Definitions are looked up by type number, so every table gets one, if only an empty one.
    // Surplus definitions stay.
    database.definitions.resize(std::max(database.definitions.size(), database.types.size()));
    return database;
}

// Must write exactly the order that ReadType expects.
void WriteType(SaveWriter& writer, const DatabaseType& type) {
    writer.I32(CurrentTypeForm);
    writer.I32(type.namingMode);
    writer.I32(type.ItemCount());
    writer.Ints(type.itemCodes);
    writer.I32(type.dataCount);
    for (int32_t data = 0; data < type.dataCount; ++data) {
        writer.Ints(std::span(type.ints).subspan(size_t(data) * type.intCount, type.intCount));
        for (int32_t text = 0; text < type.stringCount; ++text)
            writer.Text32(type.strings[size_t(data) * type.stringCount + text]);
    }
}

// Gives a table the longer list of items. Each entry keeps its numbers and its texts in their order; only
// what it lacks gets the default.
void AppendDatabaseItems(DatabaseType& type, const std::vector<int32_t>& itemCodes,
                         const std::vector<int32_t>& defaults) {
    // Another item changes the number of cells per entry and with it the place of nearly every
    // cell, so the table is built anew from the old one.
    DatabaseType old = std::exchange(type, {});
    // `old` keeps its own cell counts. If a number and a text become number, text, number, the
    // last item asks for a second number, which `old` lacks, and so gets the default.
    old.itemCodes = itemCodes; // finds the old cells by their places in that order
    type.itemCodes = itemCodes;
    type.CountItems();
    type.namingMode = old.namingMode;
    type.dataCount = old.dataCount;
    type.ints.resize(size_t(type.dataCount) * type.intCount);
    type.strings.assign(size_t(type.dataCount) * type.stringCount, {});
    for (int32_t data = 0; data < type.dataCount; ++data) {
        for (int32_t item = 0; item < type.ItemCount(); ++item) {
            if (int32_t* cell = type.IntCell(data, item)) {
                const int32_t* before = old.IntCell(data, item);
                *cell = before ? *before : size_t(item) < defaults.size() ? defaults[item] : 0;
            } else if (std::string* text = type.StringCell(data, item)) {
                // A text that the old table lacks stays empty; the defaults are numbers only.
                if (const std::string* before = old.StringCell(data, item)) *text = *before;
            }
        }
    }
}

// Has to run while the database still holds what the game's files gave it, before a save replaces
// the tables. The lists are cleared first, so that loading again doesn't add to them.
void RememberChangeableDatabase() {
    const Database& database = Game().changeableDatabase;
    DatabaseNames& names = Game().databaseNames;
    names.changeableDefinitions = database.definitions;
    names.changeableItemCodes.clear();
    names.changeableDataCounts.clear();
    for (const DatabaseType& type : database.types) {
        names.changeableItemCodes.push_back(type.itemCodes);
        names.changeableDataCounts.push_back(type.dataCount);
    }
}

} // namespace

void LoadDatabases(bool onlySystemAndUser) {
    constexpr int soundLists[] = {1, 2, 3};
    GameGlobals& game = Game();
    game.systemDatabase = LoadDatabaseFiles(DatabaseKind::System, "BasicData/SysDataBase");
    game.userDatabase = LoadDatabaseFiles(DatabaseKind::User, "BasicData/DataBase");
    // These three types get spare entries beyond those in the file. Each load starts from a
    // freshly read database, so repeated loads don't pile them up.
    for (int type : soundLists)
        game.systemDatabase.SetDatabaseDataCount(type, game.systemDatabase.GetDatabaseDataCount(type) +
                                                           SpareSoundEntries);
    // The changeable database and its remembered shape then stay as they were.
    if (onlySystemAndUser) return;
    game.changeableDatabase = LoadDatabaseFiles(DatabaseKind::Changeable, "BasicData/CDataBase");
    RememberChangeableDatabase();
}

void SaveChangeableDatabase(SaveWriter& writer, const Database& database) {
    writer.U8(SaveMark);
    writer.I32(database.GetDatabaseTypeCount());
    for (const DatabaseType& type : database.types) WriteType(writer, type);
}

void LoadChangeableDatabase(SaveReader& reader, Database& database) {
    // Passes over SaveMark; the number of types comes next.
    reader.Skip(1);
    database.types = ReadTypes(reader);
    CompleteChangeableDatabase(database);
}

void CompleteChangeableDatabase(Database& database) {
    const DatabaseNames& game = Game().databaseNames;
    database.definitions = game.changeableDefinitions;
    if (database.types.empty()) return;
    // Taken before the database grows, since afterwards the added types couldn't be told from the
    // saved ones.
    const size_t savedTypes = database.types.size(), gameTypes = game.changeableItemCodes.size();
    database.SetDatabaseTypeCount(static_cast<int32_t>(std::max(savedTypes, gameTypes)));
    for (size_t i = 0; i < gameTypes; ++i) {
        DatabaseType& type = database.types[i];
        const std::vector<int32_t>& itemCodes = game.changeableItemCodes[i];
        if (type.intCount + type.stringCount == 0) // they take no bytes, so a save may claim any number
            type.dataCount = std::min(type.dataCount, game.changeableDataCounts[i]);
        // With 2 types saved and 3 in the game, type 2 is built from the game's item codes. A
        // saved table with at least as many items as the game's keeps its own codes, and types
        // beyond the game's aren't visited.
        if (i >= savedTypes || type.itemCodes.size() < itemCodes.size())
            AppendDatabaseItems(type, itemCodes, database.definitions[i].itemDefaults);
    }
}

} // namespace Tarnel

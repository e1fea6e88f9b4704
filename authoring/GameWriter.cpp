/*
 * Writes the data files of a game from structures in memory. Each file function serialises its
 * body with a `SaveWriter`; for most, `Assemble` then adds the header and, depending on the form,
 * a signature or seeds, checksum and scrambling. `GameWriter` holds the tables, maps and events,
 * and its `Write` builds all files before it puts them on disk. Table values and table names go to
 * separate files, which fit together because both come from the same tables in the same order.
 */
#include "authoring/GameWriter.h"

#include "runtime/data/DataFile.h"
#include "runtime/data/SaveStream.h"

#include <filesystem>
#include <fstream>

namespace Authoring {

using namespace Tarnel;

namespace {

// Fixed, so that equal data gives equal files. `Assemble` stores them in the header, where a
// reader finds them to undo the scrambling.
constexpr ScrambleSeeds Seeds = {201, 17, 94};

// The block of `FileForm::ScrambledWithBlock`. Its key also scrambles the ".project" files.
constexpr uint8_t ProjectKey = 0x9D; // negative as a signed byte
constexpr uint8_t Block[] = {0, 0, 0, 0, 0, 3, 0, 0, 0, ProjectKey, 1, 2};

// Where the body begins in the finished file. `BasicDataFile` needs this before the file is
// assembled, since its body holds offsets from the start of the file; so both must use the same
// form.
size_t BodyStart(const GameDataHeader& header, FileForm form) {
    return header.size + (form == FileForm::ScrambledWithBlock && header.mayHaveBlock ? sizeof Block : 0);
}

// Puts header and block before the body and scrambles what the form wants scrambled.
FileBytes Assemble(const GameDataHeader& header, const FileBytes& body, FileForm form, bool utf8) {
    FileBytes file(header.size);
    const bool hasBlock = BodyStart(header, form) > header.size;
    if (hasBlock) file.insert(file.end(), std::begin(Block), std::end(Block));
    file.insert(file.end(), body.begin(), body.end());
    if (utf8) file[header.utf8Place] = 'U';

    // A plain file gets the signature, but neither seeds nor checksum.
    if (form == FileForm::Plain) {
        const char signature[] = {'K', 'E', 'L', 'V', header.letter};
        for (size_t i = 0; i < std::size(signature); ++i) file[header.signaturePlaces[i]] = signature[i];
        return file;
    }
    for (size_t i = 0; i < Seeds.size(); ++i) file[header.seedPlaces[i]] = Seeds[i];
    // These letters go in only together with the block.
    if (hasBlock) file[1] = 'P', file[5] = 'T', file[7] = 'K';
    // A view of block and body without the header. `file` must not grow while it is in use.
    const std::span<uint8_t> contents = std::span(file).subspan(header.size);
    // Covers the contents as they are before scrambling, so it has to be computed first. It lies
    // in the header, which stays readable.
    file[ChecksumPlace] = Checksum(contents);
    Scramble(contents, Seeds);
    return file;
}

// Writes no count; where the format has one, the caller writes it.
void WriteTexts(SaveWriter& writer, std::span<const std::string> texts) {
    for (const std::string& text : texts) writer.Text32(text);
}

void WriteCount(SaveWriter& writer, size_t count) { writer.I32(static_cast<int32_t>(count)); }

void WriteCommands(SaveWriter& writer, const CommandList& commands) {
    WriteCount(writer, commands.size());
    for (const EventCommand& command : commands) {
        // The numbers of arguments and of texts take one byte each, so a command can hold at most
        // 255 of either.
        writer.U8(static_cast<uint8_t>(command.args.size()));
        writer.Ints(command.args);
        writer.U8(command.indent);
        writer.U8(static_cast<uint8_t>(command.texts.size()));
        WriteTexts(writer, command.texts);
        // This byte tells a reader whether a route follows.
        writer.U8(command.route != nullptr);
        if (command.route) WriteMoveRoute(writer, *command.route);
    }
}

// The bytes 0x79 and 0x7A enclose a page. `number` is its place in the event, from 0.
// `page.commands` must point to a list, even when the page does nothing; `Script({})` makes the
// shortest one.
void WritePage(SaveWriter& writer, const EventPage& page, int32_t number) {
    writer.U8(0x79);
    writer.I32(number);
    writer.Text32(page.graphicFile);
    for (uint8_t value : {page.direction, page.pattern, page.opacity, page.displayMode}) writer.U8(value);
    writer.U8(page.conditions.triggerKind);
    writer.Bytes(page.conditions.operators);
    writer.Ints(page.conditions.addresses);
    writer.Ints(page.conditions.values);
    WriteMoveRoute(writer, page.route);
    WriteCommands(writer, *page.commands);
    WriteCount(writer, page.extraBytes.size());
    writer.Bytes(page.extraBytes);
    writer.U8(0x7A);
}

void WriteEvent(SaveWriter& writer, const MapEvent& event) {
    writer.U8(0x6F);
    writer.I32(0);
    writer.I32(event.id);
    writer.Text32(event.name);
    writer.I32(event.x);
    writer.I32(event.y);
    WriteCount(writer, event.pages.size());
    writer.I32(0);
    for (size_t i = 0; i < event.pages.size(); ++i)
        WritePage(writer, event.pages[i], static_cast<int32_t>(i));
    writer.U8(0x70);
}

// Shared by the file of common events and the appended one, which differ only in what surrounds
// this list. An event's number is its place in `events`, so leaving one out renumbers those behind
// it.
void WriteCommonEvents(SaveWriter& writer, std::span<const CommonEvent> events) {
    WriteCount(writer, events.size());
    for (size_t i = 0; i < events.size(); ++i) {
        const CommonEvent& event = events[i];
        writer.U8(0x8E);
        WriteCount(writer, i);
        writer.U8(event.condition);
        writer.I32(event.conditionAddress);
        writer.I32(event.conditionValue);
        writer.Zeros(2);
        writer.Text32(event.name);
        WriteCommands(writer, *event.commands);
        writer.I32(0);
        // The sections of the later editors: five empty lists, a hundred empty texts, two texts.
        writer.U8(0x8F);
        for (int list = 0; list < 5; ++list) writer.I32(0);
        writer.U8(0x90);
        writer.I32(0);
        for (int text = 0; text < 100; ++text) writer.Text32("");
        writer.U8(0x91);
        writer.Text32("");
        writer.U8(0x92);
        writer.Text32("");
        writer.I32(event.returnSelfIndex);
        writer.U8(0x92);
    }
}

// Rows may have fewer cells than the table has items; the missing ones take the item's initial
// value. The row "Start" in `Places` has none at first and so reads as 0, 0, 0.
const Cell& CellOf(const Table& table, const Table::Row& row, size_t item) {
    return item < row.cells.size() ? row.cells[item] : table.items[item].initial;
}

// A cell must hold the same kind of value as its item's initial one, or `std::get` throws.
void WriteTable(SaveWriter& writer, const Table& table) {
    writer.I32(-2);
    writer.I32(table.namingMode);
    WriteCount(writer, table.items.size());
    // The two kinds are numbered apart. File, Volume, Tempo and Extra of a sound table get 2000,
    // 1000, 1001 and 1002.
    int32_t codes[] = {1000, 2000}; // the next code for an integer item and for a text item
    for (const Table::Item& item : table.items) writer.I32(codes[item.initial.index()]++);

    WriteCount(writer, table.rows.size());
    for (const Table::Row& row : table.rows) {
        // A row holds its integers first and then its texts, whatever the order of the items: for
        // a sound that is Volume, Tempo, Extra, File.
        for (size_t i = 0; i < table.items.size(); ++i)
            if (table.items[i].initial.index() == 0) writer.I32(std::get<int32_t>(CellOf(table, row, i)));
        for (size_t i = 0; i < table.items.size(); ++i)
            if (table.items[i].initial.index() == 1)
                writer.Text32(std::get<std::string>(CellOf(table, row, i)));
    }
}

// The counterpart of `WriteTable`: names of items and rows, without the values of the rows. Counts
// and order must match those of the other file, as nothing else links a name to its value.
void WriteDefinition(SaveWriter& writer, const Table& table) {
    writer.Text32(table.name);
    WriteCount(writer, table.items.size());
    for (const Table::Item& item : table.items) writer.Text32(item.name);
    WriteCount(writer, table.rows.size());
    for (const Table::Row& row : table.rows) writer.Text32(row.name);
    writer.Text32(""); // memo

    const size_t itemCount = table.items.size();
    WriteCount(writer, itemCount); // how the editor shows each item
    writer.Zeros(itemCount);
    WriteCount(writer, itemCount); // one text for each item
    for (size_t i = 0; i < itemCount; ++i) writer.Text32("");
    for (int list = 0; list < 2; ++list) { // the choices of each item, then their numbers
        WriteCount(writer, itemCount);
        // Four zero bytes are a count of 0 for each item.
        writer.Zeros(4 * itemCount);
    }
    WriteCount(writer, itemCount);
    for (const Table::Item& item : table.items) {
        // Text items have no number and are written as 0.
        const int32_t* initial = std::get_if<int32_t>(&item.initial);
        writer.I32(initial ? *initial : 0);
    }
}

// The tables that a game starts with, at the positions given by the constants. The type of each
// initial value decides whether an item holds text or a number, so "" and 0 aren't interchangeable
// here. `AddMap` and `StartAt` rely on the order of the items in `Maps` and `Places`.
std::vector<Table> SystemTables() {
    const std::vector<Table::Item> sound = {{"File", ""}, {"Volume", 100}, {"Tempo", 100}, {"Extra", 0}};
    const std::vector<Table::Item> image = {{"File", ""}, {"Frames", 1}};
    std::vector<Table> tables(SystemTableCount);
    tables[Maps] = {"Maps", {{"File", ""}, {"Music", -2}, {"Background sound", -2}, {"Loop", 0}}, {}};
    tables[Music] = {"Music", sound, {}};
    tables[BackgroundSounds] = {"Background sounds", sound, {}};
    tables[SoundEffects] = {"Sound effects", sound, {}};
    tables[Places] = {"Places", {{"Map", 0}, {"X", 0}, {"Y", 0}}, {{"Start"}}};
    tables[WindowImages] = {"Window images", image, {{"Key wait"}, {"Frame"}, {"Cursor"}}};
    tables[Transitions] = {"Transitions", {{"File", ""}}, {}};
    // The twenty rows have no cells of their own, so all of them read as 255, 255, 255.
    tables[Colours] = {
        "Colours", {{"Red", 255}, {"Green", 255}, {"Blue", 255}}, std::vector<Table::Row>(20, {"White"})};
    tables[Backgrounds] = {"Backgrounds", {{"File", ""}}, {}};
    tables[Variables] = {"Variables", {{"Text", ""}}, std::vector<Table::Row>(100)};
    // These take the nine positions right behind `Variables`.
    for (int reserve = 1; reserve <= 9; ++reserve)
        tables[Variables + reserve] = {
            "Reserve " + std::to_string(reserve), {{"Text", ""}}, std::vector<Table::Row>(10)};
    return tables;
}

// Letter i of such a text lies at the sum of entry i of two tables, which stand before the letters.
void WriteBuiltText(SaveWriter& writer, std::string_view text, size_t bodyStart) {
    // The 8 skips the two offsets written next. With the body at 10, the writer at 20 and the text
    // "abc", the tables lie at 38 and 44 and the letters at 50; the entries are 50, 50, 50 and 0,
    // 1, 2.
    const size_t first = bodyStart + writer.Position() + 8, tableSize = 2 * text.size();
    WriteCount(writer, first);
    WriteCount(writer, first + tableSize);
    // Entries have 16 bits, so the letters must begin below 65536.
    for (size_t i = 0; i < text.size(); ++i) writer.U16(uint16_t(first + 2 * tableSize));
    for (size_t i = 0; i < text.size(); ++i) writer.U16(uint16_t(i));
    writer.Text(text);
}

} // namespace

// Adds the closing command, so callers leave it out. The list can't change afterwards, which lets
// several pages or events share it.
SharedCommands Script(CommandList commands) {
    commands.push_back({.args = {EndOfCommands}});
    return std::make_shared<const CommandList>(std::move(commands));
}

// Only the lowest index gets the tile; the other layers are filled with `NoTile`.
MapLayers FilledLayers(int width, int height, int32_t tile) {
    MapLayers layers;
    for (std::vector<int32_t>& layer : layers) layer.assign(size_t(width) * height, NoTile);
    std::ranges::fill(layers[0], tile);
    return layers;
}

FileBytes BasicDataFile(const BasicInfoData& data, FileForm form, bool utf8) {
    SaveWriter writer;
    WriteCount(writer, data.settingBytes.size());
    writer.Bytes(data.settingBytes);
    WriteCount(writer, data.texts.size());
    WriteTexts(writer, data.texts);
    // Holds a 0 until the length of the rest is known. The patch below then makes it the offset of
    // the closing 0xC2, counted from the start of the file.
    const size_t endPlace = writer.Position();
    writer.I32(0);
    // The length stands here, apart from the letters, which `WriteBuiltText` puts behind the
    // setting words.
    WriteCount(writer, data.Text(2).size());
    WriteCount(writer, data.settingWords.size());
    for (int16_t word : data.settingWords) writer.I16(word);
    WriteBuiltText(writer, data.Text(2), BodyStart(BasicDataHeader, form));
    writer.Patch(endPlace, static_cast<int32_t>(BodyStart(BasicDataHeader, form) + writer.Position()));
    writer.U8(0xC2);
    return Assemble(BasicDataHeader, writer.Take(), form, utf8);
}

FileBytes MapFile(const MapData& map, FileForm form, bool utf8) {
    SaveWriter writer;
    writer.I32(0);
    writer.U8('f');
    writer.Text32(map.header.name);
    writer.I32(map.header.tileSetIndex);
    writer.I32(map.header.width);
    writer.I32(map.header.height);
    WriteCount(writer, map.events.size());
    // A map without tiles has -1 in place of its layers. Otherwise the layers follow without any
    // lengths, so each must hold width times height tiles.
    if (map.layers[0].empty())
        writer.I32(-1);
    else
        for (const std::vector<int32_t>& layer : map.layers) writer.Ints(layer);
    for (const MapEvent& event : map.events) WriteEvent(writer, event);
    writer.U8('f');
    return Assemble(MapFileHeader, writer.Take(), form, utf8);
}

FileBytes CommonEventFile(std::span<const CommonEvent> events, FileForm form, bool utf8) {
    SaveWriter writer;
    writer.U8(0x90);
    WriteCommonEvents(writer, events);
    writer.U8(0x90);
    return Assemble(CommonEventHeader, writer.Take(), form, utf8);
}

// Has no header, checksum or scrambling, so it bypasses `Assemble`. The encoding shows in the
// lowest bit of the first number.
FileBytes AppendedEventFile(std::span<const CommonEvent> events, bool utf8) {
    SaveWriter writer;
    writer.I32(utf8 ? 0x030C386D : 0x030C386C);
    WriteCommonEvents(writer, events);
    return writer.Take();
}

// Tags and flags have counts of their own, but the file names have none.
FileBytes TileSetFile(std::span<const TileSet> tileSets, FileForm form, bool utf8) {
    SaveWriter writer;
    writer.U8(0xD2);
    WriteCount(writer, tileSets.size());
    for (const TileSet& tileSet : tileSets) {
        writer.Text32(tileSet.name);
        WriteTexts(writer, tileSet.fileNames);
        writer.U8(0xFF);
        WriteCount(writer, tileSet.tileTags.size());
        writer.Bytes(tileSet.tileTags);
        writer.U8(0xFF);
        WriteCount(writer, tileSet.tileFlags.size());
        writer.Ints(tileSet.tileFlags);
    }
    writer.U8(0xCF);
    return Assemble(DatabaseHeader, writer.Take(), form, utf8);
}

FileBytes DatabaseFile(std::span<const Table> tables, FileForm form, bool utf8) {
    SaveWriter writer;
    writer.U8(0xC2);
    WriteCount(writer, tables.size());
    for (const Table& table : tables) WriteTable(writer, table);
    writer.U8(0xC2);
    return Assemble(DatabaseHeader, writer.Take(), form, utf8);
}

// These files have no header either. Only the form with the block scrambles them, as its key is
// what a reader needs to undo it.
FileBytes DefinitionFile(std::span<const Table> tables, FileForm form) {
    SaveWriter writer;
    WriteCount(writer, tables.size());
    for (const Table& table : tables) WriteDefinition(writer, table);
    FileBytes file = writer.Take();
    if (form == FileForm::ScrambledWithBlock) {
        // The cast matters: 0x9D seeds the generator with -99, not 157. As the bytes are combined
        // by XOR, the same sequence restores them.
        ScrambleRandom random(static_cast<int8_t>(ProjectKey));
        for (uint8_t& byte : file) byte ^= random.Next();
    }
    return file;
}

GameWriter::GameWriter()
    : system(SystemTables()), user{{"User table", {{"Number", 0}, {"Text", ""}}}},
      changeable{{"Changeable table", {{"Number", 0}, {"Text", ""}}}} {}

// Returns the map's row in the system table, the number that `StartAt` takes. A second map of the
// same name replaces the first in `maps`, yet gets another row, so both numbers then lead to the
// new one.
int GameWriter::AddMap(const std::string& name, MapData map) {
    const std::string file = "Map/" + name + ".map";
    if (map.header.name.empty()) map.header.name = name;
    maps[file] = std::move(map);
    system[Maps].rows.push_back({name, {file}});
    return static_cast<int>(system[Maps].rows.size()) - 1;
}

// Row 0 exists from the start, as `SystemTables` creates it.
void GameWriter::StartAt(int map, int x, int y) { system[Places].rows[0].cells = {map, x, y}; }

// Returns false at the first file that can't be written; those before it stay on disk.
bool GameWriter::Write(const std::string& dataFolder, FileForm form) const {
    if (maps.empty()) { // a game can't start without one
        // The call is const, so the map goes into a copy. That copy has a map, which ends the
        // recursion after one step.
        GameWriter withMap = *this;
        withMap.AddMap("Start", {});
        return withMap.Write(dataFolder, form);
    }
    const bool utf8 = basicData.isUtf8 != 0;
    std::map<std::string, FileBytes> files = {
        {"BasicData/Game.dat", BasicDataFile(basicData, form, utf8)},
        {"BasicData/CommonEvent.dat", CommonEventFile(commonEvents, form, utf8)},
        {"BasicData/TileSetData.dat", TileSetFile(tileSets, form, utf8)},
    };
    const std::pair<const char*, const std::vector<Table>&> databases[] = {
        {"BasicData/SysDataBase", system}, {"BasicData/DataBase", user}, {"BasicData/CDataBase", changeable}};
    for (const auto& [stem, tables] : databases) {
        files[std::string(stem) + ".dat"] = DatabaseFile(tables, form, utf8);
        files[std::string(stem) + ".project"] = DefinitionFile(tables, form);
    }
    for (const auto& [name, map] : maps) files[name] = MapFile(map, form, utf8);

    for (const auto& [name, bytes] : files) {
        const std::filesystem::path path = dataFolder + "/" + name;
        std::error_code ignored; // if this fails, opening the file fails too
        std::filesystem::create_directories(path.parent_path(), ignored);
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        // Closing flushes what is still buffered, so a full disk may show only now; hence the
        // check comes after it.
        file.close();
        if (!file) return false;
    }
    return true;
}

} // namespace Authoring

// Writes a whole game as the editor would: fill in what matters, the rest is a small game that starts.
//
//     GameWriter game;
//     const int town = game.AddMap("Town", {.header = {.width = 30, .height = 20}, .events = {...}});
//     game.StartAt(town, 4, 5);
//     game.commonEvents[0].commands = Script({{.args = {101}, .texts = {"Hello"}}});
//     game.user = {{"Items", {{"Price", 10}, {"Text", ""}}, {{"Potion", {50, "Heals"}}, {"Stone"}}}};
//     game.Write("/tmp/game/Data");
#pragma once

#include "runtime/data/BasicData.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/MapFile.h"
#include "runtime/data/TileSets.h"

#include <map>
#include <span>
#include <variant>

namespace Authoring {

// How the files are stored. The game that is read from them is the same.
enum class FileForm { Plain, Scrambled, ScrambledWithBlock };

using Cell = std::variant<int32_t, std::string>;

// One table of a database. An item holds integers or texts, whichever its `initial` value is. Cells that a
// row leaves out get that value.
struct Table {
    struct Item {
        std::string name;
        Cell initial = 0;
    };
    struct Row {
        std::string name;
        std::vector<Cell> cells;
    };

    std::string name;
    std::vector<Item> items = {{"Text", ""}};
    std::vector<Row> rows = {{}};
    int32_t namingMode = 0;
};

// The tables of the system database that the player reads. The order of their items stands with the defaults
// in the .cpp.
enum SystemTable {
    Maps,
    Music,
    BackgroundSounds,
    SoundEffects,
    StringVariableNames,
    SystemStringNames,
    SystemVariableNames,
    Places, // row 0: where the game starts
    WindowImages = 10,
    Transitions,
    Colours,
    Backgrounds,
    Variables, // as many rows as there are normal variables; then the nine tables of reserve variables
    SystemTableCount = Variables + 10
};

struct GameWriter {
    GameWriter();

    Tarnel::BasicInfoData basicData;
    std::vector<Table> system, user, changeable;
    std::vector<Tarnel::CommonEvent> commonEvents = std::vector<Tarnel::CommonEvent>(1);
    std::vector<Tarnel::TileSet> tileSets = std::vector<Tarnel::TileSet>(1);
    std::map<std::string, Tarnel::MapData> maps; // by file name in the data folder

    // Adds a map with its line in the map list, and returns its number. Layers that are left out have no
    // tiles.
    int AddMap(const std::string& name, Tarnel::MapData map);
    void StartAt(int map, int x, int y); // in tiles

    // Writes the data folder, making the folders that it needs. False when a file can't be written.
    bool Write(const std::string& dataFolder, FileForm form = FileForm::Plain) const;
};

// A command list with the end command behind it.
Tarnel::SharedCommands Script(Tarnel::CommandList commands);

// Three layers whose first one holds the same tile everywhere.
Tarnel::MapLayers FilledLayers(int width, int height, int32_t tile);

// The bytes of single files. Without `utf8`, the texts are taken to be in the game's code page already.
using FileBytes = std::vector<uint8_t>;
FileBytes BasicDataFile(const Tarnel::BasicInfoData& data, FileForm form, bool utf8 = true); // "Game.dat"
FileBytes MapFile(const Tarnel::MapData& map, FileForm form, bool utf8 = true);
FileBytes CommonEventFile(std::span<const Tarnel::CommonEvent> events, FileForm form, bool utf8 = true);
FileBytes AppendedEventFile(std::span<const Tarnel::CommonEvent> events, bool utf8 = true); // ".common"
FileBytes TileSetFile(std::span<const Tarnel::TileSet> tileSets, FileForm form, bool utf8 = true);
FileBytes DatabaseFile(std::span<const Table> tables, FileForm form, bool utf8 = true); // ".dat"
FileBytes DefinitionFile(std::span<const Table> tables, FileForm form);                 // ".project"

} // namespace Authoring

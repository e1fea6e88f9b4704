// A small game whose map is entered and runs frame by frame, without window and scene.
#pragma once

#include "authoring/GameWriter.h"
#include "authoring/MapArt.h"
#include "authoring/TemporaryFolder.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Session.h"
#include "runtime/base/StandIn.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/VariableStore.h"
#include "runtime/input/InputState.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/LiveGame.h"

#include <gtest/gtest.h>

namespace TestSupport {

using namespace Authoring;

// Flags and tags are indexed with the auto-tiles first, so ordinary tiles such as Wall are shifted
// by AutoTileSlots here, while the map layers in the tests hold their plain numbers.
inline Tarnel::TileSet TestTileSet() {
    using namespace Tarnel;
    TileSet set;
    set.fileNames[0] = "Tiles.png";
    set.fileNames[WaterSlot] = "Water.png";
    set.tileFlags.resize(AutoTileSlots + TestTileCount);
    set.tileTags.resize(AutoTileSlots + TestTileCount);
    set.tileFlags[AutoTileSlots + Wall] = TileClosed;
    set.tileFlags[AutoTileSlots + OneWayUp] = TileClosedDown;
    set.tileFlags[AutoTileSlots + Trunk] = set.tileFlags[WaterSlot] = TileClosed;
    set.tileFlags[AutoTileSlots + Tree] = TileRowBit | TileSeeBelowBit;
    set.tileFlags[AutoTileSlots + Roof] = TileAboveBit | TileSeeBelowBit;
    return set;
}

// Builds a project in a temporary folder and then sets up the live game from it by hand. The
// report callback holds the address of this object, so a MapGame has to stay where it was
// constructed.
class MapGame {
public:
    GameWriter writer;
    int mapNumber = -1;

    // Writes the map and enters it, with the player on a tile.
    explicit MapGame(Tarnel::MapData map, int playerX = 0, int playerY = 0, int loop = Tarnel::MapLoopNone) {
        using namespace Tarnel;
        writer.tileSets = {TestTileSet()};
        mapNumber = writer.AddMap("Test", std::move(map));
        Table& maps = writer.system[Maps];
        // The loop mode is a cell in the map's database row. Column and cell must exist before the
        // files are written, because LoadDatabases reads them further down.
        maps.items.resize(std::max<size_t>(maps.items.size(), MapLoopItem + 1), {"Loop", 0});
        maps.rows[mapNumber].cells.resize(MapLoopItem + 1);
        maps.rows[mapNumber].cells[MapLoopItem] = loop;
        EXPECT_TRUE(writer.Write(folder.path + "/Data"));
        game.standIn.takeReport = [this](const std::string& a, const std::string& b, const std::string& c) {
            reports.push_back(a + "\n" + b + "\n" + c);
        };
        game.values.exeFolder = folder.path + "/";
        game.values.dataFolderPath = folder.path + "/Data/";
        HoldGameFolders();
        // Basic data, tile sets and common events come straight from the writer and not from the
        // files. A test that wants other settings must therefore change them on game after
        // construction.
        game.basicData = writer.basicData;
        LoadDatabases();
        game.tileSets.tileSets = writer.tileSets;
        game.commonEvents.events = writer.commonEvents;
        game.variables.Reset();
        game.session.runState = RunGame;
        EXPECT_TRUE(game.map.SetupEvents(mapNumber));
        // Positions in the game count half tiles, so tile (5, 5) becomes cell (10, 10).
        game.player.TransferTo(2 * playerX, 2 * playerY);
        game.player.GatherFollowers();
    }

    // Runs frames as the scene does. The direction is held down in all of them.
    void Run(int frames, int direction = 0) {
        // Both inputs are set, so the direction counts whether the game is set to four or to eight
        // directions. No frame runs between the reset below and the next call, so successive calls
        // with the same direction act as one key held without a break.
        game.input.dir4 = game.input.dir8 = direction;
        for (int i = 0; i < frames; ++i) {
            Tarnel::UpdateMap();
            Tarnel::UpdatePlayer(false, true);
            Tarnel::UpdatePlayer(true, false);
        }
        game.input.dir4 = game.input.dir8 = 0;
    }
    void PressConfirm() {
        game.input.buttonPressed[Tarnel::Confirm] = true;
        Run(1);
        game.input.buttonPressed[Tarnel::Confirm] = false;
    }

    std::string DataFolder() const { return folder.path + "/Data/"; }

    std::vector<std::string> reports;

private:
    TemporaryFolder folder;

public:
    // Declared after folder and reports, so it is destroyed before them: its callback writes to
    // reports, and its data lies in the folder.
    Tarnel::LiveGame game;
};

} // namespace TestSupport

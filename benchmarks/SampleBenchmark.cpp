// The cost of a frame of a real game, with people, an animated sea, drifting shadows and parallel scripts:
// updated, drawn by the software renderer and shown, next to one copy of the screen.
#include "authoring/GameRun.h"
#include "benchmarks/Comparison.h"
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Shutdown.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/shell/GameScene.h"
#include "samples/first-steps/Game.h"

#include <cstring>

using Tarnel::Game;

namespace {

// Takes over a running sample game to measure whole frames on two of its maps. main writes the
// game into a temporary folder and starts it, and a callback at step 30 builds its own scene, runs
// the comparisons and quits. Each measured frame first calls Enter if its map is not the current
// one, so the change of map falls into one frame only. Enter sets the game's variables before it
// sets up the events of the map.
void Enter(int map, int background, FirstSteps::Value kind) {
    const auto set = [](FirstSteps::Value variable, int value) {
        Game().variables.SetIntVariable(variable.address, value);
    };
    set(FirstSteps::Playing, 1);
    set(FirstSteps::Place, map);
    Game().map.SetupEvents(map);
    Game().player.TransferTo(2 * 17, 2 * 12);
    set(kind, background);
}

} // namespace

int main(int argc, char** argv) {
    constexpr FirstSteps::Value Fog = FirstSteps::System(61), Panorama = FirstSteps::System(66);
    const Authoring::TemporaryFolder folder;
    FirstSteps::WriteGame(folder.path);
    Authoring::GameRun run(folder.path);
    std::vector<uint32_t> from(640 * 480), to(from.size());
    const Contender copy = {"copy of the screen",
                            [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); }};
    run.At(30, [&] {
        // Clears the pictures that the game has shown up to here.
        Game().pictures.RemoveAll(false);
        Tarnel::Game_Scene scene;
        scene.RefreshDrawSnapshots();
        const auto frame = [&](int map, int background, FirstSteps::Value kind) {
            // The scene is held by reference, so the comparisons have to run before this callback
            // ends.
            return [&scene, map, background, kind] {
                if (Game().map.mapId != map) Enter(map, background, kind);
                scene.UpdateAndDrawFrame(true);
                ReRuv::FlipScreen();
            };
        };
        Compare("frame of the village", frame(FirstSteps::VillageMap, FirstSteps::ShadowsBackground, Fog),
                {copy});
        Compare("frame of the sky", frame(FirstSteps::SkyMap, FirstSteps::StarsBackground, Panorama), {copy});
        RunComparisons(argc, argv);
        Tarnel::QuitProgram();
    });
    // The limit has to lie beyond step 30, or the callback would not be reached.
    run.Play(60);
    return 0;
}

// The cost of a frame in which nothing happens (update, draw and show), next to one copy of the screen.
#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "benchmarks/Comparison.h"
#include "library/graphics/Screen.h"
#include "runtime/base/Shutdown.h"
#include "runtime/shell/GameScene.h"

#include <cstring>

int main(int argc, char** argv) {
    Authoring::GameWriter game;
    game.StartAt(game.AddMap("Empty", {}), 0, 0);
    Authoring::GameRun run(game);
    std::vector<uint32_t> from(640 * 480), to(from.size());
    run.At(30, [&] {
        Tarnel::Game_Scene scene;
        scene.RefreshDrawSnapshots();
        Compare("empty frame",
                [&] {
                    scene.UpdateAndDrawFrame(true);
                    ReRuv::FlipScreen();
                },
                {{"copy of the screen",
                  [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); }}});
        RunComparisons(argc, argv);
        Tarnel::QuitProgram();
    });
    run.Play(60);
    return 0;
}

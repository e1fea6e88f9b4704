// A whole game that is saved and loaded while pictures and effects are on their way.
#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "library/graphics/Graphs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/GraphicsReload.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameReload.h"
#include "tests/support/NoFonts.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

using namespace Tarnel;

namespace {

constexpr const char* SaveBase = "Save/SaveData";

void StartEverything() {
    enum Effect { Colour = 1, Offset = 2, Blink = 5, Pulse = 7, LoopCells = 9, TurnHue = 21, Blur = 23 };
    // Everything starts at frame 5 and the last picture before the load is taken at frame 50, so
    // 45 of the 100 frames have passed by then.
    constexpr int Long = 100; // frames: still on its way when the pictures are compared
    PictureList& pictures = Game().pictures;
    const auto change = [&](int number, Effect effect, int a, int b, int c, int frames) {
        pictures.ApplyPictureEffects(number, number, effect, a, b, c, frames);
    };
    pictures.ShowShapePictures(1, 1, {.source = "cells.png", .columns = 2, .rows = 2, .x = 40, .y = 60},
                               false);
    change(1, LoopCells, 1, 4, 0, 7);
    change(1, Offset, 200, 100, 0, Long);
    pictures.ShowShapePictures(2, 2, {.source = "cells.png", .x = 300, .y = 50, .angle = 300}, false);
    change(2, TurnHue, 100, 0, 0, 0);
    change(2, Blur, 3, 0, 0, 0);
    change(2, Colour, 100, -100, 0, Long);
    pictures.ShowShapePictures(
        3, 3, {.source = "<GRADX-900-009>", .columns = 200, .rows = 60, .x = 30, .y = 300}, true);
    change(3, Blink, 0, 100, 0, 23);
    change(3, Pulse, 50, 20, 11, 31);
    pictures.ShowTextPictures(4, 4, {.source = "Saved", .x = 300, .y = 200});
    // The 40 frames of this move and of the erasure below are chosen against the save test: it
    // saves 15 frames after the start, in the middle of both, and compares 45 frames after it,
    // when both are over.
    pictures.MovePictures(4, 4, {.x = 400, .y = 300, .frames = 40, .zoomX = 200, .zoomY = 200});
    pictures.ShowShapePictures(5, 5, {.source = "<CIRCLE>", .columns = 90, .rows = 90, .x = 500}, true);
    pictures.ErasePictures(5, 5, {.frames = 40});
    // The slot began with the font that Field names in the basic data. Changing it between the two
    // texts makes the scene depend on a font that only the running game knows.
    Game().messageFonts.SetFontSlot(0, "DejaVu Sans");
    // With the anchor at the right, the left end follows from the measured width of the text, so
    // another font would also move it.
    pictures.ShowTextPictures(6, 6,
                              {.source = "Ends at the edge", .x = 640, .y = 400, .anchor = AnchorUpperRight});
    Game().state.SetScreenToneTarget(-100, 0, 100, Long);
    Game().state.SetScreenFilter(6, 90, 0, 0, Long);
}

Authoring::GameWriter Field() {
    Authoring::GameWriter game;
    // The list must be long enough for the index written next.
    game.basicData.texts.resize(13);
    game.basicData.texts[3] = "IPAGothic"; // font of the first slot
    game.StartAt(game.AddMap("Field", {.header = {.width = 20, .height = 15}}), 4, 5);
    return game;
}

// Copies fonts into the game.
void AddFiles(const Authoring::GameRun& run) {
    // The target is a folder, so each font keeps its file name. A font that is not installed makes
    // the copy throw, which fails the test.
    for (const char* font : {"/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf",
                             "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"})
        std::filesystem::copy(font, run.Folder() + "/Data/");
    Authoring::Picture cells{40, 40, {}};
    // Red marks the left half and green the upper half, so the four 20 by 20 cells differ. Blue
    // rises with x up to 6 * 39 = 234, which still fits its byte and makes a shift within a cell
    // visible.
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 40; ++x)
            cells.pixels.push_back(0xFF000000 | (x < 20 ? 0xC00000u : 0) | (y < 20 ? 0x8000u : 0) |
                                   uint32_t(6 * x));
    Authoring::WritePicture(run.Folder() + "/Data/cells.png", cells);
}

} // namespace

TEST(SavedScene, IsTheSameAfterTheGraphicsWereMadeAnew) {
    // Plays a fresh game each time and differs only in what happens at frame 15. The undisturbed
    // run passes an empty function, so all runs have the same steps. The run lasts one frame more
    // than the marked one.
    const auto picture = [](void (*reload)()) {
        Authoring::GameRun run(Field());
        AddFiles(run);
        run.At(5, StartEverything);
        run.At(15, reload);
        run.MarkPicture(20);
        return run.Play(21).pictures.at(20).pixels;
    };
    const auto undisturbed = picture([] {});
    // The comparison stands inside EXPECT_TRUE because EXPECT_EQ would print the pixels on a
    // failure.
    EXPECT_TRUE(picture(RestoreAfterScreenModeChange) == undisturbed);
    EXPECT_TRUE(picture(RestoreGraphicsCallback) == undisturbed);
}

TEST(SavedScene, GoesOnAfterALoadAsItDidBefore) {
    // Both pictures are taken 30 frames after their event: frame 50 follows the save at 20, and
    // frame 90 follows the load at 60. If the load restores everything, the two show the same
    // moment.
    constexpr int Start = 5, Save = 20, Load = 60, Later = 30;
    Authoring::GameRun run(Field());
    AddFiles(run);
    run.At(Start, StartEverything);
    run.At(Save, [] { EXPECT_TRUE(SaveGame(1, SaveBase)); });
    run.MarkPicture(Save + Later);
    run.At(Load, [] {
        // ASSERT leaves only this lambda, so a failed preparation skips the commit while the run
        // itself goes on.
        ASSERT_TRUE(PrepareLoad(1, SaveBase));
        Game().session.plans.reservedCommonEvent = 0;
        CommitLoad();
        EXPECT_EQ(Game().session.plans.reservedCommonEvent, -1)
            << "an event that the old game reserved must not run in the loaded one";
    });
    run.MarkPicture(Load + Later);
    const Authoring::GameRecord played = run.Play(Load + Later + 1);
    EXPECT_EQ(played.errors, std::vector<std::string>());
    EXPECT_TRUE(played.pictures.at(Load + Later).pixels == played.pictures.at(Save + Later).pixels);
}

// A handle comes again after 255 others. So if one is deleted too late, it soon deletes a new graph.
TEST(SavedScene, LosesNoImageHoweverManyGraphsTheTitleMade) {
    // One round for each offset from 0 to 254, so that a late deletion would meet a new graph in
    // one of them, whatever its distance.
    constexpr int TurnHue = 21, Pictures = 12, Start = 10, CheckNumbers = 255;
    Authoring::GameWriter game = Field();
    game.system[Authoring::WindowImages].rows.assign(3, {"", {"cells.png"}});
    game.system[Authoring::Transitions].rows.assign(1, {"", {"cells.png"}});
    Authoring::GameRun run(game);
    AddFiles(run);
    std::filesystem::copy(run.Folder() + "/Data/cells.png", run.Folder() + "/Data/BasicData/icon001.png");
    run.At(Start, [] {
        Game().pictures.ShowShapePictures(1, Pictures, {.source = "cells.png"}, false);
        Game().pictures.ApplyPictureEffects(1, Pictures, TurnHue, 100, 0, 0, 0);
        Game().state.transitionKind = 0;
        EXPECT_TRUE(SaveGame(1, SaveBase));
    });

    // Each graph is deleted as soon as it is made. This moves the handles on without changing how
    // many graphs are alive.
    const auto spend = [](int count) {
        while (count-- > 0) ReRuv::DeleteGraphHandle(ReRuv::MakeGraphOfSize(1, 1, false));
    };
    std::set<int> losses, graphsOfTitle, graphsOfLoad;
    // Asking for the size of a deleted graph fails. The set keeps the offset of the round, so a
    // failure tells how many handles had been spent.
    const auto look = [&](int spent, int graph) {
        if (ReRuv::QueryGraphSize(graph, nullptr, nullptr) != 0) losses.insert(spent);
    };
    // A round takes three frames: go to the title, inspect the title and load, inspect the loaded
    // game. Round 2 uses frames 17, 18 and 19, and the last round ends at 775, just before the
    // length given to Play.
    for (int spent = 0; spent < CheckNumbers; ++spent) {
        const int frame = Start + 1 + 3 * spent;
        run.At(frame, [=] { spend(spent), Game().session.runState = RunToTitle; });
        // The offset is copied because the loop is over when the run calls this. The sets and
        // helpers can be captured by reference, as they outlive Play.
        run.At(frame + 1, [&, spent] {
            look(spent, Game().messageFonts.FindIcon(1)->graph);
            graphsOfTitle.insert(ReRuv::GetGraphHandleCount());
            spend(spent);
            EXPECT_TRUE(PrepareLoad(1, SaveBase));
            CommitLoad();
        });
        run.At(frame + 2, [&, spent] {
            // Without this check an empty list would pass, since the loop below would look at
            // nothing.
            EXPECT_EQ(Game().pictures.pictures.size(), size_t(Pictures));
            for (const Picture& picture : Game().pictures.pictures) look(spent, picture.graph);
            look(spent, Game().messageFonts.FindIcon(1)->graph);
            graphsOfLoad.insert(ReRuv::GetGraphHandleCount());
        });
    }
    run.Play(Start + 1 + 3 * CheckNumbers);
    EXPECT_EQ(losses, std::set<int>());
    // A set with one element means that all rounds counted the same number of graphs. A graph left
    // behind in each round would make the count grow.
    EXPECT_EQ(graphsOfTitle.size(), 1u) << "the title must delete every graph that it makes";
    EXPECT_EQ(graphsOfLoad.size(), 1u);
}

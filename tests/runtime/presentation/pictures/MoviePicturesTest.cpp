// Pictures that show movies, in whole games: each format, from a folder and an archive, on each renderer.
#include "authoring/ArchiveWriter.h"
#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "library/mediagraph/base/ObjectBase.h"
#include "library/movie/PlatformMovie.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/system/Clock.h"
#include "platform/system/Timers.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameReload.h"
#include "tests/support/DeviceWatch.h"
#include "tests/support/MovieFiles.h"
#include "tests/support/NoFonts.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Tarnel;
using namespace TestSupport;

namespace {

struct Renderer {
    const char* name;
    int api;
};
// The names end up in the names of the tests, where gtest takes letters, digits and underscores,
// so they hold no spaces.
constexpr Renderer Renderers[] = {
    {"software", ReRuv::SoftwareApi}, {"old_card", ReRuv::Direct3D9Api}, {"new_card", ReRuv::Direct3D11Api}};

// The numbers go to ApplyPictureEffects and QueryPicture as they stand, so they have to stay equal
// to the kinds those know.
enum Effect { Speed = 18, Seek = 19, Volume = 20, Invert = 24 };
enum Query { Position = 21, Length = 22 };
constexpr int Left = 200, Top = 20; // where the picture stands
// The game's frame in which the movie is shown. Each frame of the movie lasts two of the game's.
constexpr int Start = 10;

// The point counts from the picture's upper left corner, so (16, 4) reads the screen at (216, 24).
// Rows lie one after another in the pixels: an x past the right edge reads the next row, while an
// index past the last pixel throws.
uint32_t PixelAt(int x, int y) {
    const Authoring::Picture screen = Authoring::ScreenPicture();
    return screen.pixels.at(size_t((Top + y) * screen.width + Left + x));
}

// The last 0 is the number of frames, so the change to picture 1 comes at once.
void Change(Effect effect, int value) { Game().pictures.ApplyPictureEffects(1, 1, effect, value, 0, 0, 0); }

using Case = std::tuple<Renderer, const char*>;

// Prepare has to come first, because it creates the game that the checks are hung on. Checks and
// changes are then registered by game frame, and nothing of them runs before Play. Loudness reads
// the record that Play leaves, so it belongs after it.
class MoviePicture : public testing::TestWithParam<Case> {
protected:
    static Authoring::GameWriter Field(bool runsInBackground) {
        constexpr size_t BackgroundSetting = 19;
        Authoring::GameWriter game;
        game.StartAt(game.AddMap("Field", {.header = {.width = 20, .height = 15}}), 4, 10);
        game.basicData.settingBytes.at(BackgroundSetting) = runsInBackground;
        return game;
    }

    // A game that shows the movie under this name at `Start`.
    void Prepare(const std::string& name, bool packed = false, bool runsInBackground = false) {
        const auto& [renderer, file] = GetParam();
        run.emplace(Field(runsInBackground));
        run->renderer = renderer.api;
        run->recordSound = true;
        // The extension comes from the test's parameter: "colors.mp4" shown as "once" becomes
        // "Movies/once.mp4". The bytes are the same under each name, so a movie that loops does so
        // because of its name.
        source = "Movies/" + name + std::string(file).substr(std::string(file).find('.'));
        const std::string data = run->Folder() + "/Data/";
        if (packed) {
            // The archive stands for the folder, so the entry is named without the seven
            // characters of "Movies/".
            const auto archive =
                Authoring::MakeArchive({{source.substr(7), MovieBytes(file)}}, {.keyVersion = 1000});
            Platform::WriteWholeFile(data + "Movies.kelv", archive);
        } else {
            Platform::CreateFolder(data + "Movies");
            Platform::WriteWholeFile(data + source, MovieBytes(file));
        }
        run->At(Start, [this] {
            // Without this check, a game that fell back to another renderer would pass under the
            // wrong name.
            EXPECT_EQ(ReRuv::GetGraphicsState().activeApi, std::get<0>(GetParam()).api);
            Show(100);
        });
    }

    // A second call with the same source changes the zoom of the picture that is already shown.
    void Show(int zoom) {
        Game().pictures.ShowShapePictures(
            1, 1, {.source = source, .x = Left, .y = Top, .zoomX = zoom, .zoomY = zoom}, false);
    }

    // The frame may be off by one: the screen is a frame behind the clock, and some files stamp frames late.
    void ExpectFrame(int gameFrame, int movieFrame, int tolerance = 1) {
        // The values are copied, because the check runs during Play, long after this method has
        // returned.
        run->At(gameFrame, [=] {
            // One less than the frame asked for is the middle of what passes: for frame 7 with a
            // tolerance of 1, frames 5 to 7 do.
            EXPECT_NEAR(MovieFrameOf(PixelAt(16, 4), PixelAt(16, 28)), movieFrame - 1, tolerance)
                << "in frame " << gameFrame;
        });
    }

    void LeaveTheWindowForAWhile(int gameFrame) {
        using Kind = Platform::WindowEvent::Kind;
        run->At(gameFrame, [this] {
            Platform::PostWindowEvent({.kind = Kind::Deactivated});
            // A game that stands still reaches no further frame in which a callback could wake it,
            // so a thread posts the activation 0.7 seconds later. The deadline is taken here, not
            // when the thread gets to run.
            desktop = std::jthread([later = Platform::Nanoseconds() + 700'000'000] {
                while (Platform::Nanoseconds() < later) std::this_thread::yield();
                Platform::PostWindowEvent({.kind = Kind::Activated});
            });
        });
    }

    void Play(int frames) {
        // One frame more than asked for, as the tests put checks into the very last frame they
        // name.
        played = run->Play(frames + 1);
        EXPECT_EQ(played.errors, std::vector<std::string>());
    }

    // Gives the highest sample between the two frames, counted back from the end of the recording,
    // so sound recorded before the game's first frame would not shift the window. If 161 frames
    // were played, an endFrame of 155 lies 6 * 1470 = 8820 values before the end. The range must
    // not be empty, since the result of max_element is read at once.
    float Loudness(int firstFrame, int endFrame) const {
        // Two channels at 44100 samples a second and 60 frames a second: 1470 values a frame.
        constexpr int SamplesPerFrame = 2 * 44100 / 60;
        const int64_t end = std::ssize(played.sound) - (played.frames - endFrame) * SamplesPerFrame;
        return *std::max_element(played.sound.begin() + end - (endFrame - firstFrame) * SamplesPerFrame,
                                 played.sound.begin() + end);
    }

    // Declared before the game, so it is there before the game starts and outlives it.
    DeviceWatch card;
    std::optional<Authoring::GameRun> run;
    std::string source;
    Authoring::GameRecord played;
    // Declared last, so it is destroyed first: its destructor joins the thread before the game and
    // the record go.
    std::jthread desktop;
};

// Makes "software_mp4" of the software renderer and "colors.mp4"; the dot is left out because
// gtest refuses it in a name.
std::string CaseName(const testing::TestParamInfo<Case>& info) {
    const std::string file = std::get<1>(info.param);
    return std::get<0>(info.param).name + ("_" + file.substr(file.find('.') + 1));
}

INSTANTIATE_TEST_SUITE_P(Games, MoviePicture,
                         testing::Combine(testing::ValuesIn(Renderers), testing::ValuesIn(ColorMovies)),
                         CaseName);

TEST_P(MoviePicture, FromAFolderPlaysWithItsSoundAndEnds) {
    Prepare("once");
    for (const int frame : {7, 22, 37, 52}) ExpectFrame(Start + 2 * frame, frame);
    // Sixty movie frames take 120 game frames, so the movie has been over for 30 of them and its
    // last frame still has to be on the screen.
    ExpectFrame(Start + 150, 59);
    run->At(Start + 150, [] {
        EXPECT_EQ(Game().pictures.Find(1)->moviePlaying, 0);
        EXPECT_NEAR(Game().pictures.QueryPicture(1, Length), 2030, 40);
        EXPECT_NEAR(Game().pictures.QueryPicture(1, Position), 2000, 40);
    });
    Play(Start + 150);
    EXPECT_GT(Loudness(Start + 20, Start + 28), 0.3);
    // The pictures run until Start + 120, so this silence begins with the end of the sound track,
    // not with the end of the movie.
    EXPECT_LT(Loudness(Start + 38, Start + 150), 0.02);
}

TEST_P(MoviePicture, FromAnArchiveLoopsByItsNameAndStandsStillWhileTheWindowIsInactive) {
    Prepare("again_loop", true);
    // The 0.7 seconds would be 21 movie frames. A movie that ran on meanwhile would be near frame
    // 43 at Start + 44 instead of 22.
    LeaveTheWindowForAWhile(Start + 20);
    // After the pause the game is late and runs some frames without waiting.
    ExpectFrame(Start + 44, 22, 4);
    // 145 game frames are 72 movie frames, which is 12 into the second round. Frames 5 to 13 pass;
    // a movie that did not loop would still show its last one.
    ExpectFrame(Start + 145, 10, 4);
    Play(Start + 145);
    EXPECT_GT(Loudness(Start + 135, Start + 145), 0.3);
}

// The media graph decodes on threads of its own, so the game waits for them before it looks.
class GraphMoviePicture : public MoviePicture {
protected:
    GraphMoviePicture() {
        // Refusing each file makes the movie go through the media graph. The setting does not
        // belong to the fixture, so the destructor has to put an empty function back, or the
        // refusal would reach the tests that follow.
        ReRuv::SetSourceReaderRefusal([](std::string_view) { return true; });
    }
    ~GraphMoviePicture() override { ReRuv::SetSourceReaderRefusal({}); }

    void AwaitFrame(int gameFrame, int movieFrame) {
        run->At(gameFrame, [=] {
            // Proves that the graph is really in use. A failure leaves just this callback, not the
            // whole test.
            ASSERT_GT(ReRuv::D_CBaseObject::ObjectCount(), 0);
            // The frame that the movie's own clock asks for: 733 ms give 21. It is read once, and
            // the picture is then held against it, however long the decoding takes.
            const int due = Game().pictures.QueryPicture(1, Position) * 30 / 1000;
            EXPECT_NEAR(due, movieFrame, 4);
            Platform::CheckTimers();
            EXPECT_TRUE(Eventually([=] {
                // The game does not draw while the callback waits, so each try draws the movie
                // itself before it reads the pixels.
                ReRuv::DrawGraphAt(Left, Top, Game().pictures.Find(1)->cellGraphs.At(0), true);
                const int ahead = MovieFrameOf(PixelAt(16, 4), PixelAt(16, 28)) - due;
                return ahead >= -1 &&
                       ahead <= 10; // a renderer that was held up overshoots when it catches up
            })) << "in frame "
                << gameFrame;
        });
    }
};

INSTANTIATE_TEST_SUITE_P(Games, GraphMoviePicture,
                         testing::Combine(testing::ValuesIn(Renderers), testing::Values("colors.mp4")),
                         CaseName);

TEST_P(GraphMoviePicture, LoopsStandsStillWhileTheWindowIsInactiveAndSurvivesALostCard) {
    Prepare("again_loop", true);
    AwaitFrame(Start + 14, 7);
    LeaveTheWindowForAWhile(Start + 20);
    AwaitFrame(Start + 44, 22);
    // Nothing shows the picture again after the loss, so frame 52 at Start + 104 and the second
    // round at Start + 145 mean that the movie went on by itself.
    run->At(Start + 50, [&] { card.lost = true; });
    AwaitFrame(Start + 104, 52);
    AwaitFrame(Start + 145, 10);
    Play(Start + 145);
    EXPECT_GT(Loudness(Start + 135, Start + 145), 0.3);
}

TEST_P(MoviePicture, PausesSeeksAndChangesSpeedAndVolumeInTheBackgroundAndSurvivesALostCardAndALoad) {
    constexpr const char* SaveBase = "Save/SaveData";
    Prepare("steered", false, true);
    // The game was prepared to run in the background, so nothing that follows may be held up by
    // this.
    run->At(15, [] { Platform::PostWindowEvent({.kind = Platform::WindowEvent::Kind::Deactivated}); });
    run->At(30, [] { Change(Speed, 0); });
    // The movie is paused here and brings no new frame, so the one that was shown has to come back
    // after the loss: 20 game frames from the start, that is frame 10.
    run->At(35, [&] { card.lost = true; });
    ExpectFrame(45, 10);
    // 1410 ms at 30 frames a second is frame 42, and it has to appear although the speed is still
    // 0.
    run->At(45, [] { Change(Seek, 1410); });
    ExpectFrame(50, 42);
    run->At(50, [] { Change(Seek, 0), Change(Volume, 20), Change(Speed, 50); });
    run->At(70, [] { EXPECT_TRUE(SaveGame(1, SaveBase)); });
    run->At(75, [] { Change(Speed, 300); });
    // 25 game frames at half speed and 20 at triple speed make about 36 movie frames. The screen
    // is one game frame behind, which costs 1.5 of them at this speed.
    ExpectFrame(95, 35);
    run->At(100, [] {
        // The save dates from frame 70, at half speed and about 5 movie frames in. Twenty more
        // frames at that speed add 5; had the triple speed outlived the load, they would add 30.
        ASSERT_TRUE(PrepareLoad(1, SaveBase));
        CommitLoad();
    });
    ExpectFrame(120, 9); // a save holds the time at which the shown frame began
    Play(120);
    EXPECT_EQ(Loudness(35, 48), 0);
    for (const int frame : {60, 110}) EXPECT_NEAR(Loudness(frame, frame + 8), 0.0014, 0.001); // -51 dB
}

TEST_P(MoviePicture, TakesZoomToneAndTheScreenFilterButNoImageFilterAndPlaysOnAfterAReload) {
    constexpr int TurnHueOfAll = 6;
    Prepare("styled");
    const auto expectColor = [&](int frame, uint32_t color) {
        run->At(frame,
                [=] { EXPECT_TRUE(IsNearColor(PixelAt(48, 56), color)) << std::hex << PixelAt(48, 56); });
    };
    // At twice the size, the point (48, 56) shows the movie's point (24, 28). An inverted red
    // would be 00FFFF, so the red expected next shows that the filter leaves movies alone.
    run->At(12, [&] { Show(200), Change(Invert, 0); });
    expectColor(20, 0xFF0000);
    run->At(20, [] { Game().state.SetScreenFilter(TurnHueOfAll, 120, 0, 0, 0); });
    expectColor(25, 0x00FF00);
    run->At(25, [] {
        Game().state.SetScreenFilter(-1, 0, 0, 0, 0);
        Game().pictures.MovePictures(1, 1, {.x = Left, .y = Top, .colour = PackColour(50, 100, 100)});
    });
    expectColor(30, 0x800000);
    run->At(30, [&] { Game().pictureImages.ReleaseCachedImage(source); });
    // The screen filter has ended and the tone dims red alone, so this green comes from a later
    // part of the movie. One that stood still after the reload would keep giving 800000.
    expectColor(55, 0x00FF00);
    Play(55);
}

TEST_P(MoviePicture, OfWhichOnlyTheHeaderIsLeftGivesTheUsualReport) {
    Prepare("cut");
    const std::vector<uint8_t> bytes = MovieBytes(std::get<1>(GetParam()));
    // Replaces the whole file that Prepare wrote. This has to happen before the game runs, because
    // the movie is shown in frame Start.
    Platform::WriteWholeFile(run->Folder() + "/Data/" + source, std::span(bytes).first(28));
    // The fixture's own Play would fail here, since it demands a run without errors.
    played = run->Play(Start + 5);
    ASSERT_EQ(played.errors.size(), 1u);
    EXPECT_NE(played.errors[0].find("画像データにできませんでした"), std::string::npos) << played.errors[0];
}

} // namespace

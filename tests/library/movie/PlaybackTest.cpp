// Movies in graphs, from their files to the screen and the loudspeaker.
#include "library/graphics/filter/GraphFilter.h"
#include "library/sound/SoundHandle.h"
#include "tests/library/movie/MovieRun.h"

#include <ctime>
#include <thread>

namespace ReRuv {
namespace {

using namespace TestSupport;

// Peak levels as Run returns them: a tone has to pass the first and a pause has to stay under the
// second. Where nothing at all may sound, the tests compare with 0.
constexpr int Loud = 8000, Quiet = 600; // the tone reaches 16384

// Theora and MPG files stamp their frames up to one frame late.
#define EXPECT_FRAME(graph, frame) EXPECT_NEAR(ShownFrame(graph), frame - 0.5, 0.5)

class EachFormat : public MovieRun, public testing::WithParamInterface<const char*> {
protected:
    const int graph = LoadImageFileToGraph(MovieFilePath(GetParam()));
};
INSTANTIATE_TEST_SUITE_P(Movies, EachFormat, testing::ValuesIn(ColorMovies));

TEST_P(EachFormat, RestsOnItsFirstFrameThenShowsEachInTimeAndEnds) {
    EXPECT_NEAR(GetGraphMovieTotalFrames(graph), 61, 1);
    EXPECT_EQ(GetGraphMovieFrameTime(graph), 33333);
    EXPECT_EQ(Run(graph, 200), 0);
    EXPECT_EQ(ShownFrame(graph), 0);
    EXPECT_EQ(GetGraphMovieState(graph), 0);

    ASSERT_EQ(PlayGraphMovie(graph, PlayMovieOnce), 0);
    // The clock moves before the checks, so time is what has played. After 70 ms frame 70 * 30 /
    // 1000 = 2 is due, and the position is the beginning of that frame, 2 * 1000 / 30 = 66, not
    // 70.
    for (int time = StepTime; time < 2000; time += StepTime) {
        const int level = Run(graph, StepTime), frame = time * 30 / 1000;
        SCOPED_TRACE(time);
        EXPECT_FRAME(graph, frame);
        EXPECT_EQ(TellGraphMoviePosition(graph), frame * 1000 / 30);
        // From 70 to 470 ms the tone has to sound, and from 600 ms on it has to be gone. The steps
        // around its beginning and end may have any level.
        EXPECT_TRUE(time > 60 && time < 480 ? level > Loud : time < 600 || level < Quiet) << level;
    }
    EXPECT_EQ(GetGraphMovieState(graph), 1);
    Run(graph, 200);
    EXPECT_EQ(GetGraphMovieState(graph), 0);
    EXPECT_EQ(ShownFrame(graph), 59);

    PlayGraphMovie(graph, PlayMovieOnce); // starts at the last frame
    EXPECT_LT(Run(graph, 200), Quiet);
    EXPECT_EQ(GetGraphMovieState(graph), 0);
}

TEST_P(EachFormat, LoopsWithItsSound) {
    const int frames = GetGraphMovieTotalFrames(graph);
    PlayGraphMovie(graph, PlayMovieLooping);
    Run(graph, 4000);
    EXPECT_GT(Run(graph, 310), Loud);
    // 4310 ms make 129 frames. With 61 frames in the file, two whole passes leave frame 7 of the
    // third.
    EXPECT_FRAME(graph, 129 - 2 * frames);
    EXPECT_EQ(GetGraphMovieState(graph), 1);
}

TEST_P(EachFormat, SeeksToEveryFrameAtRestAndWithItsSoundWhilePlaying) {
    for (int i = 0; i < 60; ++i) {
        // 37 and 60 have no common factor, so every frame comes once, in jumps forward and back:
        // 0, 37, 14, 51.
        const int frame = i * 37 % 60;
        ASSERT_EQ(SeekGraphMovie(graph, frame * 1000 / 30), 0);
        EXPECT_FRAME(graph, frame);
    }
    SeekGraphMovie(graph, 1010);
    // A place past the end is refused and leaves the earlier seek in force, which turned 1010 into
    // the beginning of frame 30.
    EXPECT_EQ(SeekGraphMovie(graph, GetGraphMovieTotalFrames(graph) * 1000 / 30 + 1), -1);
    EXPECT_EQ(TellGraphMoviePosition(graph), 1000);

    PlayGraphMovie(graph, PlayMovieOnce);
    EXPECT_LT(Run(graph, 100), Quiet);
    SeekGraphMovie(graph, 210);
    EXPECT_GT(Run(graph, 100), Loud);
    EXPECT_FRAME(graph, 9);
}

TEST_P(EachFormat, PausesAndFollowsSpeedAndVolume) {
    PlayGraphMovie(graph, PlayMovieOnce);
    const int full = Run(graph, 210);
    PauseGraphMovie(graph);
    EXPECT_EQ(GetGraphMovieState(graph), 0);
    Run(graph, 20); // while the sound fades out
    EXPECT_EQ(Run(graph, 500), 0);
    EXPECT_FRAME(graph, 6);

    SetGraphMovieVolume(9400, graph); // 6 decibels less
    SetGraphMoviePlaySpeed(graph, 2);
    PlayGraphMovie(graph, PlayMovieOnce);
    Run(graph, 30);
    EXPECT_NEAR(Run(graph, 70), full / 2, full / 8);
    Run(graph, 100); // at double speed the tone ends in half the time
    EXPECT_LT(Run(graph, 200), Quiet);
    // 400 ms at double speed are 800 ms of movie, on top of the 210 already played: 1010 ms is
    // frame 30.
    EXPECT_FRAME(graph, 30);
}

TEST_F(MovieRun, OnlyWhatPlayedGoesOnWhenTheWindowIsActiveAgain) {
    const int playing = LoadImageFileToGraph(MovieFilePath("colors.ogv"));
    const int paused = LoadImageFileToGraph(MovieFilePath("colors.mp4"));
    for (const int graph : {playing, paused}) PlayGraphMovie(graph, PlayMovieOnce);
    Run(playing, 210);
    PauseGraphMovie(paused);

    EXPECT_EQ(Movie_PauseAllForDeactivate(), 0);
    // A seek during the forced pause moves the movie but must not wake it: the next second is
    // silent, although the state stays 1.
    SeekGraphMovie(playing, 110);
    Run(playing, 20);
    EXPECT_EQ(Run(playing, 1000), 0);
    EXPECT_EQ(GetGraphMovieState(playing), 1);
    EXPECT_EQ(Movie_ResumeAllAfterDeactivate(), 0);
    EXPECT_GT(Run(playing, 100), Loud);
    // The second spent inactive must not count, only the 100 ms since the movie went on.
    EXPECT_EQ(TellGraphMoviePosition(playing), 200);
    EXPECT_EQ(GetGraphMovieState(paused), 0);
}

TEST_F(MovieRun, ALongerSoundHoldsTheLastFrameAndRunsItsOwnLoop) {
    const int graph = LoadImageFileToGraph(MovieFilePath("long-sound.ogv")); // 1 second, with 2.5 of sound
    PlayGraphMovie(graph, PlayMovieOnce);
    Run(graph, 2100);
    EXPECT_GT(Run(graph, 200), Loud);
    EXPECT_EQ(ShownFrame(graph), 29);
    EXPECT_EQ(GetGraphMovieState(graph), 1);
    Run(graph, 300);
    EXPECT_EQ(GetGraphMovieState(graph), 0);

    SeekGraphMovie(graph, 0);
    PlayGraphMovie(graph, PlayMovieLooping);
    // The pictures begin again at 1000 ms but the sound only at 2500. So 1000 to 1300 ms is quiet,
    // with frame 9 due at its end, and 2600 to 2800 ms has the tone of the second pass.
    Run(graph, 1000);
    EXPECT_LT(Run(graph, 300), Quiet);
    EXPECT_LT(ShownFrame(graph), 10);
    Run(graph, 1300);
    EXPECT_GT(Run(graph, 200), Loud);
}

TEST_F(MovieRun, EndsAlsoWhenNobodyTakesItsSound) {
    const int graph = LoadImageFileToGraph(MovieFilePath("colors.mp4"));
    PlayGraphMovie(graph, PlayMovieOnce);
    for (int second = 0; second < 3; ++second) {
        clock.Pass(1'000'000'000);
        // No samples are pulled here, so the end has to come from the clock and not from the sound
        // being used up.
        UpdateGraphMovie(graph);
    }
    EXPECT_EQ(GetGraphMovieState(graph), 0);
}

// Both files have a flash with a tone every twelve seconds.
TEST_F(MovieRun, SoundAndPictureStayTogetherOverAMinuteFullOfPauses) {
    for (const char* name : {"minute.ogv", "minute.mp4"}) {
        const int graph = LoadImageFileToGraph(MovieFilePath(name));
        // Both lists already hold the beginning at 0. A further entry needs more than 1000 ms
        // since the last, so that one flash over many steps counts once.
        std::vector<int> flashes{0}, tones{0};
        const auto note = [](std::vector<int>& beginnings, bool isOn, int time) {
            if (isOn && time > beginnings.back() + 1000) beginnings.push_back(time);
        };
        for (int time = 0; time < 60'500; time += StepTime) {
            if (time % 730 == 0) PauseGraphMovie(graph), PlayGraphMovie(graph, PlayMovieOnce);
            note(tones, Run(graph, StepTime) > Loud, time);
            note(flashes, IsNearColor(ShownAt(graph, 8, 8), 0xFFFFFF), time);
        }
        ASSERT_EQ(flashes.size(), 6u) << name;
        ASSERT_EQ(tones.size(), 6u) << name;
        for (int i = 0; i < 6; ++i) {
            EXPECT_NEAR(tones[i], i * 12'000, 20) << name;
            // The bound is 133 ms in whole numbers. It is the same for the last flash as for the
            // first, so a shift that grows with every pause would fail.
            EXPECT_NEAR(flashes[i], tones[i], 2 * 1001 / 15) << name;
        }
        DeleteGraphHandle(graph);
    }
}

TEST_F(MovieRun, CatchesUpAfterALongTimeWithoutUpdates) {
    for (const char* name : {"minute.ogv", "minute.mp4"}) {
        const int graph = LoadImageFileToGraph(MovieFilePath(name));
        PlayGraphMovie(graph, PlayMovieOnce);
        // One leap to just before the flash at 36 s. The dark picture shows that the movie did not
        // stay at its white beginning.
        clock.Pass(35'800'000'000);
        EXPECT_TRUE(IsNearColor(ShownAt(graph, 8, 8), 0)) << name;
        Run(graph, 400);
        EXPECT_TRUE(IsNearColor(ShownAt(graph, 8, 8), 0xFFFFFF)) << name;
    }
}

TEST_F(MovieRun, TheMovieLivesAsLongAsAGraphShowsItAndFiltersSeeItsFrame) {
    const int sounds = soundHandles.Count();
    const int whole = LoadImageFileToGraph(MovieFilePath("colors.mp4"));
    const int lower = CreateDerivedGraph(0, 24, 8, 8, whole), inverted = MakeGraphOfSize(8, 8, false);
    PlayGraphMovie(whole, PlayMovieOnce);
    DeleteGraphHandle(whole);
    // Only the target of the filter is drawn, so the filter has to get the frame of 700 ms from a
    // graph that was not on the screen.
    Run(inverted, 700);
    ApplyGraphFilterToGraph(lower, inverted, GraphFilterType::Invert);
    EXPECT_TRUE(IsNearColor(ShownAt(inverted, 4, 4), 0xFF00FF));

    EXPECT_EQ(soundHandles.Count(), sounds + 1);
    DeleteGraphHandle(lower);
    EXPECT_EQ(soundHandles.Count(), sounds);
    EXPECT_EQ(PlayGraphMovie(lower, PlayMovieOnce), -1);
    EXPECT_EQ(PlayGraphMovie(inverted, PlayMovieOnce), 0);
}

TEST_F(MovieRun, AReloadedGraphPlaysItsNewFile) {
    const int graph = LoadImageFileToGraph(MovieFilePath("colors.webm"));
    EXPECT_EQ(GetGraphMovieTotalFrames(graph), 15);
    ASSERT_EQ(ReloadGraphFile(MovieFilePath("colors.ogv"), graph), 0);
    PlayGraphMovie(graph, PlayMovieOnce);
    Run(graph, 710);
    EXPECT_FRAME(graph, 21);
}

TEST_F(MovieRun, ARestingMovieTakesNoProcessorTime) {
    const int graph = LoadImageFileToGraph(MovieFilePath("colors.ogv"));
    ASSERT_NE(graph, -1);
    // std::clock counts the processor time of all threads. A decoder that waits in a busy loop
    // would use about 300 ms, against a limit of 50.
    const std::clock_t before = std::clock();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC / 20);
}

} // namespace
} // namespace ReRuv

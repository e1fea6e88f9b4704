// Movies on a clock that only the test moves, with a screen and a recorded sound output. files/make.sh says
// what the movies show.
#pragma once

#include "authoring/PictureFiles.h"
#include "authoring/TemporaryFolder.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Graphs.h"
#include "library/movie/MovieHandles.h"
#include "tests/library/sound/SoundSystemRun.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/MovieFiles.h"
#include "tests/support/TestClock.h"

#include <algorithm>

namespace ReRuv {

class MovieRun : public SoundSystemRun {
protected:
    static constexpr int StepTime = 10; // milliseconds

    MovieRun() { EXPECT_EQ(Movie_Initialize(), 0); }
    ~MovieRun() override { EXPECT_EQ(Movie_Terminate(), 0); }

    // Lets the time pass and draws the graph after each step. Returns the loudest sample, 0 to 32768.
    int Run(int graph, int milliseconds) {
        int loudest = 0;
        for (int time = 0; time < milliseconds; time += StepTime) {
            clock.Pass(StepTime * 1'000'000);
            for (const int sample : Pull(44100 * StepTime / 1000))
                loudest = std::max(loudest, std::abs(sample));
            DrawGraphAt(0, 0, graph, true);
        }
        return loudest;
    }

    static uint32_t ShownAt(int graph, int x, int y) {
        DrawGraphAt(0, 0, graph, true);
        return Authoring::ScreenPicture().pixels.at(size_t(y * ScreenSide + x));
    }
    static int ShownFrame(int graph) {
        return TestSupport::MovieFrameOf(ShownAt(graph, 16, 4), ShownAt(graph, 16, 28));
    }

    TestSupport::TestClock clock;
    Authoring::TemporaryFolder folder;

private:
    static constexpr int ScreenSide = 48;

    TestSupport::DrawnScreen screen{ScreenSide, ScreenSide};
};

} // namespace ReRuv

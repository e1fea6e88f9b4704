// The clock of movies and their conversion of colours.
#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/MovieImages.h"
#include "library/movie/MovieClock.h"
#include "tests/library/movie/MovieRun.h"

#include <cstring>

namespace ReRuv {
namespace {

// Checks the borders between frames on the movie clock, the conversion of video levels to RGB, and
// how a movie's picture reaches graphs. The picture goes either as two planes through the
// functions given to SetMovieGraphics or as plain RGB. Those functions stay in place for later
// movies, so the test that sets them ends by passing an empty set.
TEST(MovieClock, EveryFrameBeginsWhereTheOneBeforeEndsAlsoAfterDays) {
    for (const double rate : {30.0, 30000.0 / 1001, 0.25}) {
        const MovieClock clock(rate);
        for (const int64_t frame : {1, 31, 1000, 20'000'000}) {
            EXPECT_EQ(clock.FrameAt(clock.StartOf(frame)), frame);
            // Starts are in microseconds, so one less must still belong to the frame before,
            // without gap or overlap. At 30 a second, frame 20,000,000 begins after more than
            // seven days.
            EXPECT_EQ(clock.FrameAt(clock.StartOf(frame) - 1), frame - 1);
            EXPECT_NEAR(double(clock.StartOf(frame)) * rate / 1e6 / double(frame), 1, 1e-4);
        }
    }
}

// The widths are large enough for the vector code and its remainder.
TEST(MovieColors, EvenAndOddSizesGiveTheLevelsOfVideo) {
    // Black is 16 and white 235: a y of 126 gives (126 - 16) * 255 / 219 = 128, or 0x80. Results
    // beyond the ends are held there, as with the y of 255 and the missing red of the last case.
    const struct {
        uint8_t y, u, v;
        uint32_t color;
    } cases[] = {{16, 128, 128, 0xFF000000},  {126, 128, 128, 0xFF808080}, {235, 128, 128, 0xFFFEFEFE},
                 {255, 128, 128, 0xFFFFFFFF}, {81, 90, 240, 0xFFFE0000},   {0, 255, 0, 0xFF0023ED}};
    for (const auto& [y, u, v, color] : cases)
        for (const int width : {70, 71}) {
            const std::vector<uint8_t> ys(71, y), us(36, u), vs(36, v);
            const int half = (width + 1) / 2;
            YuvBuffer frame;
            // There is one row of ys for two rows of picture, and the stride of 0 makes both read
            // it. Halves round up, so a width of 71 takes 36 colour samples.
            frame.Assign({ys.data(), width, 2, 0}, {us.data(), half, 1, 0}, {vs.data(), half, 1, 0});
            BaseImage image;
            MakeBaseImageXRGB8(width, 2, image);
            ConvertYuvToRgb(frame.Planes(), image);
            const std::vector<uint32_t> row(size_t(width), color);
            EXPECT_EQ(std::memcmp(image.Row(1), row.data(), row.size() * 4), 0) << std::hex << color;
        }
}

TEST_F(MovieRun, PlaneGraphsGetBothPlanesAndComeBackWhenTheyWereDeleted) {
    // For each upload: channels, width, and the last two bytes.
    static std::vector<std::array<int, 4>> uploads;
    SetMovieGraphics(
        {.takesPlanes = [] { return true; },
         .makePlaneGraph = [](int width, int height, int) { return MakeGraphOfSize(width, height, false); },
         .upload =
             [](const BaseImage& plane, int) {
                 // Points just behind the last pixel of the last row. The two bytes before it are
                 // two levels of the y plane, or the u and v of one pixel.
                 const uint8_t* end = plane.At(plane.width, plane.height - 1);
                 uploads.push_back({plane.format.channelCount, plane.width, end[-2], end[-1]});
                 return 0;
             }});
    const int movie = Movie_Open({}, TestSupport::MovieFilePath("colors.mp4"));
    MovieHandleRecord& record = *Movie_GetRecord(movie);
    EXPECT_TRUE(record.RefreshImage());
    // No new frame is due, so nothing is uploaded a second time.
    EXPECT_FALSE(record.RefreshImage());
    EXPECT_EQ(uploads, (std::vector<std::array<int, 4>>{{1, 32, 81, 81}, {2, 16, 90, 240}}));

    DeleteAllGraphHandles();
    EXPECT_EQ(record.picture.GetYPlaneGraph(), -1);
    // The frame itself has not changed, so without this mark the refresh would see no reason to
    // make the deleted planes again.
    Movie_MarkTheoraImageLost(movie);
    EXPECT_TRUE(record.RefreshImage());
    EXPECT_EQ(GetGraphHandleCount(), 2);
    DeleteHandle(movie);
    EXPECT_EQ(GetGraphHandleCount(), 0);

    MovieHandleRecord& plain =
        *Movie_GetRecord(Movie_Open({.noPlaneGraphs = true}, TestSupport::MovieFilePath("colors.ogv")));
    plain.RefreshImage();
    EXPECT_EQ(plain.picture.Form(), FrameForm::Rgb);
    SetMovieGraphics({});
}

TEST_F(MovieRun, TheRightHalfCanBeTheAlphaOfTheLeft) {
    const int graph =
        AddGraph(LoadMovieImage(TestSupport::MovieFilePath("colors.mp4"), {.halfWidthAlpha = true}));
    SeekGraphMovie(graph, 1010); // this frame has a grey of 120
    UpdateGraphMovie(graph);
    BaseImage pixels;
    // The movie is 32 wide and its right half became alpha, so 16 columns are left and an area of
    // 17 is refused.
    EXPECT_EQ(ReadGraphPixels(graph, {0, 0, 17, 1}, pixels), -1);
    ASSERT_EQ(ReadGraphPixels(graph, {0, 0, 16, 1}, pixels), 0);
    EXPECT_NEAR(pixels.At(8, 0)[3], 120, 2);
}

} // namespace
} // namespace ReRuv

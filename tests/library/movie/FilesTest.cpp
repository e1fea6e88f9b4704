// From where movies are loaded, what they hold, and what they leave behind.
#include "authoring/ArchiveWriter.h"

#include "library/files/Archives.h"
#include "library/movie/PlatformMovie.h"
#include "library/sound/convert/SoundConverter.h"
#include "tests/library/movie/MovieRun.h"
#include "tests/support/LogFolder.h"

#include <numeric>
#include <ogg/ogg.h>
#include <random>

namespace ReRuv {
namespace {

using namespace TestSupport;

// Opens movies from files, memory, archives and background threads, and checks what is shown,
// heard, refused and left on disk. The later tests change the bytes of good files first. For Ogg,
// OggPages finds the pages, Changed alters the bytes and renews the checksums, and
// WithPicturePages narrows the change to the picture stream. DamagedMovie plays such files to
// their end in each format. Background loading, the archive layer and the reader's refusal outlast
// a single call, so the tests that turn them on also turn them off.
TEST_F(MovieRun, EveryLayoutOfColourKeepsTheLastRowAndColumnOfAnOddSize) {
    for (const char* name : {"odd-420.ogv", "odd-422.ogv", "odd-444.ogv", "odd.avi"}) {
        SCOPED_TRACE(name);
        const int graph = LoadImageFileToGraph(MovieFilePath(name));
        int width = 0, height = 0;
        QueryGraphSize(graph, &width, &height);
        EXPECT_EQ(std::pair(width, height), std::pair(33, 23));
        EXPECT_TRUE(IsNearColor(ShownAt(graph, 29, 19), 0xFF0000, 40));
        // Column 32 and row 22 are the last of 33 by 23. In 4:2:0 their colour comes from a 17th
        // column and a 12th row of colour samples, which a halving that rounds down would lose.
        EXPECT_TRUE(IsNearColor(ShownAt(graph, 32, 4), 0x0000FF, 40));
        EXPECT_TRUE(IsNearColor(ShownAt(graph, 4, 22), 0x0000FF, 40));
    }
}

TEST_F(MovieRun, AMovieNeedNotBeginAsOne) {
    std::vector<uint8_t> zerosFirst = MovieBytes("colors.mpg"), freeFirst = MovieBytes("colors.mp4");
    zerosFirst.insert(zerosFirst.begin(), 64, 0);
    // A box starts with four bytes of size and then its type, so it begins 4 bytes before the word
    // found. Turning it to the front moves what stood before it back by 8, while all that follows
    // keeps its offset, as the tables of an MP4 file need.
    const auto box = std::ranges::search(freeFirst, std::string_view("free")).begin() - 4; // 8 bytes long
    std::rotate(freeFirst.begin(), box, box + 8);

    const int reloaded = MakeRenderTargetGraph(4, 4, false);
    for (const auto& bytes : {MovieBytes("colors.ts"), zerosFirst, freeFirst}) {
        const std::string path = folder.path + "/movie";
        Platform::WriteWholeFile(path, bytes);
        const int graph = LoadImageFileToGraph(path);
        EXPECT_EQ(ShownFrame(graph), 0);
        // The reloaded graph was made without a movie and must hold one after each file.
        EXPECT_TRUE(ReloadGraphFile(path, reloaded) == 0 && GraphHasMovie(reloaded));
        DeleteGraphHandle(graph);
    }
}

TEST_F(MovieRun, EightBitsAPixelKeepTheirChangingPalette) {
    const int graph = LoadImageFileToGraph(MovieFilePath("palette.avi"));
    const auto shows = [&](uint32_t color) { return IsNearColor(ShownAt(graph, 1, 1), color); };
    EXPECT_TRUE(shows(0xFF0000));
    PlayGraphMovie(graph, PlayMovieLooping);
    // Each frame lasts 500 milliseconds, so this is the length in milliseconds. The run stops 100
    // before the end, on the last palette. Another 200 lead 100 into the next round, where the
    // first palette must be back.
    const int length = GetGraphMovieTotalFrames(graph) * 500;
    Run(graph, length - 100);
    EXPECT_TRUE(shows(0x0000FF));
    Run(graph, 200);
    EXPECT_TRUE(shows(0xFF0000));
}

TEST_F(MovieRun, OnlyTheoraPlaysFromMemoryAndOnlyPicturesMakeAMovie) {

    const std::vector<uint8_t> theora = MovieBytes("colors.ogv"), other = MovieBytes("colors.mp4");
    EXPECT_EQ(Movie_Open({}, std::span(other)), -1);
    // The two refusals log different messages: this one for bytes in memory that are not Theora,
    // the one below for an Ogg file without pictures.
    EXPECT_NE(LoggedText().find("ムービーファイルオープン処理時に失敗しました"), std::string::npos);
    EXPECT_EQ(Movie_Open({}, MovieFilePath("sound-only.ogv")), -1);
    EXPECT_NE(LoggedText().find("ムービーファイルオープン処理時にエラーが発生しました"), std::string::npos);
    EXPECT_EQ(Movie_Open({}, MovieFilePath("missing.ogv")), -1);
    EXPECT_EQ(CreateGraphFromFileImage(theora), -1);

    const int movie = Movie_Open({}, std::span(theora));
    int calls = 0;
    Movie_SetFrameCallback(movie, [&](MovieHandleRecord&) { ++calls; });
    // The movie has not been started yet, but an update already delivers its first picture and so
    // calls back once.
    Movie_UpdateFrame(movie);
    EXPECT_EQ(calls, 1);
    Movie_Play(movie, 0);
    EXPECT_EQ(Movie_GetRecord(movie)->playType, PlayMovieOnce);
    // This movie belongs to no graph, so -1 stands in its place. The result is the level of the
    // sound, as in the other runs.
    EXPECT_GT(Run(-1, 200), 8000);
    EXPECT_EQ(DeleteHandle(movie), 0);
    EXPECT_EQ(Movie_Tell(movie), -1);
}

TEST_F(MovieRun, AMovieLoadedInTheBackgroundPlaysLikeAnother) {
    InitAsyncLoad();
    StartAsyncLoadThreads(3);
    const auto play = [&](const char* name, bool asynchronous) {
        SetAsyncLoadMode(asynchronous);
        const int graph = LoadImageFileToGraph(MovieFilePath(name));
        EXPECT_EQ(IsHandleAsyncLoading(graph), int(asynchronous));
        // The graph may still be loading here. The call must take effect all the same, or the
        // asynchronous result would differ from the other one.
        PlayGraphMovie(graph, PlayMovieOnce);
        EXPECT_GT(Run(graph, 200), 8000);
        const std::tuple seen(GetGraphMovieTotalFrames(graph), TellGraphMoviePosition(graph),
                              ShownFrame(graph));
        DeleteGraphHandle(graph);
        return seen;
    };
    for (const char* name : {"colors.ogv", "colors.mp4", "colors.ts"})
        EXPECT_EQ(play(name, true), play(name, false)) << name;

    const int movie = Movie_Open({}, MovieFilePath("colors.ogv"), true);
    // A file without pictures cannot be refused at once when it loads in the background. The
    // handle counts as loading at first, and the failure shows in the -1 for its frames below.
    const int refused = Movie_Open({}, MovieFilePath("sound-only.ogv"), true);
    EXPECT_EQ(IsHandleAsyncLoading(refused), 1);
    // Deletes a movie that may still be loading, which must succeed too.
    EXPECT_EQ(DeleteHandle(Movie_Open({}, MovieFilePath("colors.ogv"), true)), 0);
    EXPECT_GT(Movie_GetTotalFrames(movie), 0);
    EXPECT_EQ(Movie_GetTotalFrames(refused), -1);
    // Takes the set-up back in reverse order: the mode first, then the threads, then what they
    // were started on.
    SetAsyncLoadMode(false);
    StopAsyncLoadThreads();
    EndAsyncLoad();
}

TEST_F(MovieRun, AnArchivedMovieIsCopiedOnlyWhenItIsRefusedInPlaceAndTheCopyGoesWithIt) {
    const std::string inArchive = folder.path + "/Data/a.mp4";
    Platform::WriteWholeFile(folder.path + "/Data.DIZ",
                             Authoring::MakeArchive({{"a.mp4", MovieBytes("colors.mp4")}}));
    InitArchiveLayer();
    std::vector<std::string> asked;
    for (const size_t refusals : {0, 1, 2}) {
        asked.clear();
        SetSourceReaderRefusal([&](std::string_view path) {
            asked.emplace_back(path);
            // True refuses the path. With one refusal, the first call sees 1 <= 1 and refuses the
            // archive path, and the second sees 2 <= 1 and accepts the copy. With two, both are
            // refused and no movie opens.
            return asked.size() <= refusals;
        });
        auto movie = OpenSourceReaderMovie(inArchive);
        EXPECT_EQ(movie != nullptr, refusals < 2);
        ASSERT_EQ(asked.size(), refusals == 0 ? 1u : 2u);
        // The last path asked for is the one inside the archive when nothing was refused, and that
        // is no file on disk. After one refusal it is the copy, which must exist as long as the
        // movie does. After two the copy must be gone already.
        EXPECT_EQ(Platform::FileExists(asked.back()), refusals == 1);
        if (movie) movie->Play(false);
        EXPECT_EQ(Run(-1, 200) > 8000, refusals < 2);
        movie.reset();
        EXPECT_FALSE(Platform::FileExists(asked.back()));
        Run(-1, 50);
    }
    // The callback refers to local variables of this test, so it must be gone before the test
    // returns.
    SetSourceReaderRefusal({});
    EndArchiveLayer();
}

// The pages of an Ogg file, as the bytes say; none in another.
std::vector<ogg_page> OggPages(std::vector<uint8_t>& bytes) {
    std::vector<ogg_page> pages;
    // Pages follow each other without gaps and begin with "OggS". A file that starts with another
    // letter gives an empty list, so Changed leaves its checksums alone.
    for (size_t at = 0; at < bytes.size() && bytes[at] == 'O';) {
        // A page header has 27 bytes and then one length byte for each segment, whose count is in
        // byte 26. The body is as long as these lengths together: for 255 and 45, the header takes
        // 29 bytes, the body 300, and the next page starts 329 further on. The pages point into
        // the vector, so it must not be resized while they are in use.
        ogg_page page{&bytes[at], 27 + bytes[at + 26], nullptr, 0};
        page.body = page.header + page.header_len;
        page.body_len = std::accumulate(page.header + 27, page.body, 0);
        at += size_t(page.header_len + page.body_len);
        pages.push_back(page);
    }
    return pages;
}

// Changes an Ogg file, or any other, so that the decoders get to see it: with the right checksums.
template <class Change>
std::vector<uint8_t> Changed(std::vector<uint8_t> bytes, Change change) {
    // The pages are found before the change, because the change may spoil the very bytes that give
    // their lengths. Without new checksums, libogg would drop the changed pages before a decoder
    // saw them.
    std::vector<ogg_page> pages = OggPages(bytes);
    change(bytes);
    for (ogg_page& page : pages) ogg_page_checksum_set(&page);
    return bytes;
}

// Calls change for each page of the first stream. Streams are told apart by the lowest byte of
// their number alone, so the files used must differ there.
template <class Change>
std::vector<uint8_t> WithPicturePages(const std::vector<uint8_t>& whole, Change change) {
    return Changed(whole, [&](std::vector<uint8_t>& bytes) {
        const int picture = bytes[14]; // the lowest byte of the first stream's number
        for (ogg_page& page : OggPages(bytes))
            if (page.header[14] == picture) change(page);
    });
}

class DamagedMovie : public MovieRun, public testing::WithParamInterface<const char*> {
protected:
    // Plays a movie to its end and returns the last frame that it showed, or nothing when it does not open.
    std::optional<int> PlayToEnd(std::span<const uint8_t> bytes) {
        // The damaged file keeps the name of the good one and thus its extension.
        const std::string path = folder.path + "/" + GetParam();
        Platform::WriteWholeFile(path, bytes);
        const int graph = LoadImageFileToGraph(path);
        if (graph == -1) return std::nullopt;
        SeekGraphMovie(graph, 1500);
        SeekGraphMovie(graph, 0);
        SetGraphMoviePlaySpeed(graph, 4);
        PlayGraphMovie(graph, PlayMovieOnce);
        Run(graph, StepTime);
        PauseGraphMovie(graph); // the sound is sought and begins again
        PlayGraphMovie(graph, PlayMovieOnce);
        // At four times the speed, 60 frames of a thirtieth of a second take about 500
        // milliseconds. The limit of 3000 turns a movie that does not end into a failure below
        // instead of an endless loop.
        for (int time = 0; time < 3000 && GetGraphMovieState(graph) == 1; time += StepTime)
            Run(graph, StepTime);
        EXPECT_EQ(GetGraphMovieState(graph), 0);
        const int last = ShownFrame(graph);
        // Read before the handle is deleted, since the cut-off test needs it afterwards.
        length = GetGraphMovieTotalFrames(graph);
        DeleteGraphHandle(graph);
        return last;
    }

    const std::vector<uint8_t> whole = MovieBytes(GetParam());
    int length = 0; // frames of the movie that was played last
};
INSTANTIATE_TEST_SUITE_P(Movies, DamagedMovie, testing::ValuesIn(ColorMovies));

TEST_P(DamagedMovie, OneThatIsCutOffIsRefusedOrEndsWhereItsDataEnd) {
    int shortest = 60;
    for (size_t size = 0; size < whole.size(); size += whole.size() / 40) {
        SCOPED_TRACE(size);
        // A refused file leaves length as the movie before set it, so it must not count here.
        if (!PlayToEnd(std::span(whole).first(size))) continue;

        shortest = std::min(shortest, length);
    }

    // At least one cut file must have opened with fewer than 45 of its 60 frames. Otherwise the
    // loop would also pass if each cut were refused.
    EXPECT_LT(shortest, 45);
}

TEST_P(DamagedMovie, OneWithWrongBytesIsRefusedOrEnds) {
    // The fixed seed gives the same damage in each run, so the traced round is enough to repeat a
    // failure.
    std::minstd_rand random(1);
    for (int round = 0; round < 40; ++round) {
        SCOPED_TRACE(round);
        PlayToEnd(Changed(whole, [&](std::vector<uint8_t>& bytes) {
            // Rounds 0 to 3 overwrite one byte, rounds 36 to 39 ten. What PlayToEnd returns does
            // not matter here, as it checks for itself that the movie ends.
            for (int i = 0; i <= round / 4; ++i) bytes[random() % bytes.size()] = uint8_t(random());
        }));
    }
}

TEST_F(MovieRun, TheoraWithAbsurdStampsOrSizesDoesNoHarm) {
    const auto stamps = WithPicturePages(MovieBytes("colors.ogv"), [](ogg_page& page) {
        // The stamp takes up bytes 6 to 13 of a page, lowest first, so byte 10 counts in steps of
        // 2 to the power of 32. Header pages have the stamp 0 and stay as they are, so the movie
        // still opens.
        if (ogg_page_granulepos(&page) > 0) page.header[10] = 0x7F;
    });
    const int movie = Movie_Open({}, std::span(stamps));
    EXPECT_EQ(Movie_GetTotalFrames(movie), 60);
    DeleteHandle(movie);

    for (const uint8_t size : {1, 15}) { // over 4096 and 61,000 pixels each way
        const auto huge = WithPicturePages(MovieBytes("colors.ogv"), [&](ogg_page& page) {
            // The first page holds the size in blocks of 16 pixels, and these are the high bytes
            // of width and height. A 1 gives at least 256 * 16 = 4096 pixels, a 15 at least 3840 *
            // 16 = 61,440.
            if (ogg_page_bos(&page)) page.body[10] = page.body[12] = size;
        });
        EXPECT_EQ(Movie_Open({}, std::span(huge)), -1);
    }

    const auto headerOnly = WithPicturePages(MovieBytes("colors.ogv"), [](ogg_page& page) {
        // The headers have the stamp 0 and stay behind, so the picture stream is announced but has
        // no pictures.
        if (ogg_page_granulepos(&page) > 0) page.header[14] += 7; // moves the page to another stream
    });
    EXPECT_EQ(Movie_Open({}, std::span(headerOnly)), -1);
}

TEST_F(MovieRun, AnMp4FileThatTellsOfMoreFramesThanItHoldsIsRefused) {
    std::vector<uint8_t> bytes = MovieBytes("colors.mp4");
    constexpr std::string_view SampleSizes = "stsz";
    const auto table = std::ranges::search(bytes, SampleSizes).begin();
    // Counted from the type, the common size of all samples ends at byte 11 and their number
    // begins at byte 12, highest byte first: 4 * 16,777,216 is 67 million. With a common size no
    // list of sizes follows, so the length of the table does not give the number away.
    table[11] = 10; // bytes of each
    table[12] = 4;  // and there are 67 million
    bytes[32] = 1;  // the box around the table goes on behind the end of the file
    const std::string path = folder.path + "/endless.mp4";
    Platform::WriteWholeFile(path, bytes);
    EXPECT_EQ(LoadImageFileToGraph(path), -1);
}

TEST_F(MovieRun, AFilmWhoseSoundCannotBeDecodedPlaysSilent) {
    const auto damaged = Changed(MovieBytes("colors.ogv"), [](std::vector<uint8_t>& bytes) {
        constexpr std::string_view Setup = "\5vorbis";
        constexpr int Codeword = 18; // its length, in the first codebook
        std::ranges::search(bytes, Setup).begin()[Codeword] ^= 0xFF;
    });
    // Makes sure that the damage really stops the sound decoder. Otherwise the silence below would
    // prove nothing.
    EXPECT_FALSE(SoundConverter::Open(CreateMemoryStream(damaged)));

    const std::string path = folder.path + "/silent.ogv";
    Platform::WriteWholeFile(path, damaged);
    const int graph = LoadImageFileToGraph(path);
    PlayGraphMovie(graph, PlayMovieLooping);
    EXPECT_EQ(Run(graph, 2300), 0);
    // The movie lasts 2000 milliseconds, so 2300 is 300 into its second round, or frame 9 at 30 a
    // second. Frames 6 to 10 pass.
    EXPECT_NEAR(ShownFrame(graph), 8, 2);
}

TEST(TheoraStream, AnUpdateGetsOnlyAsFarAsItsPacketsReach) {
    const auto stream = TheoraStream::Open(OpenFileStream(MovieFilePath("colors.ogv")));
    ASSERT_TRUE(stream);
    // From frame 3, five packets lead to 8 and not to 11. Frame 47 is much further away but within
    // reach, because decoding can start anew at key frame 45, while 57 is too far even from there
    // and the update stops at 50.
    const struct {
        int now, later, packets, frame;
    } cases[] = {
        {0, 5, 5, 5}, {0, 11, 5, 6}, {3, 11, 5, 8}, {0, 47, 5, 47}, {0, 57, 5, 50}}; // 45 is a key frame
    for (const auto& [now, later, packets, frame] : cases)
        EXPECT_EQ(stream->FrameInReach(now, later, packets), frame) << now << ' ' << later;
}

} // namespace
} // namespace ReRuv

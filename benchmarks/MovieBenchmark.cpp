// Playing movies of 1280 x 720 into a graph of the software renderer, next to decoding and converting the
// same files with FFmpeg's libraries. The times add up all threads.
#include "authoring/TemporaryFolder.h"
#include "benchmarks/Comparison.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Graphs.h"
#include "library/movie/MovieHandles.h"
#include "platform/media/Container.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/TestClock.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <cstdlib>

namespace {

using namespace ReRuv;

// main has the ffmpeg program write one Theora and one H.264 file into a temporary folder, then
// plays each through a graph and, as the peer, through a bare decoding loop. Play is driven by a
// test clock instead of real time, so it runs as fast as the frames can be decoded. The movies
// last 4 * 30 = 120 frames.
constexpr int Width = 1280, Height = 720, FrameRate = 30, Seconds = 4;

bool MakeMovie(const std::string& path, const std::string& coding) {
    // Size, rate and length repeat the constants above and must change with them. The noise
    // differs from frame to frame, so the coder cannot just repeat a still picture.
    const std::string source = "testsrc2=s=1280x720:r=30:d=4,noise=alls=6:allf=t";
    return std::system(
               ("ffmpeg -v error -f lavfi -i " + source + " -b:v 4M " + coding + " " + path).c_str()) == 0;
}

void Play(const std::string& path, TestSupport::TestClock& clock) {
    const int graph = LoadImageFileToGraph(path);
    if (PlayGraphMovie(graph, PlayMovieOnce) != 0) std::abort();
    while (GetGraphMovieState(graph) == 1) {
        // Half the time of a frame, 16,666,666 ns, so that the clock never jumps over a frame.
        clock.Pass(1'000'000'000 / (2 * FrameRate));
        UpdateGraphMovie(graph);
    }
    DeleteGraphHandle(graph);
}

void PlayWithFfmpeg(const std::string& path, int threads) {
    AVFormatContext* file = nullptr;
    if (avformat_open_input(&file, path.c_str(), nullptr, nullptr) < 0) std::abort();
    avformat_find_stream_info(file, nullptr);
    const AVCodecParameters* parameters = file->streams[0]->codecpar;
    const Platform::Codec codec(avcodec_alloc_context3(avcodec_find_decoder(parameters->codec_id)));
    avcodec_parameters_to_context(codec.get(), parameters);
    // The thread count has to be set before the codec is opened.
    codec->thread_count = threads;
    avcodec_open2(codec.get(), nullptr, nullptr);
    // The size stays the same, so this only converts the colours.
    SwsContext* scaler = sws_getContext(Width, Height, AV_PIX_FMT_YUV420P, Width, Height, AV_PIX_FMT_BGRA,
                                        SWS_POINT, nullptr, nullptr, nullptr);
    const Platform::Packet packet(av_packet_alloc());
    const Platform::Frame frame(av_frame_alloc()), colors(av_frame_alloc());
    int frames = 0;
    // The files have no sound, so the video is stream 0.
    for (; Platform::NextFrame(file, 0, codec.get(), packet.get(), frame.get()); ++frames)
        sws_scale_frame(scaler, colors.get(), frame.get());
    // A decoder that stopped early would otherwise look fast.
    if (frames != FrameRate * Seconds) std::abort();
    sws_freeContext(scaler);
    avformat_close_input(&file);
}

} // namespace

int main(int argc, char** argv) {
    const Authoring::TemporaryFolder folder;
    const std::string theora = folder.path + "/a.ogv", h264 = folder.path + "/a.mp4";
    if (!MakeMovie(theora, "-c:v libtheora -g 60") || !MakeMovie(h264, "-c:v libx264 -preset fast")) return 1;

    TestSupport::TestClock clock;
    Movie_Initialize();
    const TestSupport::DrawnScreen screen(Width, Height);
    Compare(
        "Theora 720p, 120 frames", [&] { Play(theora, clock); },
        {{"FFmpeg", [&] { PlayWithFfmpeg(theora, 1); }}}, Timed::AllThreads);
    Compare(
        "H.264 720p, 120 frames", [&] { Play(h264, clock); }, {{"FFmpeg", [&] { PlayWithFfmpeg(h264, 3); }}},
        Timed::AllThreads);
    return RunComparisons(argc, argv);
}

// Makes graphs from image files.
#include "library/core/Log.h"
#include "library/core/loading/LoadIntoHandle.h"
#include "library/files/FileStream.h"
#include "library/files/FullPath.h"
#include "library/files/Signature.h"
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/LoadGraphParams.h"
#include "library/graphics/MovieImages.h"
#include "library/image/BlockCompression.h"
#include "library/image/LoadChain.h"
#include "library/movie/MovieHandles.h"
#include "library/window/ActiveWait.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <utility>

namespace ReRuv {
namespace {

// A decoded picture on its way from a file to a graph.
struct LoadedImage {
    BaseImage color, alpha; // `alpha` is empty without a separate alpha image
    bool HasAlpha() const {
        // Judged by format, not by pixels: four channels or any compressed format count as having
        // alpha, even if every pixel is opaque.
        return alpha.pixels || color.format.alpha.width || color.format.channelCount == 4 ||
               color.format.IsCompressed();
    }
    const BaseImage* AlphaImage() const { return alpha.pixels ? &alpha : nullptr; }
};

// Recognises movies by their first bytes. This comes before the image loaders, because formats without a
// signature would accept a movie as a picture.
bool IsMovie(std::span<const uint8_t> start) {
    // A number after the text is its place in the file; "AVI " at 8 needs the first 12 bytes,
    // which is what StartOf reads. Signatures that contain zero bytes give their length, because a
    // plain string would end at the first zero.
    constexpr Signature Movies[] = {
        {"OggS"},    {"ftyp", 4}, {"AVI ", 8},          {{"\0\0\1\xBA", 4}}, {{"\0\0\1\xB3", 4}},
        {"moov", 4}, {"mdat", 4}, {"\x30\x26\xB2\x75"}, {"\x1A\x45\xDF\xA3"}}; // the last two: ASF, Matroska
    return std::ranges::any_of(Movies, [&](const Signature& signature) { return signature.IsIn(start); });
}

// Some movie formats have no signature, so a file that no image loader accepts may be a movie, unless it
// begins like an image and is only damaged.
bool MayBeMovie(std::span<const uint8_t> start) { return !start.empty() && !HasImageSignature(start); }

std::vector<uint8_t> StartOf(std::string_view path) {
    std::vector<uint8_t> start(12);
    const auto file = OpenFileStream(path);
    // Shrunk to the bytes really read. A file that can't be opened gives an empty start, which
    // MayBeMovie turns down.
    start.resize(file ? file->Read(start) : 0);
    return start;
}

std::shared_ptr<GraphOriginalImage> TryAsMovie(std::string_view path) {
    return MayBeMovie(StartOf(path)) ? LoadMovieImage(path, Movie_CopyOpenSettings()) : nullptr;
}

bool UploadWhole(GraphOriginalImage& image, LoadedImage loaded) {
    GraphicsBackend& backend = *Front().backend;
    // Compressed blocks go up as they are if the back end takes them for this image. Otherwise
    // they are unpacked first, and a failure there skips the upload.
    const bool staysPacked = backend.TakesCompressed(image, loaded.color.format.kind);
    return (staysPacked || DecompressBaseImageDXT(loaded.color) == 0) &&
           backend.Upload(image, {}, loaded.color, loaded.AlphaImage(),
                          {0, 0, image.size.width, image.size.height});
}

std::optional<LoadedImage> LoadFile(std::string_view path, bool separateAlphaFile) {
    LoadedImage loaded;
    // A movie is refused before any image loader sees it; the callers then decide whether to try
    // it as a movie.
    const int result = IsMovie(StartOf(path)) ? -1
                       : separateAlphaFile    ? LoadImageWithAlphaFile(SetupDefaultImageLoadParams(), path,
                                                                       loaded.color, loaded.alpha)
                                              : LoadImageWithDefaultParams(path, loaded.color);
    if (result == -1 || DecompressBaseImageDXT(loaded.alpha) == -1) {
        LogText("can't load the image " + std::string(path) + "\n");
        return {};
    }
    // An alpha image must cover the whole picture. For a picture of 256 x 256, one of 256 x 128 is
    // dropped and the picture loads without it.
    if (loaded.alpha.pixels &&
        (loaded.alpha.width < loaded.color.width || loaded.alpha.height < loaded.color.height)) {
        LogText("the alpha file of " + std::string(path) + " is too small\n");
        loaded.alpha = {};
    }
    return loaded;
}

std::optional<LoadedImage> LoadBytes(std::span<const uint8_t> file) {
    LoadedImage loaded;
    if (IsMovie(file) || LoadImageWithDefaultParams(file, loaded.color) == -1) {
        LogText("can't load an image from memory\n");
        return {};
    }
    return loaded;
}

// Whether images must remember how to load themselves again after a lost device.
bool MustKeepOrigins() { return IsHardwareRendering() && !HasGraphicsRestoreCallback(); }

std::shared_ptr<GraphOriginalImage> MakeFrom(const LoadedImage& loaded, std::string name,
                                             const LoadGraphParams& params = CurrentLoadGraphParams(),
                                             bool keepsOrigin = MustKeepOrigins()) {
    GraphSetupParams setup = params.setup;
    // The kinds of transparency exclude each other: a blend image has neither, real alpha comes
    // first, and the transparent colour is used only for what remains.
    setup.alphaChannel = !setup.blendImage && loaded.HasAlpha();
    setup.keyed = !setup.blendImage && !setup.alphaChannel && params.useTransparentColor;
    setup.transparentColor = params.transparentColor;
    // Blocks can be kept only when no separate alpha image has to be combined with them.
    if (params.keepBlocks && !loaded.alpha.pixels) setup.blockKind = loaded.color.format.kind;
    const IntSize size{loaded.color.width, loaded.color.height};
    auto image = MakeImage(setup, size, std::move(name));
    if (!image || !UploadWhole(*image, loaded)) return nullptr;
    // The closure keeps the decoded picture for as long as the image lives, so that it can be
    // uploaded again into an empty one. This is limited to pictures that hold their own memory.
    if (keepsOrigin && loaded.color.memory)
        image->origin = [loaded](GraphOriginalImage& empty) { UploadWhole(empty, loaded); };
    return image;
}

// `decode` returns an optional and may run later on another thread; `makeImage` turns its value into an
// image.
int LoadIntoGraph(auto decode, auto makeImage) {
    // Runs once decoding is done. Without an image it returns -1 and the graph's source stays
    // unset.
    const auto install = [makeImage](GraphRecord& graph, auto decoded) {
        graph.image = makeImage(std::move(decoded));
        if (!graph.image) return -1;
        graph.source = {0, 0, graph.image->size.width, graph.image->size.height};
        return 0;
    };
    const int handle = LoadIntoHandle(Front().graphs, std::move(decode), install);
    // The graph may still be loading, so the ordinary lookup won't do. The flag is taken now, at
    // the time of the call, and not when the load ends.
    if (GraphRecord* graph = Front().graphs.FindEvenIfLoading(handle))
        graph->survivesDeleteAll = !Front().settings.newGraphsDeletable;
    return handle;
}

// The last step of a load, done on the main thread. Empty when the load has failed.
using ImageMaker = std::function<std::shared_ptr<GraphOriginalImage>()>;

// For a graphics card, the thread that decodes the file also makes the image, so that an asynchronous load
// converts the pixels in the background too.
int LoadIntoGraph(auto decode, std::string name, const LoadGraphParams& params, ImageMaker otherwise = {}) {
    // Everything is captured by value, and the origin rule is read now, because this may run later
    // on another thread.
    const auto make = [=, keepsOrigin = MustKeepOrigins()](const LoadedImage& loaded) {
        return MakeFrom(loaded, name, params, keepsOrigin);
    };
    auto decodeAndMake = [=, decode = std::move(decode), isCard = IsHardwareRendering()]() -> ImageMaker {
        const std::optional<LoadedImage> loaded = decode();
        // A picture that fails to decode hands over the fallback, which gives the file a second
        // chance as a movie where the caller supplied one.
        if (!loaded) return otherwise;
        // For a card the image is finished here and the last step merely returns it. For software
        // the last step makes it on the main thread.
        if (isCard) return [image = make(*loaded)] { return image; };
        return [=] { return make(*loaded); };
    };
    return LoadIntoGraph(std::move(decodeAndMake), [](const ImageMaker& maker) { return maker(); });
}

int LoadMovieIntoGraph(std::string path, const MovieOpenSettings& settings) {
    // Preparation can run in the background like any decode; the movie image itself is made in the
    // last step.
    return LoadIntoGraph(MoviePreparation(path), [=](PreparedMovie prepared) {
        return MakeMovieImage(std::move(prepared), path, settings);
    });
}

int LoadFileIntoGraph(std::string_view path, const LoadGraphParams& params, ImageMaker otherwise = {}) {
    return LoadIntoGraph(
        [full = BuildFullPath(path), params] { return LoadFile(full, params.separateAlphaFile); },
        std::string(path), params, std::move(otherwise));
}

// Moves the new picture into the old image, so that all graphs that share it show the change.
int Replace(int graph, const std::shared_ptr<GraphOriginalImage>& fresh) {
    GraphRecord* record = FindGraph(graph);
    if (!record || !fresh) return -1;
    // The callers make the new image with an empty or new name; the graph keeps its old one.
    fresh->name = record->image->name;
    // Compares images, not handles: another graph that shares this image may be the target, and
    // LeaveTarget would not notice that. LeaveTarget then frees the depth buffer and the extra
    // slots from this handle.
    if (TargetImage() == record->image.get()) SetDrawTarget(BackScreen);
    LeaveTarget(graph);
    *record->image = std::move(*fresh);
    // The movie came along with the move and must now point to the image that lives on, not to the
    // emptied one.
    if (record->image->movie) record->image->movie->image = record->image;
    // This graph shows the whole new picture, even if it showed a part before. Others that share
    // the image keep their own parts.
    record->source = {0, 0, record->image->size.width, record->image->size.height};
    return 0;
}

int Replace(int graph, const std::optional<LoadedImage>& loaded) {
    return loaded ? Replace(graph, MakeFrom(*loaded, "")) : -1;
}

bool CanLoad() {
    WaitUntilActive();
    return Front().backend != nullptr;
}

} // namespace

int LoadImageFileToGraph(std::string_view path) {
    if (!CanLoad()) return -1;
    // Movies with a known signature skip the image loaders. Any other file is tried as a picture
    // first and as a movie if that fails.
    if (IsMovie(StartOf(path))) return LoadMovieIntoGraph(std::string(path), Movie_CopyOpenSettings());
    return LoadFileIntoGraph(path, CurrentLoadGraphParams(),
                             [full = BuildFullPath(path)] { return TryAsMovie(full); });
}

LoadGraphParams CurrentLoadGraphParams() {
    const FrontEnd& front = Front();
    return {{},
            front.settings.useTransparentColor,
            front.settings.transparentColor,
            front.state.separateAlphaFile};
}

int CreateGraphFromMemory(const LoadGraphParams& params, std::span<const uint8_t> file) {
    if (!CanLoad()) return -1;
    // The bytes are copied because the caller's memory may be gone when a background load reads
    // them.
    auto decode = [copy = std::vector(file.begin(), file.end())] { return LoadBytes(copy); };
    return LoadIntoGraph(std::move(decode), "memory", params);
}

int CreateGraphFromFileImage(std::span<const uint8_t> file) {
    return CreateGraphFromMemory(CurrentLoadGraphParams(), file);
}

int CreateDivGraphsFromMemoryImage(std::span<const uint8_t> file, int across, int down, int cellWidth,
                                   int cellHeight, std::span<int> cells) {
    // Fewer cells than the grid holds are fine, more are refused: 4 across and 2 down allow up to
    // 8. The product is taken in 64 bits so that it can't overflow.
    if (cells.empty() || across < 1 || std::ssize(cells) > int64_t(across) * down) return -1;
    const int whole = CreateGraphFromFileImage(file);
    for (int64_t i = 0; int& cell : cells) {
        // Cells run row by row: with 4 across and cells of 32 x 32, cell 5 starts at (32, 32).
        cell = CreateDerivedGraph(ClampToInt(i % across * cellWidth), ClampToInt(i / across * cellHeight),
                                  cellWidth, cellHeight, whole);
        ++i;
    }
    // The cells share the image and keep it alive, so the graph of the whole is no longer needed.
    DeleteGraphHandle(whole);
    if (std::ranges::count(cells, -1) == 0) return 0;
    // All or nothing: one failed cell deletes the others and leaves -1 in every entry.
    for (int& cell : cells) DeleteGraphHandle(std::exchange(cell, -1));
    return -1;
}

int CreateGraphFromBaseImage(const LoadGraphParams& params, const BaseImage& image) {
    LoadedImage loaded{image, {}};
    // Done at once, without a background load. A failed MakeFrom gives null, which AddGraph turns
    // into -1.
    return CanLoad() && image.pixels ? AddGraph(MakeFrom(loaded, "memory", params)) : -1;
}

int CreateGraphFromBaseImage(const BaseImage& image) {
    return CreateGraphFromBaseImage(CurrentLoadGraphParams(), image);
}

int LoadBlendGraphFile(std::string_view path) {
    LoadGraphParams params;
    // Makes MakeFrom ignore alpha and the transparent colour. The parameters start from their
    // defaults, not from the current load settings.
    params.setup.blendImage = true;
    return CanLoad() ? LoadFileIntoGraph(path, params) : -1;
}

int ReloadGraphFile(std::string_view path, int graph) {
    if (!CanLoad() || !FindGraph(graph)) return -1;
    if (IsMovie(StartOf(path))) return Replace(graph, LoadMovieImage(path, Movie_CopyOpenSettings()));
    const std::optional<LoadedImage> loaded = LoadFile(path, CurrentLoadGraphParams().separateAlphaFile);
    // If both ways fail, Replace gets null and returns -1 before it touches the old picture.
    return Replace(graph, loaded ? MakeFrom(*loaded, "") : TryAsMovie(path));
}

int RecreateGraphFromFileImage(std::span<const uint8_t> file, int graph) {
    return CanLoad() && FindGraph(graph) ? Replace(graph, LoadBytes(file)) : -1;
}

} // namespace ReRuv

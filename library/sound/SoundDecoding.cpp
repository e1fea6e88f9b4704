/*
 * Turns a sound file or its bytes into decoded samples or into a source that is decoded while it
 * plays. DecodeSound picks the path: a pitch or stretch rate leads to DecodeConverted, decoding
 * whole to DecodeWhole, and the other data types to OpenStreamSource. The first two end in
 * WholeIfPossible, which falls back to a source when there is a loop or DecodeAll yields nothing.
 * A failure comes back from DecodeSound as an empty optional, after Fail has chosen the message
 * for a path or an image.
 */
#include "library/sound/SoundDecoding.h"

#include "library/core/Log.h"
#include "library/files/FullPath.h"
#include "library/files/LibraryFiles.h"
#include "library/files/MemoryStream.h"
#include "library/sound/SoundLoopFile.h"
#include "library/sound/soft/PitchAndStretch.h"

namespace ReRuv {
namespace {

constexpr int64_t LongestWholeSound = 180; // seconds

// Logs `fileText`, whose last argument is the path, or `imageText` for a sound in memory.
template <class... Arguments>
std::nullopt_t Fail(const SoundFile& file, std::string_view fileText, std::string_view imageText,
                    const Arguments&... arguments) {
    if (!file.path.empty())
        LogFormat(fileText, arguments..., file.path);
    else if (!imageText.empty())
        LogFormat(imageText, arguments...);
    return std::nullopt;
}

bool HasGivenLoop(const SoundLoadParams& params) {
    return params.loop.IsSet() || params.loopMilliseconds.IsSet();
}

// Milliseconds win over frames. They can be converted only once the sound is open, because the
// rate comes from its format: at 44100 Hz, 500 ms are 22050 frames.
LoopArea GivenLoop(const SoundLoadParams& params, const WaveFormat& format) {
    if (!params.loopMilliseconds.IsSet()) return params.loop;
    return {format.ToFrames(params.loopMilliseconds.start), format.ToFrames(params.loopMilliseconds.end)};
}

// `params.loop` may hold the points of a loop file by now, since DecodeSound puts them there; so
// these outrank the ones that the converter reports.
LoopArea LoopOf(const SoundLoadParams& params, const SoundConverter& converter) {
    if (params.ignoreLoopPoints) return {};
    return HasGivenLoop(params) ? GivenLoop(params, converter.GetFormat()) : converter.GetLoopArea();
}

DecodedSound WholeIfPossible(std::unique_ptr<SoundConverter> converter, LoopArea loop) {
    // A sound with a loop stays a source, since Install passes the loop on only with a stream. At
    // 44100 Hz the limit is 180 * 44100 = 7,938,000 frames. When DecodeAll returns null, the same
    // converter goes on to serve the stream.
    if (!loop.IsSet())
        if (auto whole = converter->DecodeAll(LongestWholeSound * converter->GetFormat().sampleRate))
            return {std::move(whole)};
    return {.source = {std::move(converter)}, .loop = loop};
}

std::optional<DecodedSound> DecodeConverted(const SoundLoadParams& params, const SoundFile& file) {
    const auto converter = OpenConverter(params, file.Open());
    const std::optional<SoftWave> source = DecodeSoftWave(converter.get());
    if (!source) return Fail(file, "Sound File Load Error 2 : %s", "LoadSoundMemByMemImageBase Error 1");
    auto built = std::make_shared<WaveData>();
    if (const int error = -BuildSoundFromSoftSound(*source, params.pitchRate, params.stretchRate, *built))
        return Fail(file, "Sound File Setup Error %d : %s", "LoadSoundMemByMemImageBase Error %d", error);

    LoopArea loop = LoopOf(params, *converter);
    // Loop points count frames of the source, but the built sound may have another length. With
    // 1000 source frames and 2000 built ones, frame 250 becomes 250 * 2000 / 1000 = 500, and a
    // point at 5000 is first cut to 1000 and lands on the end, 2000.
    const auto stretched = [&](int64_t frame) {
        return std::min(frame, source->FrameCount()) * built->FrameCount() / source->FrameCount();
    };
    if (loop.IsSet()) loop = {stretched(loop.start), stretched(loop.end)};
    return WholeIfPossible(SoundConverter::Open(std::move(built)), loop);
}

std::optional<DecodedSound> DecodeWhole(const SoundLoadParams& params, const SoundFile& file) {
    auto stream = file.path.empty() ? file.Open() : LoadSoundFileImage(file.path, true);
    if (!stream) return Fail(file, "Sound File Load Error : %s", "");
    auto converter = OpenConverter(params, std::move(stream));
    if (!converter) {
        LogText("音声ファイルのＰＣＭへの変換に失敗しました\n");
        return Fail(file, "Sound File Setup Error : %s", "");
    }
    // Read before the converter is moved away.
    const LoopArea loop = LoopOf(params, *converter);
    return WholeIfPossible(std::move(converter), loop);
}

// `stream` already reads from memory or from the disk, as the data type asks.
std::optional<SoundStreamSource> SourceOver(const SoundLoadParams& params,
                                            std::unique_ptr<FileStream> stream) {
    // Must be asked before the stream moves into the converter.
    const bool fromDisk = stream->Memory().empty();
    auto converter = OpenConverter(params, std::move(stream));
    if (converter && params.dataType == DecodedWhole) {
        // The samples are wrapped in a new converter, so the stream gets the same type of source
        // either way; a null result becomes the failure below.
        auto whole = converter->DecodeAll(MostDecodedFrames);
        converter = whole ? SoundConverter::Open(std::move(whole)) : nullptr;
    }
    if (converter) return SoundStreamSource{.converter = std::move(converter), .fromDisk = fromDisk};
    LogText(params.dataType == DecodedWhole ? "音声データの変換に失敗しました\n"
                                            : "音声データのオープンに失敗しました\n");
    return std::nullopt;
}

} // namespace

SoundFile SoundFile::At(std::string_view name) { return {.path = BuildFullPath(name)}; }

SoundFile SoundFile::Holding(std::vector<uint8_t> bytes) {
    const auto kept = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    // The span points into the vector that `owner` holds, so each copy of this SoundFile, such as
    // one kept by an asynchronous load, keeps the bytes alive.
    return {.image = *kept, .owner = kept};
}

std::unique_ptr<FileStream> SoundFile::Open(bool staysOnDisk) const {
    if (path.empty()) return std::make_unique<MemoryStream>(image, owner);
    return staysOnDisk ? OpenFileStream(path) : LoadSoundFileImage(path, false);
}

std::unique_ptr<FileStream> LoadSoundFileImage(std::string_view path, bool logsFailure) {
    if (auto bytes = ReadLibraryFile(path)) return CreateMemoryStream(std::move(*bytes));
    if (logsFailure) LogFormat("File Open Error : %s", path);
    return nullptr;
}

std::unique_ptr<SoundConverter> OpenConverter(const SoundLoadParams& params,
                                              std::unique_ptr<FileStream> stream) {
    return SoundConverter::Open(std::move(stream), params.skippedFormats, params.vorbisSampleBytes);
}

std::optional<SoundStreamSource> OpenStreamSource(const SoundLoadParams& params, const SoundFile& file) {
    auto stream = file.Open(params.dataType == DecodedFromDisk);
    if (!stream) return Fail(file, "Sound File Open Error : %s", "");
    if (auto source = SourceOver(params, std::move(stream))) return source;
    return Fail(file, "Sound File Setup Error : %s",
                "ＷＡＶファイルのストリームイメージのセットアップに失敗しました ");
}

std::optional<SoundStreamSource> OpenStreamSource(const SoundLoadParams& params,
                                                  std::unique_ptr<FileStream> stream) {
    if (!stream) return std::nullopt;
    // The caller may have read from the stream already, and ReadRest below must get all of it.
    stream->Seek(0);
    return SourceOver(params, params.dataType == DecodedFromDisk ? std::move(stream)
                                                                 : CreateMemoryStream(stream->ReadRest()));
}

std::optional<DecodedSound> DecodeSound(SoundLoadParams params, const SoundFile& file) {
    if (!file.path.empty() && !params.ignoreLoopPoints && !HasGivenLoop(params))
        if (const auto text = ReadLibraryFile(LoopFilePath(file.path))) params.loop = ReadLoopFile(*text);
    // Comes before the data type is looked at: changing pitch or length needs the whole source
    // decoded, whatever type was asked for.
    if (params.pitchRate || params.stretchRate) return DecodeConverted(params, file);
    if (params.dataType == DecodedWhole) return DecodeWhole(params, file);

    std::optional<SoundStreamSource> source = OpenStreamSource(params, file);
    if (!source) return std::nullopt;
    // Only points given by the caller or a loop file are passed on here; the converter's own
    // aren't asked for.
    const LoopArea loop =
        params.ignoreLoopPoints ? LoopArea() : GivenLoop(params, source->converter->GetFormat());
    return DecodedSound{.source = std::move(*source), .loop = loop};
}

} // namespace ReRuv

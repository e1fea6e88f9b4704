// Loads sound files into handles, and deletes handles.
#include "library/core/Log.h"
#include "library/core/loading/LoadIntoHandle.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundDecoding.h"
#include "library/sound/SoundHandle.h"
#include "library/text/CharCodes.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Null, which stands for no sharing, also when the handle isn't found or holds whole samples.
const SoundStream* StreamOf(int handle) {
    const SoundHandleData* sound = soundHandles.Find(handle);
    return sound ? sound->stream.get() : nullptr;
}

// What was decoded decides what the handle becomes: `bufferCount` matters only for whole samples,
// `unionHandle` only for a stream.
int Install(SoundHandleData& sound, DecodedSound decoded, int bufferCount, int unionHandle) {
    if (decoded.whole) {
        sound.SetData(std::move(decoded.whole), bufferCount);
        return 0;
    }
    SoundStreamSource& source = decoded.source;
    // A loop that starts at or past the end is left out, such as a start of 50000 in a sound of
    // 48000 frames.
    if (decoded.loop.IsSet() && decoded.loop.start < source.converter->FrameCount()) {
        source.LoopFrom(decoded.loop.start);
        source.loopEnd = decoded.loop.end;
    }
    // The sharer is looked up now and not when the load began, since its handle may have been
    // deleted or reloaded in between.
    sound.SetStream(std::move(source), StreamOf(unionHandle));
    return 0;
}

int LoadNew(const SoundLoadParams& params, SoundFile file, int bufferCount, int unionHandle) {
    const auto install = [=](SoundHandleData& sound, DecodedSound decoded) {
        // Set before Install, because SetData and SetStream create the buffers and the stream by
        // it.
        sound.is3D = params.is3D;
        sound.keptOnDeleteAll = params.keptOnDeleteAll;
        return Install(sound, std::move(decoded), bufferCount, unionHandle);
    };
    // Both lambdas hold copies, since an asynchronous load can outlast this call; the copied
    // SoundFile keeps its image alive through `owner`.
    const int handle = LoadIntoHandle(soundHandles, [=] { return DecodeSound(params, file); }, install,
                                      {.asynchronous = params.asynchronous});
    // The flag must also hold while the sound is still being loaded.
    if (SoundHandleData* sound = soundHandles.FindEvenIfLoading(handle))
        sound->keptOnDeleteAll = params.keptOnDeleteAll;
    return handle;
}

int LoadInto(int handle, const SoundLoadParams& params, SoundFile file, int bufferCount, int unionHandle) {
    // Unlike LoadNew, this doesn't take over `is3D` and `keptOnDeleteAll` from `params`: an
    // existing handle has its own.
    const auto install = [=](SoundHandleData& sound, DecodedSound decoded) {
        return Install(sound, std::move(decoded), bufferCount, unionHandle);
    };
    return LoadIntoExistingHandle(
        soundHandles, handle, [=] { return DecodeSound(params, file); }, install, params.asynchronous);
}

// The first source makes the handle a stream and later ones are added to that stream; a handle
// with whole samples is refused. `unionHandle` matters only for the first source.
int AddSource(std::optional<SoundStreamSource> source, int repeatCount, int handle, int unionHandle) {
    const SoundStream* sharer = StreamOf(unionHandle);
    SoundHandleData* sound = soundHandles.Find(handle);
    // An empty source means that opening it has failed, so callers can pass on the result of
    // OpenStreamSource unchecked.
    if (!sound || !source) return -1;
    if (sound->data)
        return LogErrorAndFail("ストリーム風サウンドではないサウンドデータが渡されました in AddSreamSound\n");
    source->repeatCount = uint8_t(repeatCount);
    if (sound->stream) return sound->stream->AddSource(std::move(*source));
    sound->SetStream(std::move(*source), sharer);
    return 0;
}

SoundLoadParams DefaultParams() {
    SoundLoadParams params;
    SetupDefaultSoundLoadParams(params);
    return params;
}

} // namespace

int CreateSoundHandleFromMemImage(std::span<const uint8_t> image, int bufferCount, int unionHandle) {
    return LoadSoundHandleFromMemImage(DefaultParams(), {image.begin(), image.end()}, bufferCount,
                                       unionHandle);
}

int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::vector<uint8_t> image, int bufferCount,
                                int unionHandle) {
    // The local `file` ends with this call, but `owner` goes along and keeps the bytes.
    const SoundFile file = SoundFile::Holding(std::move(image));
    return LoadSoundHandleFromMemImage(params, file.image, file.owner, bufferCount, unionHandle);
}

// Doesn't copy the image: `owner` must keep it alive for as long as the sound may read it, which
// for a source decoded from memory lasts beyond the load.
int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image,
                                std::shared_ptr<const void> owner, int bufferCount, int unionHandle) {
    // Sounds from memory are refused above the limit, while for those from a path SetData lowers
    // the count to it.
    if (bufferCount > MostBuffers) return -1;
    return LoadNew(params, {.image = image, .owner = std::move(owner)}, bufferCount, unionHandle);
}

int CreateSoundHandleFromFile(const SoundLoadParams& params, std::string_view path, int bufferCount,
                              int unionHandle) {
    return LoadNew(params, SoundFile::At(path), bufferCount, unionHandle);
}

int CreateBgmSoundHandle(std::string_view path) {
    // Taking the smaller of the size and 3 keeps substr in range for a path such as `a`.
    // `TUNE.WAV` ends in `WAV`, which is lowered for the comparison, so it is read from the disk;
    // `tune.ogg` is kept in memory and decoded from there.
    const std::string_view ending = path.substr(path.size() - std::min<size_t>(path.size(), 3));
    SoundLoadParams params = DefaultParams();
    params.dataType = std::ranges::equal(ending, std::string_view("wav"), {}, AsciiLower) ? DecodedFromDisk
                                                                                          : DecodedFromMemory;
    return CreateSoundHandleFromFile(params, path, 1);
}

int CreateSoundHandleFromDecoder(std::unique_ptr<SoundDecoder> decoder, bool keptOnDeleteAll) {
    auto converter = SoundConverter::Open(std::move(decoder));
    // Checked before a record is created, so a failure here leaves no empty handle behind.
    if (!converter) return -1;
    const int handle = CreateSoundHandleRecord(false, keptOnDeleteAll);
    AddSource(SoundStreamSource{std::move(converter)}, 0, handle, -1);
    return handle;
}

int DuplicateSoundHandle(int handle, int bufferCount) {
    return WithSound(handle, [&](const SoundHandleData& source) {
        if (source.stream) return -1;
        const int copy = CreateSoundHandleRecord(source.is3D, source.keptOnDeleteAll);
        // Both handles share the same const samples; the copy gets its own buffers and doesn't
        // take over the settings or the position.
        if (SoundHandleData* sound = soundHandles.Find(copy)) sound->SetData(source.data, bufferCount);
        return copy;
    });
}

// The new handle has no sound yet, so WithSound returns -1 for it until SetData or SetStream has
// run.
int CreateSoundHandleRecord(bool is3D, bool keptOnDeleteAll, int* resetVariable) {
    SoundHandleData* sound = soundHandles.Find(soundHandles.Create({.resetVariable = resetVariable}));
    if (!sound) return -1;
    sound->is3D = is3D;
    sound->keptOnDeleteAll = keptOnDeleteAll;
    return sound->handle;
}

int LoadSoundFileIntoHandle(const SoundLoadParams& params, int handle, std::string_view path, int bufferCount,
                            int unionHandle) {
    return LoadInto(handle, params, SoundFile::At(path), bufferCount, unionHandle);
}

int LoadSoundMemByMemImageBase(const SoundLoadParams& params, int handle, std::vector<uint8_t> image,
                               int bufferCount, int unionHandle) {
    if (bufferCount > MostBuffers) return -1;
    return LoadInto(handle, params, SoundFile::Holding(std::move(image)), bufferCount, unionHandle);
}

int AddSreamSound(const SoundLoadParams& params, std::unique_ptr<FileStream> stream, int repeatCount,
                  int handle, int unionHandle) {
    return AddSource(OpenStreamSource(params, std::move(stream)), repeatCount, handle, unionHandle);
}

int AddStreamSoundFromFile(const SoundLoadParams& params, std::string_view path, int repeatCount, int handle,
                           int unionHandle) {
    return AddSource(OpenStreamSource(params, SoundFile::At(path)), repeatCount, handle, unionHandle);
}

int AddStreamSoundFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image, int repeatCount,
                               int handle, int unionHandle) {
    // The bytes are copied because the stream may go on reading them after this call.
    const SoundFile file = SoundFile::Holding({image.begin(), image.end()});
    return AddSource(OpenStreamSource(params, file), repeatCount, handle, unionHandle);
}

int PrepareStreamSound(int handle) {
    return WithSound(handle, [](SoundHandleData& sound) {
        if (sound.stream) sound.stream->Prepare();
        return sound.stream ? 0 : -1;
    });
}

int ConvertSoundHandleToStream(int handle) {
    // Also returns 0 for a handle that is a stream already, as ConvertToStream then does nothing.
    return WithSound(handle, [](SoundHandleData& sound) { sound.ConvertToStream(); });
}

int DeleteSoundHandle(int handle) { return soundHandles.Delete(handle); }

int DeleteAllSoundHandles() {
    return soundHandles.DeleteAll([](const SoundHandleData& sound) { return sound.keptOnDeleteAll; });
}

} // namespace ReRuv

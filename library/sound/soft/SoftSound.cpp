/*
 * Creates soft sounds, finds them by handle and passes samples between them. Creation ends in
 * Create, which gives LoadIntoHandle a decoding step and an installing step; a player goes the
 * same way with an empty wave that merely carries its format. Conversions go through Transfer,
 * which finds both waves and leaves the checks of formats and lengths to the function it is given.
 * GetSoftSoundWave keeps players out of the calls for samples.
 */
#include "library/sound/soft/SoftSound.h"

#include "library/core/Log.h"
#include "library/core/loading/LoadIntoHandle.h"
#include "library/sound/SoundDecoding.h"
#include "library/sound/SoundServices.h"
#include "library/sound/soft/SoftSoundHandle.h"

namespace ReRuv {
namespace {

// The installing step. A handle gets either the wave or a player, and the presence of `player` is
// what tells the two apart later.
int AddSoftSoundData(SoftSoundHandleData& sound, SoftWave wave, bool isPlayer) {
    if (!isPlayer) {
        sound.wave = std::move(wave);
        return 0;
    }
    if (wave.format.channels > 2)
        return LogErrorAndFail("ソフトサウンドプレイヤー用サウンドバッファの作成に失敗しました\n");
    // The streaming thread walks the same table and looks at `player`, so the pointer is set under
    // the lock.
    const TracedLockGuard guard(softSounds.Lock());
    sound.player = std::make_unique<SoftSoundPlayer>(wave.format);
    return 0;
}

template <class Decode>
int Create(Decode decode, bool isPlayer, bool asynchronous) {
    WaitBeforeSoundCall();
    // Captures by value, because an asynchronous load may run it after Create has returned.
    const auto install = [=](SoftSoundHandleData& sound, SoftWave wave) {
        return AddSoftSoundData(sound, std::move(wave), isPlayer);
    };
    return LoadIntoHandle(softSounds, std::move(decode), install, {.asynchronous = asynchronous});
}

int LoadSoftSoundFromFile(const SoundLoadParams& params, SoundFile file) {
    // The converter is a temporary that lives until the end of the whole return expression, so it
    // outlasts the decoding. DecodeSoftWave takes a null converter as a failure and logs it.
    return Create([=] { return DecodeSoftWave(OpenConverter(params, file.Open()).get()); }, false,
                  params.asynchronous);
}

// Works directly on the samples in the table, without a copy in between. A missing handle, a
// player or a refusal by `transfer` all give -1.
int Transfer(int source, int destination,
             const std::function<bool(const SoftWave& from, SoftWave& to)>& transfer) {
    const SoftWave* from = GetSoftSoundWave(source);
    SoftWave* to = GetSoftSoundWave(destination);
    return from && to && transfer(*from, *to) ? 0 : -1;
}

} // namespace

int CreateSoftSoundHandle(SoftSoundSetup setup, bool asynchronous) {
    // A source handle that is missing or a player fails here, before a new handle is made.
    if (setup.sourceHandle != -1 && GetSoftSoundFormat(setup.sourceHandle, setup.format) != 0) return -1;
    const auto make = [setup] {
        // A player's wave has no frames, but Make still checks its format.
        std::optional<SoftWave> wave = SoftWave::Make(setup.format, setup.isPlayer ? 0 : setup.frames);
        if (!wave)
            LogText("ソフトハンドルの波形を格納するメモリ領域の確保に失敗しました in AddSoftSoundData\n");
        return wave;
    };
    return Create(make, setup.isPlayer, asynchronous);
}

int MakeSoftSound(int channels, int bits, int sampleRate, int64_t frames, bool isFloat) {
    const SoftFormat format = {channels, bits, sampleRate};
    // 32 bits stand for floats throughout, so 32-bit integers are refused. With `isFloat` the
    // given bits do not matter: 16 becomes 32.
    if (format.IsFloat() && !isFloat) return -1;
    return CreateSoftSoundHandle({.format = isFloat ? format.AsFloat() : format, .frames = frames},
                                 IsAsyncLoadMode());
}

int CreateSoftSoundHandleFromFile(const SoundLoadParams& params, std::string_view path) {
    return LoadSoftSoundFromFile(params, SoundFile::At(path));
}

int CreateSoftSoundHandleFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image) {
    return LoadSoftSoundFromFile(params, SoundFile::Holding({image.begin(), image.end()}));
}

// The lookup comes first so that a player's handle gives -1 instead of being deleted.
int DeleteSoftSoundHandle(int handle) { return GetSoftSoundWave(handle) ? softSounds.Delete(handle) : -1; }

// Points into the handle's own record, so writing through it changes the sound itself.
SoftWave* GetSoftSoundWave(int handle) {
    SoftSoundHandleData* sound = softSounds.Find(handle);
    return sound && !sound->player ? &sound->wave : nullptr;
}

int GetSoftSoundFormat(int handle, SoftFormat& format) {
    const SoftWave* wave = GetSoftSoundWave(handle);
    if (wave) format = wave->format;
    return wave ? 0 : -1;
}

// An empty wave gives 0, which differs from the -1 for a missing one.
int64_t GetSoftSoundSampleCount(int handle) {
    const SoftWave* wave = GetSoftSoundWave(handle);
    return wave ? wave->FrameCount() : -1;
}

int ConvertSoftSoundPcmToFloat(int source, int destination) {
    return Transfer(source, destination, [](const SoftWave& from, SoftWave& to) {
        return !from.format.IsFloat() && to.format.IsFloat() && ConvertSamples(from, to);
    });
}

int ConvertSoftSoundFloatToPcm(int source, int destination) {
    return Transfer(source, destination, [](const SoftWave& from, SoftWave& to) {
        return from.format.IsFloat() && !to.format.IsFloat() && ConvertSamples(from, to);
    });
}

// Equal bits mean equal sample types. The sample rates may differ, and the destination keeps its
// own.
int CopySoftSoundData(int source, int destination) {
    return Transfer(source, destination, [](const SoftWave& from, SoftWave& to) {
        return from.format.bits == to.format.bits && ConvertSamples(from, to);
    });
}

// The same handle for both fails in these two, since its length equals itself.
int ResampleSoftSound(int source, int destination) { return Transfer(source, destination, Resample); }
int TimeStretchSoftSound(int source, int destination) { return Transfer(source, destination, TimeStretch); }

} // namespace ReRuv

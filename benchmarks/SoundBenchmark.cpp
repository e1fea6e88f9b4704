// Mixing 64 stereo sounds at once, each at its own speed, next to OpenAL Soft with the same linear
// interpolation; and decoding whole files next to FFmpeg.
#include "authoring/SoundWriter.h"
#include "benchmarks/Comparison.h"
#include "library/sound/convert/SoundConverter.h"
#include "library/sound/mix/SoundBuffer.h"
#include "platform/media/SoundReader.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <cstring>

namespace {

// Both mixers get the same ten seconds of stereo sound and play it in 64 voices whose speeds and
// levels come from SpeedOf and LevelOf, so that they do equal work. Each call of Mix then renders
// the next 1,024 frames into a buffer of its own. For decoding, the sound is encoded once to
// Vorbis and once to MP3, and each pass opens the bytes anew and reads them to the end.
constexpr int VoiceCount = 64, MixFrames = 1024, MixRate = 44100, SourceRate = 48000;

// Runs from 48,000 to 68,223 Hz. None equals the 44,100 Hz of the output, so each voice has to be
// resampled.
int SpeedOf(int voice) { return SourceRate + 321 * voice; } // Hz
int LevelOf(int voice) { return -1800 - 10 * voice; }

// All voices share one copy of the samples and one mixer.
class OurMix {
public:
    explicit OurMix(const Authoring::Sound& sound) {
        auto data = std::make_shared<ReRuv::WaveData>();
        data->format = {sound.channels, sound.sampleRate};
        data->samples.assign(sound.samples.begin(), sound.samples.end());
        for (int i = 0; i < VoiceCount; ++i) {
            voices.push_back(std::make_unique<ReRuv::SoundBuffer>(mixer, data));
            voices.back()->Apply({.levels = {LevelOf(i), LevelOf(i)}, .frequency = SpeedOf(i)});
            voices.back()->Play(true);
        }
    }
    // The block lies directly over the floats of out, which has room for 1,024 frames of two
    // channels. It is silenced on each call, so nothing of the last mix remains in the sum.
    void Mix() {
        const Platform::AudioFormat format;
        mixer->MixPlayingSoundBuffers(
            Platform::SilentBlock(format, reinterpret_cast<uint8_t*>(out.data()), MixFrames), format.type);
    }

private:
    // Declared before the voices because they are built with it, and so also destroyed after them.
    std::shared_ptr<ReRuv::Mixer> mixer =
        std::make_shared<ReRuv::Mixer>(ReRuv::VoiceRules, MixRate); // as the player sets it up
    std::vector<std::unique_ptr<ReRuv::SoundBuffer>> voices;
    std::vector<float> out = std::vector<float>(MixFrames * 2);
};

// Uses a loopback device, which needs no sound card and renders only when Mix asks for it.
class OpenAlMix {
public:
    explicit OpenAlMix(const Authoring::Sound& sound) {
        device = alcLoopbackOpenDeviceSOFT(nullptr);
        // Pairs of name and value, ended by a zero.
        const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY,
                                 MixRate,
                                 0};
        context = alcCreateContext(device, format);
        alcMakeContextCurrent(context);
        alGenBuffers(1, &buffer);
        // The size counts bytes, two for each 16-bit sample.
        alBufferData(buffer, AL_FORMAT_STEREO16, sound.samples.data(), ALsizei(sound.samples.size() * 2),
                     sound.sampleRate);
        alGenSources(VoiceCount, sources);
        for (int i = 0; i < VoiceCount; ++i) {
            alSourcei(sources[i], AL_BUFFER, ALint(buffer));
            alSourcei(sources[i], AL_LOOPING, AL_TRUE);
            alSourcei(sources[i], AL_SOURCE_RESAMPLER_SOFT, LinearResampler());
            // Pitch is a factor on the buffer's own rate: voice 63 gets 68,223 / 48,000, about
            // 1.42, and so the same speed as in OurMix.
            alSourcef(sources[i], AL_PITCH, float(SpeedOf(i)) / SourceRate);
            alSourcef(sources[i], AL_GAIN, ReRuv::LevelFactor(LevelOf(i)));
        }
        alSourcePlayv(VoiceCount, sources);
    }
    ~OpenAlMix() {
        // The sources go first, since OpenAL refuses to delete a buffer that is still attached to
        // one. Both calls need the context to be current, so it is released only afterwards.
        alDeleteSources(VoiceCount, sources);
        alDeleteBuffers(1, &buffer);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(device);
    }
    void Mix() { alcRenderSamplesSOFT(device, out.data(), MixFrames); }

private:
    // Searches by name because the index depends on the library's build. If there is no such name,
    // the first resampler is taken. Needs a current context.
    static ALint LinearResampler() {
        for (ALint i = 0; i < alGetInteger(AL_NUM_RESAMPLERS_SOFT); ++i)
            if (!std::strcmp(alGetStringiSOFT(AL_RESAMPLER_NAME_SOFT, i), "Linear")) return i;
        return 0;
    }

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    ALuint buffer = 0, sources[VoiceCount] = {};
    std::vector<float> out = std::vector<float>(MixFrames * 2);
};

void DecodeWithUs(const Authoring::FileBytes& file) {
    benchmark::DoNotOptimize(
        ReRuv::SoundConverter::Open(ReRuv::CreateMemoryStream(file))->DecodeAll(10'000'000));
}

void DecodeWithFfmpeg(const Authoring::FileBytes& file) {
    const auto track = Platform::SoundReader::Open(Platform::MediaBytesOf(file));
    // One buffer serves for all pieces, and reading stops at zero or at an error.
    std::vector<int16_t> piece(65536);
    while (track->Read(piece) > 0) benchmark::DoNotOptimize(piece.data());
}

} // namespace

int main(int argc, char** argv) {
    const Authoring::Sound sound = Authoring::RisingTones(10 * SourceRate, 2, SourceRate);
    OurMix ours(sound);
    OpenAlMix openAl(sound);
    Compare("mix 64 voices, 1024 frames", [&] { ours.Mix(); }, {{"OpenAL Soft", [&] { openAl.Mix(); }}});

    const Authoring::FileBytes vorbis = Authoring::EncodeSound("ogg", "libvorbis", sound);
    const Authoring::FileBytes mp3 = Authoring::EncodeSound("mp3", "libmp3lame", sound);
    Compare("decode 10 s of Vorbis", [&] { DecodeWithUs(vorbis); },
            {{"FFmpeg", [&] { DecodeWithFfmpeg(vorbis); }}});
    Compare("decode 10 s of MP3", [&] { DecodeWithUs(mp3); }, {{"FFmpeg", [&] { DecodeWithFfmpeg(mp3); }}});
    return RunComparisons(argc, argv);
}

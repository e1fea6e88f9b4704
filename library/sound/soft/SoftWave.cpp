/*
 * Makes waves in memory and converts their samples between bytes, 16-bit numbers and floats.
 * Conversions go through float, with a ToFloat overload for reading and a Store overload for
 * writing, picked by the type each wave holds. `format.bits` must agree with that type, because
 * Resample and TimeStretch fetch the vector by type once the formats match.
 */
#include "library/sound/soft/SoftWave.h"

#include "library/core/Log.h"
#include "library/sound/convert/SoundConverter.h"

namespace ReRuv {
namespace {

constexpr int MostChannels = 8;
// Silence in bytes. 127 reads as 0, 255 as 1 and 0 as -127/128.
constexpr int ByteMiddle = 127;

float ToFloat(uint8_t sample) { return float(sample - ByteMiddle) / 128; }
float ToFloat(int16_t sample) { return float(sample) / 32768; }
float ToFloat(float sample) { return sample; }

// The inverse of ToFloat, so bytes survive the way to float and back. Values out of range are
// clamped: -1 would give -1 and is stored as 0.
void Store(float value, uint8_t& sample) {
    sample = uint8_t(TruncateToInt(std::clamp(value * 128 + ByteMiddle, 0.0f, 255.0f)));
}
void Store(float value, int16_t& sample) { sample = SampleOfFloat(value); }
void Store(float value, float& sample) { sample = value; }

} // namespace

bool SoftFormat::IsUsable() const {
    return channels >= 1 && channels <= MostChannels && (bits == 8 || bits == 16 || bits == 32) &&
           sampleRate >= 1 && sampleRate <= HighestSampleRate;
}

std::optional<SoftWave> SoftWave::Make(SoftFormat format, int64_t frames) {
    // The limit is on samples, not frames: 8 channels may have a quarter of MostDecodedFrames.
    // Dividing the limit avoids an overflow of frames * channels, and the format is checked first
    // so that channels is not 0.
    if (!format.IsUsable() || frames < 0 || frames > MostDecodedFrames * 2 / format.channels)
        return std::nullopt;
    const size_t count = size_t(frames * format.channels);
    if (format.bits == 8) return SoftWave{format, std::vector<uint8_t>(count, ByteMiddle)};
    if (format.bits == 16) return SoftWave{format, std::vector<int16_t>(count)};
    return SoftWave{format, std::vector<float>(count)};
}

// A default SoftWave has 0 channels; the maximum with 1 avoids the division by zero and gives 0
// frames.
int64_t SoftWave::FrameCount() const {
    return std::visit([&](const auto& all) { return std::ssize(all) / std::max(format.channels, 1); },
                      samples);
}

std::optional<SoftWave> DecodeSoftWave(SoundConverter* converter) {
    const auto data = converter ? converter->DecodeAll(MostDecodedFrames) : nullptr;
    if (!data) {
        LogText(converter ? "ソフトサウンド用の音声ファイルを格納するメモリ領域の確保に失敗しました\n"
                          : "ソフトサウンド用の音声ファイルのＰＣＭへの変換に失敗しました\n");
        return std::nullopt;
    }
    // The source's own depth is kept, though the decoded samples are wider. Anything but 16 bits
    // is stored as bytes below, so Bits() has to be 8 or 16 for format and type to agree.
    const SoftFormat format = {data->format.channels, converter->Bits(), data->format.sampleRate};
    if (format.bits == 16) return SoftWave{format, std::vector(data->samples.begin(), data->samples.end())};
    std::vector<uint8_t> bytes(data->samples.size());
    std::ranges::transform(data->samples, bytes.begin(), ByteOfSample);
    return SoftWave{format, std::move(bytes)};
}

WaveData ToWaveData(const SoftWave& wave) {
    WaveData data{{wave.format.channels, wave.format.sampleRate}, {}};
    std::visit(
        [&](const auto& all) {
            data.samples.reserve(all.size());
            for (const auto sample : all) data.samples.push_back(SampleOfFloat(ToFloat(sample)));
        },
        wave.samples);
    return data;
}

// Sample rates are not compared, and no resampling takes place. Equal channels and frame counts
// make both vectors equally long, which the loop relies on.
bool ConvertSamples(const SoftWave& from, SoftWave& to) {
    if (from.format.channels != to.format.channels || from.FrameCount() != to.FrameCount()) return false;
    std::visit(
        [](const auto& source, auto& target) {
            for (size_t i = 0; i < source.size(); ++i) Store(ToFloat(source[i]), target[i]);
        },
        from.samples, to.samples);
    return true;
}

int16_t IntegerSine(int64_t angle) {
    // The mask wraps angles beyond a full turn and negative ones alike: -1 becomes the last entry.
    // This needs SineTableSize to be a power of two.
    return int16_t(SineTable()[size_t(angle & (SineTableSize - 1))] * SineHeight);
}

} // namespace ReRuv

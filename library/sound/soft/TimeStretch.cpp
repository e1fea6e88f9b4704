// Finds the period of the sound at each place, and leaves one out or plays one twice, with a cross-fade.
#include "library/sound/soft/SoftWave.h"

#include <span>
#include <type_traits>

namespace ReRuv {
namespace {

constexpr int64_t Even = 512; // the ratio when the lengths are equal

template <class Sample>
class Stretcher {
public:
    Stretcher(std::span<const Sample> source, std::span<Sample> target, const SoftFormat& format)
        : from(source), to(target), channels(format.channels), fromFrames(std::ssize(source) / channels),
          toFrames(std::ssize(target) / channels), window(format.sampleRate / 100),
          leastLag(std::max(format.sampleRate / 200, 1)), mostLag(std::max(format.sampleRate / 50, 1)) {}

    void Run() {
        if (toFrames == 0) return;
        const auto ratio = int64_t(double(fromFrames) / double(toFrames) * Even);
        if (ratio == Even) { // the lengths differ by less than 1/512
            Copy(0, 0, toFrames);
            return;
        }
        while (read < fromFrames && written < toFrames)
            ratio > Even ? Shorten(FindPeriod(), ratio) : Lengthen(FindPeriod(), ratio);
        Copy(fromFrames, written, toFrames - written);
    }

private:
    static constexpr bool IsFloat = std::is_same_v<Sample, float>, IsByte = std::is_same_v<Sample, uint8_t>;
    static constexpr Sample Silence = IsByte ? 128 : 0;
    static constexpr int FullScale = IsFloat ? 1 : IsByte ? 128 : 32768;
    using Sum = std::conditional_t<IsFloat, float, int32_t>;
    using Wide = std::conditional_t<IsFloat, float, int64_t>;

    // Reads past the end give silence; writes past the end do nothing.
    Sample At(int64_t frame, int64_t channel) const {
        return frame < fromFrames ? from[size_t(frame * channels + channel)] : Silence;
    }
    void Put(int64_t frame, int64_t channel, Sample sample) {
        if (frame < toFrames) to[size_t(frame * channels + channel)] = sample;
    }

    void Copy(int64_t source, int64_t target, int64_t frames) {
        for (int64_t i = 0; i < frames; ++i)
            for (int64_t channel = 0; channel < channels; ++channel)
                Put(target + i, channel, At(source + i, channel));
    }

    void CrossFade(int64_t fading, int64_t rising, int64_t target, int64_t period) {
        for (int64_t i = 0; i < period; ++i)
            for (int64_t channel = 0; channel < channels; ++channel) {
                const Wide sum =
                    Wide(period - i) * At(fading + i, channel) + Wide(i) * At(rising + i, channel);
                Put(target + i, channel, Sample(sum / Wide(period)));
            }
    }

    // The lag with the highest autocorrelation of the first channel.
    int64_t FindPeriod() {
        ahead.clear();
        for (int64_t i = 0; i < window + mostLag; ++i) ahead.push_back(Sum(At(read + i, 0) - Silence));
        likeness.assign(size_t(mostLag - leastLag + 1), 0);
        for (size_t i = 0; i < size_t(window); ++i) {
            const Sum here = ahead[i], *later = &ahead[i + size_t(leastLag)];
            for (size_t lag = 0; lag < likeness.size(); ++lag) likeness[lag] += here * later[lag] / FullScale;
        }
        const auto best = std::ranges::max_element(likeness);
        return leastLag + (*best > 0 ? best - likeness.begin() : 0);
    }

    static int64_t Rounded(int64_t value, int64_t divisor) {
        return (value * Even / divisor + Even / 2) / Even;
    }

    // Two periods become one; then the sound goes on unchanged for as long as the ratio allows.
    void Shorten(int64_t period, int64_t ratio) {
        CrossFade(read, read + period, written, period);
        if (written + period < toFrames && read + 2 * period < fromFrames) {
            stride = std::min(
                {Rounded(period * Even, ratio - Even), fromFrames - period - read, toFrames - written});
            Copy(read + 2 * period, written + period, stride - period);
        }
        read += period + stride;
        written += stride;
    }

    // One period becomes two.
    void Lengthen(int64_t period, int64_t ratio) {
        Copy(read, written, period);
        CrossFade(read + period, read, written + period, period);
        if (written + 2 * period < toFrames && read + period < fromFrames) {
            stride = std::min(
                {Rounded(period * ratio, Even - ratio), fromFrames - read, toFrames - period - written});
            Copy(read + period, written + 2 * period, stride - period);
        }
        read += stride;
        written += period + stride;
    }

    const std::span<const Sample> from;
    const std::span<Sample> to;
    const int64_t channels, fromFrames, toFrames;
    const int64_t window, leastLag, mostLag; // 10, 5 and 20 ms
    int64_t read = 0, written = 0;
    int64_t stride = 0; // near the ends, the value of the last pass is used again
    std::vector<Sum> ahead, likeness;
};

} // namespace

bool TimeStretch(const SoftWave& from, SoftWave& to) {
    if (from.format != to.format || from.FrameCount() == to.FrameCount()) return false;
    std::visit(
        [&]<class Sample>(std::vector<Sample>& target) {
            Stretcher<Sample>(std::get<std::vector<Sample>>(from.samples), target, from.format).Run();
        },
        to.samples);
    return true;
}

} // namespace ReRuv

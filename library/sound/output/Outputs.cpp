/*
 * Describes each output as a table row of small functions over the settings: whether it is wanted,
 * what it needs beforehand, which formats it requests and what to change after a failure. The
 * request functions turn wished rates and periods into audio requests, limited where a card sets
 * bounds. The order of the rows is the order of preference, so moving one can change which output
 * is chosen. The last two rows are wanted with every setting, which gives the search an end.
 */
#include "library/sound/output/Outputs.h"

#include "library/core/Log.h"
#include "platform/audio/MidiSynth.h"

#include <algorithm>

namespace ReRuv {
namespace {

using Platform::AudioAccess;
using Platform::SampleType;
using Cards = std::span<const Platform::AudioCard>;
using Requests = Output::Requests;
using Wish = OutputSettings::Wish;

constexpr int UsualRate = 44100;

// The wish, with its sample rate limited to what devices have.
Wish Sensible(const std::optional<Wish>& given) {
    Wish wish = given.value_or(Wish());
    // 0 or less means the usual rate; 1000 becomes 8000 and 500000 becomes 384000.
    wish.sampleRate = wish.sampleRate > 0 ? std::clamp(wish.sampleRate, 8000, 384'000) : UsualRate;
    return wish;
}

int PeriodOfLatency(int latency, int sampleRate, const Platform::AudioCard& card) {
    if (latency < 0) return card.preferredPeriod;
    // The latency counts in 100 ns: 100000 at 44100 Hz gives 441 frames. Their product,
    // 4410000000, doesn't fit into 32 bits, hence the wider type.
    return std::clamp(int(int64_t(latency) * sampleRate / 10'000'000), card.leastPeriod, card.mostPeriod);
}

Requests SharedStereo(int sampleRate, SampleType type, int periodFrames) {
    return {{.format = {sampleRate, 2, type}, .periodFrames = periodFrames}};
}

bool PrepareDirectMusic(OutputSettings& settings) {
    // Happens even when the font is missing, so the search then passes over XAudio2.
    settings.xaudio2Selected = false;
    const std::string font = Platform::MidiSynth::SoundFont();
    if (font.empty()) {
        LogText("DirectMusicLoader8 オブジェクトの作成に失敗しました\n");
        LogText("前バージョンでの初期化処理に移ります\n");
        return false;
    }
    LogFormat("%s  Device%d:%s ", "Output port", 0, font);
    return true;
}

Requests AsioRequests(const OutputSettings& settings, Cards cards) {
    constexpr int MostDrivers = 32;
    // Keeps `lastIndex` from being -1, for which the clamp below has no valid range.
    if (cards.empty()) return {};
    const int lastIndex = std::min(int(cards.size()), MostDrivers) - 1;
    const Platform::AudioCard& card = cards[size_t(std::clamp(settings.asioDriverIndex, 0, lastIndex))];
    const Wish wish = Sensible(settings.asio);
    // This period is already in frames, so it is only limited to what the card allows; 0 becomes
    // the least period.
    return {{.access = AudioAccess::Direct,
             .card = card.name,
             .format = {wish.sampleRate, 2, SampleType::Int32, true},
             .takesOwnFormat = true,
             .periodFrames = wish.period < 0 ? card.preferredPeriod
                                             : std::clamp(wish.period, card.leastPeriod, card.mostPeriod)}};
}

Requests WaveOutRequests(const OutputSettings& settings, Cards) {
    const Wish wish = Sensible(settings.waveOut);
    // Without a wished period a block lasts a thirtieth of a second, 1470 frames at 44100 Hz; here
    // 0 counts as no wish too.
    return SharedStereo(wish.sampleRate, SampleType::Int16,
                        wish.period > 0 ? wish.period : wish.sampleRate / 30);
}

Requests ExclusiveRequests(const OutputSettings& settings, Cards cards) {
    if (cards.empty()) return {};
    const Wish wish = Sensible(settings.wasapi);
    Requests requests;
    const auto add = [&](int sampleRate, SampleType type) {
        // The period is worked out again for each rate, so that the latency stays: 10 ms are 441
        // frames at 44100 Hz and 1920 at 192000.
        requests.push_back({.access = AudioAccess::Direct,
                            .card = cards.front().name,
                            .format = {sampleRate, 2, type},
                            .periodFrames = PeriodOfLatency(wish.period, sampleRate, cards.front())});
    };
    // The wished rate comes first, then the common ones, since the first request that opens wins.
    add(wish.sampleRate, SampleType::Int16);
    for (const int sampleRate : {44100, 48000, 88200, 96000, 176'400, 192'000})
        for (const SampleType type : {SampleType::Int16, SampleType::Int24, SampleType::Int24In32,
                                      SampleType::Int32, SampleType::Float})
            add(sampleRate, type);
    return requests;
}

Requests SharedRequests(const OutputSettings& settings, Cards) {
    // Takes the place of a card, with limits in frames at 44100 Hz: 132 (3 ms) to 22050 (half a
    // second), usually 441 (10 ms).
    const Platform::AudioCard server = {
        .leastPeriod = UsualRate * 3 / 1000, .mostPeriod = UsualRate / 2, .preferredPeriod = UsualRate / 100};
    return {{.takesOwnFormat = true,
             .periodFrames = PeriodOfLatency(Sensible(settings.wasapi).period, UsualRate, server)}};
}

Requests XAudio2Requests(const OutputSettings& settings, Cards) {
    // The rate goes through the same limits as a wish: 48000 gives a period of 1114 frames, and 0
    // gives 44100 with 1024.
    const int sampleRate = Sensible(Wish{settings.masteringSampleRate}).sampleRate;
    // 23 ms: with 10, sound drops out on a busy machine.
    return SharedStereo(sampleRate, SampleType::Float, sampleRate * 1024 / UsualRate);
}

Requests DirectSoundRequests(const OutputSettings&, Cards) {
    return SharedStereo(UsualRate, SampleType::Int16, 1024);
}

Requests SilentRequests(const OutputSettings&, Cards) { return {{.access = AudioAccess::Silent}}; }

// Default settings pass over the first four rows and reach shared WASAPI, then DirectSound, then
// silence. XAudio2 gets its turn only when shared WASAPI is skipped or has failed. Exclusive
// WASAPI stands before the shared row, which catches its failure.
constexpr Output Table[] = {
    {.name = "DirectSound8",
     .isWanted = [](const OutputSettings& settings) { return settings.midiMode != MidiMode::Mci; },
     .prepare = PrepareDirectMusic,
     .requests = DirectSoundRequests,
     .giveUp = [](OutputSettings& settings) { settings.midiMode = MidiMode::Mci; },
     .isLastChance = true,
     .rules = &BufferRules,
     .failedText = "DirectMusicPerformanceオブジェクトの初期化に失敗しました\n"},
    {.name = "ASIO",
     .isWanted = [](const OutputSettings& settings) { return settings.asioRequested; },
     .needsCards = true,
     .requests = AsioRequests,
     .giveUp = [](OutputSettings& settings) { settings.asioRequested = false; },
     .rules = &OwnRules,
     .failedText = "ASIOの初期化に失敗しました\n"},
    {.name = "MME waveOut",
     .isWanted = [](const OutputSettings& settings) { return settings.waveOutRequested; },
     .requests = WaveOutRequests,
     .giveUp = [](OutputSettings& settings) { settings.waveOutRequested = false; },
     .rules = &OwnRules,
     .failedText = "waveOutOpen が失敗しました\n"},
    {.name = "WASAPI",
     .isWanted =
         [](const OutputSettings& settings) { return !settings.wasapiSkipped && settings.wasapiExclusive; },
     .needsCards = true,
     .requests = ExclusiveRequests,
     .giveUp = [](OutputSettings& settings) { settings.wasapiExclusive = false; },
     .rules = &OwnRules,
     .modeText = "動作モード         : 排他モード\n",
     .failedText = "WASAPI の排他モードがサポートするフォーマットが見つかりませんでした\n"
                   "排他モードの初期化に失敗したので共有モードの初期化を試行します\n"},
    {.name = "WASAPI",
     .isWanted = [](const OutputSettings& settings) { return !settings.wasapiSkipped; },
     .requests = SharedRequests,
     .giveUp = [](OutputSettings& settings) { settings.wasapiSkipped = true; },
     .rules = &OwnRules,
     .modeText = "動作モード         : 共有モード\n",
     .failedText = "IMMDevice の取得に失敗しました\n"},
    {.name = "XAudio2",
     .isWanted = [](const OutputSettings& settings) { return settings.xaudio2Selected; },
     .requests = XAudio2Requests,
     .giveUp = [](OutputSettings& settings) { settings.xaudio2Selected = false; },
     .rules = &VoiceRules,
     .failedText = "XAudio2MasteringVoiceの作成に失敗しました\n"},
    {.name = "DirectSound",
     .isWanted = [](const OutputSettings&) { return true; },
     .requests = DirectSoundRequests,
     .rules = &BufferRules,
     .failedText = "初期化に失敗しました\n"},
    {.name = "無音出力",
     .isWanted = [](const OutputSettings&) { return true; },
     .requests = SilentRequests,
     .isLastChance = true,
     .failedText = "初期化に失敗しました\n"},
};

} // namespace

std::span<const Output> Outputs() { return Table; }
// Relies on silence being the last row of `Table`.
const Output& SilentOutput() { return Outputs().back(); }

} // namespace ReRuv

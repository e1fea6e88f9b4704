// Exclusive use of a sound card, through ALSA.
#include "platform/audio/AudioAccesses.h"
#include "platform/system/Threads.h"

#include <alsa/asoundlib.h>

#include <algorithm>
#include <atomic>
#include <string_view>
#include <thread>

namespace Platform {
namespace {

// The order counts: when any type will do, ChooseType takes the first one here that the card
// accepts.
constexpr std::pair<SampleType, snd_pcm_format_t> AlsaTypes[] = {
    {SampleType::Float, SND_PCM_FORMAT_FLOAT_LE},
    {SampleType::Int32, SND_PCM_FORMAT_S32_LE},
    {SampleType::Int24In32, SND_PCM_FORMAT_S24_LE},
    {SampleType::Int24, SND_PCM_FORMAT_S24_3LE},
    {SampleType::Int16, SND_PCM_FORMAT_S16_LE}};
constexpr snd_pcm_uframes_t LongestPeriod = 65536;
constexpr int PreferredPeriod = 512;

// Takes the place of ALSA's own handler, which prints errors to stderr.
void IgnoreMessage(const char*, int, const char*, int, const char*, ...) {}

// An open card, and the formats that are still possible on it. Each choice narrows them.
class Card {
public:
    explicit Card(const std::string& name) {
        snd_lib_error_set_handler(IgnoreMessage);
        constexpr int Unconverted =
            SND_PCM_NO_AUTO_RESAMPLE | SND_PCM_NO_AUTO_CHANNELS | SND_PCM_NO_AUTO_FORMAT;
        // Without blocking, a busy card fails at once instead of making the caller wait.
        // `possible` starts with every configuration of the card. A constructor returns no result,
        // so `isOpen` tells whether all three steps worked.
        isOpen =
            snd_pcm_open(&pcm, name.c_str(), SND_PCM_STREAM_PLAYBACK, SND_PCM_NONBLOCK | Unconverted) == 0 &&
            snd_pcm_hw_params_malloc(&possible) == 0 && snd_pcm_hw_params_any(pcm, possible) >= 0;
    }
    ~Card() {
        snd_pcm_hw_params_free(possible);
        // `pcm` is still null if the card could not be opened.
        if (pcm) snd_pcm_close(pcm);
    }
    // A copy would close the same handle twice.
    Card(const Card&) = delete;

    // Each of these replaces the wanted value by the granted one.
    bool ChooseLayout(bool& planar, bool mayChange) {
        const auto choose = [&] {
            return snd_pcm_hw_params_set_access(pcm, possible,
                                                planar ? SND_PCM_ACCESS_RW_NONINTERLEAVED
                                                       : SND_PCM_ACCESS_RW_INTERLEAVED) == 0;
        };
        if (choose()) return true;
        planar = !planar;
        return mayChange && choose();
    }
    // Tries the wanted type first. If changes are allowed, a wish for Float on a card with only
    // Int32 and Int16 ends with Int32.
    bool ChooseType(SampleType& type, bool mayChange) {
        const auto choose = [&](bool anyType) {
            for (const auto& [ours, theirs] : AlsaTypes) {
                if ((ours != type && !anyType) || snd_pcm_hw_params_set_format(pcm, possible, theirs) != 0)
                    continue;
                type = ours;
                return true;
            }
            return false;
        };
        return choose(false) || (mayChange && choose(true));
    }
    bool ChooseChannelsAndRate(AudioFormat& format, bool mayChange) {
        unsigned channels = unsigned(format.channels), rate = unsigned(format.sampleRate);
        if (snd_pcm_hw_params_set_channels_near(pcm, possible, &channels) != 0 ||
            snd_pcm_hw_params_set_rate_near(pcm, possible, &rate, nullptr) != 0)
            return false;
        // The calls above move to the nearest possible values, so success alone proves nothing: a
        // card that only knows 48000 turns 44100 into 48000, which counts as a refusal here unless
        // changes are allowed.
        if (!mayChange && (int(channels) != format.channels || int(rate) != format.sampleRate)) return false;
        format.channels = int(channels);
        format.sampleRate = int(rate);
        return true;
    }
    // The period may come out different even when the format must not change; the caller has to
    // use the value left in `frames`.
    bool ChoosePeriod(int& frames) {
        auto period = std::min(snd_pcm_uframes_t(frames), LongestPeriod);
        unsigned periods = 2; // one is heard while the other is mixed
        const bool isChosen = snd_pcm_hw_params_set_period_size_near(pcm, possible, &period, nullptr) == 0 &&
                              snd_pcm_hw_params_set_periods_near(pcm, possible, &periods, nullptr) == 0;
        frames = int(period);
        return isChosen;
    }

    bool isOpen = false;
    snd_pcm_t* pcm = nullptr;
    snd_pcm_hw_params_t* possible = nullptr;
};

// Plays through a card on a thread of its own. Configure has to succeed before Start, because the
// thread sizes its buffer by the granted format and period.
class DirectAudio : public AudioDevice {
public:
    explicit DirectAudio(const AudioRequest& request) : card(request.card) {
        name = request.card;
        format = request.format;
        periodFrames = request.periodFrames;
    }

    // Stops at the first refusal. Each choice limits the later ones, and only the last call hands
    // the finished configuration to the card.
    bool Configure(bool mayChange) {
        return card.isOpen && card.ChooseLayout(format.planar, mayChange) &&
               card.ChooseType(format.type, mayChange) && card.ChooseChannelsAndRate(format, mayChange) &&
               card.ChoosePeriod(periodFrames) && snd_pcm_hw_params(card.pcm, card.possible) == 0;
    }

    void Start(Pull pull) override {
        thread = std::jthread([this, pull = std::move(pull)](std::stop_token stop) { Run(stop, pull); });
    }
    int64_t HeardFrames() const override { return clock.HeardFrames(format.sampleRate); }
    bool IsLost() const override { return isLost; }

private:
    // In each round it waits until the card has room, pulls a period if the last one is used up,
    // writes what fits and tells the clock.
    void Run(std::stop_token stop, const Pull& pull) {
        constexpr int LongestWait = 2000; // ms
        SetCurrentThreadPriority(2);
        // 441 stereo frames of Float need 441 * 2 * 4 = 3528 bytes.
        bytes.resize(size_t(periodFrames * format.channels * SampleBytes(format.type)));
        int64_t pulled = 0;
        // Starts as if a whole period had been written, so that the first round pulls.
        int written = periodFrames; // frames of the last pull that the card has taken
        while (!stop.stop_requested() && !isLost) {
            const int state = snd_pcm_wait(card.pcm, LongestWait);
            if (state < 0) Recover(state);
            // Zero means that the wait timed out. The loop then looks at the stop request again,
            // so closing the device can take up to two seconds if the card stands still.
            if (state <= 0) continue;
            // The buffer is refilled only when the card has taken all of it. If it took 300 of 441
            // frames, the next round goes on at frame 300 with the other 141.
            if (written == periodFrames) {
                pull(SilentBlock(format, bytes.data(), periodFrames));
                pulled += periodFrames;
                written = 0;
            }
            written += WriteFrom(written);
            snd_pcm_sframes_t delay = 0;
            // Not heard yet are the frames inside the card and those still in the buffer: a delay
            // of 600 with 300 of 441 written makes 741.
            if (snd_pcm_delay(card.pcm, &delay) == 0) clock.Tell(pulled, delay + periodFrames - written);
        }
    }

    // Returns the number of frames that the card took.
    int WriteFrom(int frame) {
        const int sample = SampleBytes(format.type);
        const auto left = snd_pcm_uframes_t(periodFrames - frame);
        planes.clear();
        // In the planar layout the channels lie one after another, a whole period each. Channel 1
        // at frame 300 of 441 with four bytes per sample starts at byte (441 + 300) * 4 = 2964.
        // For interleaved samples the loop does not run.
        for (int channel = 0; format.planar && channel < format.channels; ++channel)
            planes.push_back(bytes.data() + (channel * periodFrames + frame) * sample);
        const snd_pcm_sframes_t taken =
            format.planar ? snd_pcm_writen(card.pcm, planes.data(), left)
                          : snd_pcm_writei(card.pcm, bytes.data() + frame * format.channels * sample, left);
        // -EAGAIN only means that there is no room at the moment. After any error the result is 0,
        // so the same frames are offered again in the next round.
        if (taken < 0 && taken != -EAGAIN) Recover(int(taken));
        return std::max(int(taken), 0);
    }

    // Lets the card continue after an underrun, or after the machine slept.
    void Recover(int error) {
        constexpr int Quietly = 1;
        // An error that ALSA cannot recover from ends the loop in Run, and IsLost reports it to
        // other threads.
        if (snd_pcm_recover(card.pcm, error, Quietly) < 0) isLost = true;
    }

    Card card;
    std::vector<uint8_t> bytes;
    // A member rather than a local, so that its memory is reused from one write to the next.
    std::vector<void*> planes;
    AudioClock clock;
    std::atomic<bool> isLost = false;
    // Declared last and so destroyed first: its destructor requests the stop and joins, while the
    // card, the buffers and the clock that Run uses still exist.
    std::jthread thread;
};

// The outputs of the cards as the system names them; if it lists none, the first output of each card.
std::vector<std::string> CardNames() {
    std::vector<std::string> names;
    void** hints = nullptr;
    if (snd_device_name_hint(-1, "pcm", &hints) == 0) {
        for (void** hint = hints; *hint; ++hint) {
            // ALSA allocates the name for the caller, who has to release it with `free`.
            const std::unique_ptr<char, decltype(&std::free)> name(snd_device_name_get_hint(*hint, "NAME"),
                                                                   std::free);
            // The prefix admits names such as "hw:0" and leaves out converting ones such as
            // "plughw:0".
            if (name && std::string_view(name.get()).starts_with("hw")) names.push_back(name.get());
        }
        snd_device_name_free_hint(hints);
    }
    if (!names.empty()) return names;
    // -1 asks for the first card, and ALSA sets -1 again after the last one, which ends the loop.
    for (int card = -1; snd_card_next(&card) == 0 && card >= 0;)
        names.push_back("hw:" + std::to_string(card));
    return names;
}

} // namespace

std::unique_ptr<AudioDevice> OpenDirectAudio(const AudioRequest& request) {
    auto device = std::make_unique<DirectAudio>(request);
    // If the configuration is refused, `device` is destroyed on return, which closes the card
    // again.
    return device->Configure(request.takesOwnFormat) ? std::move(device) : nullptr;
}

std::vector<AudioCard> ListDirectCards() {
    std::vector<AudioCard> cards;
    for (const std::string& name : CardNames()) {
        // Opened just for the questions below and closed at the end of each round. A card in use
        // fails to open and so is left out.
        const Card card(name);
        snd_pcm_uframes_t least = 0, most = 0;
        if (!card.isOpen || snd_pcm_hw_params_get_period_size_min(card.possible, &least, nullptr) != 0 ||
            snd_pcm_hw_params_get_period_size_max(card.possible, &most, nullptr) != 0)
            continue;
        // `most` is limited first because it bounds `least`, and both then fit into an int. A card
        // whose shortest period is 1024 gets 1024 as the preferred one instead of 512.
        most = std::clamp<snd_pcm_uframes_t>(most, 1, LongestPeriod);
        least = std::clamp<snd_pcm_uframes_t>(least, 1, most);
        cards.push_back({name, int(least), int(most), std::clamp(PreferredPeriod, int(least), int(most))});
    }
    return cards;
}

} // namespace Platform

#include "platform/audio/MidiSynth.h"

#include <fluidsynth.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <string>

namespace Platform {
namespace {

using namespace std::string_view_literals;

constexpr double Gain = 0.8;       // makes a piece about as loud as recorded music
constexpr int HighestRate = 96000; // for higher rates each frame is repeated

struct Deleter {
    void operator()(fluid_settings_t* settings) const { delete_fluid_settings(settings); }
    void operator()(fluid_synth_t* synth) const { delete_fluid_synth(synth); }
};

std::unique_ptr<fluid_settings_t, Deleter> MakeSettings() {
    for (const int level : {FLUID_PANIC, FLUID_ERR, FLUID_WARN, FLUID_INFO, FLUID_DBG})
        fluid_set_log_function(level, nullptr, nullptr);
    return std::unique_ptr<fluid_settings_t, Deleter>(new_fluid_settings());
}

// The default sound font of FluidSynth's settings, else one from the usual places of distributions.
std::string FindSoundFont(fluid_settings_t* settings) {
    if (!settings) return {};
    char* standard = nullptr;
    fluid_settings_dupstr(settings, "synth.default-soundfont", &standard);
    const std::string chosen = standard ? standard : "";
    fluid_free(standard);
    for (const std::string& path : {chosen, std::string("/usr/share/sounds/sf2/default-GM.sf2"),
                                    std::string("/usr/share/sounds/sf3/default-GM.sf3"),
                                    std::string("/usr/share/sounds/sf2/TimGM6mb.sf2"),
                                    std::string("/usr/share/soundfonts/default.sf2")}) {
        std::error_code missing;
        if (std::filesystem::is_regular_file(path, missing)) return path;
    }
    return {};
}

// How the messages begin by which GS, XG and General MIDI pieces reset the synthesiser.
constexpr std::string_view Resets[] = {"\x41\x10\x42\x12\x40\0\x7F"sv, "\x43\x10\x4C\0\0\x7E"sv,
                                       "\x7E\x7F\x09"sv};

// When FluidSynth before 2.4.4 loads instruments one by one, many notes end with a piece of another sample.
// Large fonts take too long as a whole, and compressed ones sound the same either way.
bool LoadsByInstrument(const std::string& font) {
    constexpr uintmax_t LargestWhole = 32 << 20; // bytes
    std::error_code unknown;
    return std::filesystem::canonical(font, unknown).extension() == ".sf3" ||
           std::filesystem::file_size(font, unknown) > LargestWhole;
}

constexpr int DrumChannel = 9, BankSelect = 0, Variation = 32, DrumKits = 127; // XG's bank of drum kits

// FluidSynth 2.4 looks for a new drum part's kit in the bank that its channel had, and finds a piano. By the
// rules of GS, choosing the bank anew leads to the drums; by those of XG, a variation that no font has does.
void ChangeProgram(fluid_synth_t* synth, int channel, int program) {
    constexpr int FirstDrumKits = 120;
    int bank = DrumKits;
    if (channel != DrumChannel) fluid_synth_get_cc(synth, channel, BankSelect, &bank);
    fluid_synth_cc(synth, channel, BankSelect, bank);
    fluid_synth_cc(synth, channel, Variation, bank >= FirstDrumKits ? DrumKits : 0);
    fluid_synth_program_change(synth, channel, program);
}

} // namespace

struct MidiSynth::State {
    std::unique_ptr<fluid_settings_t, Deleter> settings;
    std::unique_ptr<fluid_synth_t, Deleter> synth;
    int font = FLUID_FAILED;
    int repeats = 1, repeatsLeft = 0;
    std::array<float, 2> repeated{};
    std::array<float, 2 * 2048> tail{}; // of what sounded before a reset
    size_t tailHeard = tail.size();

    void Render(std::span<float> out) {
        fluid_synth_write_float(synth.get(), int(out.size() / 2), out.data(), 0, 2, out.data(), 1, 2);
        for (size_t i = 0; i < out.size() && tailHeard < tail.size(); ++i) out[i] += tail[tailHeard++];
    }

    // A reset ends all echo at once, with a click. So everything fades before it, but not for each of many.
    void FadeOut() {
        if (tailHeard < tail.size()) return;
        auto next = tail;
        Render(next);
        for (size_t i = 0; i < next.size(); ++i) tail[i] = next[i] * (1 - float(i) / float(next.size()));
        fluid_synth_all_sounds_off(synth.get(), -1);
        Render(std::span(next).first(2 * 64)); // or the reset would bring the notes back
        fluid_synth_system_reset(synth.get());
        Render(std::span(next).first(2 * 64)); // what the echo's filters hold would click
        tailHeard = 0;
    }
};

MidiSynth::MidiSynth(std::unique_ptr<State> made) : state(std::move(made)) {}
MidiSynth::~MidiSynth() = default;

std::string MidiSynth::SoundFont() { return FindSoundFont(MakeSettings().get()); }

std::unique_ptr<MidiSynth> MidiSynth::Open(int sampleRate) {
    auto state = std::make_unique<State>();
    state->settings = MakeSettings();
    fluid_settings_t* settings = state->settings.get();
    const std::string font = FindSoundFont(settings);
    if (font.empty()) return nullptr;
    state->repeats = (sampleRate + HighestRate - 1) / HighestRate;
    fluid_settings_setnum(settings, "synth.sample-rate", double(sampleRate) / state->repeats);
    fluid_settings_setnum(settings, "synth.gain", Gain);
    fluid_settings_setint(settings, "synth.device-id", 16); // pieces address their GS and XG messages to it
    fluid_settings_setint(settings, "synth.dynamic-sample-loading", LoadsByInstrument(font));
    state->synth.reset(new_fluid_synth(settings));
    if (state->synth) state->font = fluid_synth_sfload(state->synth.get(), font.c_str(), 1);
    if (state->font == FLUID_FAILED) return nullptr;
    std::unique_ptr<MidiSynth> opened(new MidiSynth(std::move(state)));
    for (const int bank : {0, DrumBank}) opened->LoadInstrument(bank, 0); // what each reset chooses
    return opened;
}

void MidiSynth::LoadInstrument(int bank, int program) {
    fluid_synth_pin_preset(state->synth.get(), state->font, bank, program);
}

void MidiSynth::Send(std::span<const uint8_t> message) {
    if (message.empty()) return;
    fluid_synth_t* synth = state->synth.get();
    const int channel = message[0] & 15;
    const int first = message.size() > 1 ? message[1] & 0x7F : 0;
    int second = message.size() > 2 ? message[2] & 0x7F : 0;
    switch (message[0] & 0xF0) {
    case 0x80: fluid_synth_noteoff(synth, channel, first); break;
    case 0x90: fluid_synth_noteon(synth, channel, first, second); break;
    case 0xA0: fluid_synth_key_pressure(synth, channel, first, second); break;
    case 0xB0:
        if (first == Variation) break; // XG's; under these numbers, fonts have other instruments
        // Many XG pieces choose bank 0 for their drums, and mean drums all the same.
        if (channel == DrumChannel && first == BankSelect) second = DrumKits;
        fluid_synth_cc(synth, channel, first, second);
        break;
    case 0xC0: ChangeProgram(synth, channel, first); break;
    case 0xD0: fluid_synth_channel_pressure(synth, channel, first); break;
    case 0xE0: fluid_synth_pitch_bend(synth, channel, second << 7 | first); break;
    default:
        if (message[0] != 0xF0 || message.back() != 0xF7) break;
        const std::string_view content(reinterpret_cast<const char*>(message.data()) + 1, message.size() - 2);
        if (std::ranges::any_of(Resets, [&](auto reset) { return content.starts_with(reset); }))
            state->FadeOut();
        int isKnown = 0;
        fluid_synth_sysex(synth, content.data(), int(content.size()), nullptr, nullptr, &isKnown, 0);
        for (int part = 0; isKnown && part < 16; ++part) { // it may have made one a drum part
            int font = 0, bank = 0, program = 0;
            fluid_synth_get_program(synth, part, &font, &bank, &program);
            ChangeProgram(synth, part, program);
        }
    }
}

void MidiSynth::Reset() {
    // A GS reset. FluidSynth's own would keep the rules of a piece that chose others, such as XG.
    Send(std::array<uint8_t, 11>{0xF0, 0x41, 0x10, 0x42, 0x12, 0x40, 0, 0x7F, 0, 0x41, 0xF7});
    std::array<float, 8192> echo; // not heard: half a second in which notes and reverb fade
    for (int i = 0; i < 5; ++i) state->Render(echo);
}

void MidiSynth::Render(std::span<float> interleaved) {
    if (state->repeats == 1) return state->Render(interleaved);
    for (size_t i = 0; i + 1 < interleaved.size(); i += 2) {
        if (state->repeatsLeft == 0) {
            state->Render(state->repeated);
            state->repeatsLeft = state->repeats;
        }
        --state->repeatsLeft;
        std::ranges::copy(state->repeated, &interleaved[i]);
    }
}

} // namespace Platform

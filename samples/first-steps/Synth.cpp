/*
 * Turns tunes written as text into stereo samples and saves them as Ogg files. The text becomes
 * notes and chords with times in seconds, `Orchestra` computes and mixes their voices, and then an
 * echo is added and the peak set. `Render` makes music that loops, `Jingle` a sound that plays
 * once, and `Waves` a looping noise of the sea without any notes. Positions and lengths of loops
 * count frames, that is, pairs of a left and a right sample.
 */
#include "samples/first-steps/Synth.h"

#include "authoring/SoundWriter.h"
#include "samples/first-steps/Painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <map>
#include <sstream>
#include <tuple>

namespace FirstSteps {
namespace {

constexpr float Turn = 6.2831853f;
// Left and right samples alternate in a mix, so frame i lies at 2 * i and 2 * i + 1.
constexpr int BarEighths = 8, Channels = 2;

struct Note {
    float start, length; // seconds
    int pitch;           // 69: the a of 440 Hz
};

// The MIDI pitch of a name like "f#5". Without an octave, as in "F#", the half tones above C.
int PitchOf(const std::string& name) {
    constexpr int Steps[] = {9, 11, 0, 2, 4, 5, 7}; // a to g
    const char letter = char(std::tolower(name[0]));
    // The name must begin with a letter from a to g, as the letter is the index. "f#5" gives 5 + 1
    // + 12 * 6 = 78, and "a4" gives 9 + 12 * 5 = 69.
    int pitch = Steps[letter - 'a'];
    size_t at = 1;
    for (; at < name.size() && (name[at] == '#' || name[at] == 'b'); ++at) pitch += name[at] == '#' ? 1 : -1;
    return pitch + 12 * (at < name.size() && std::isdigit(name[at]) ? name[at] - '0' + 1 : 0);
}

// A length after a slash counts eighths and holds until the next slash; a dot is a rest. With an
// eighth of 0.25 s, "a4/2 b4 ./1 c5" puts a4 at 0 and b4 at 0.5, both 0.5 s long, rests at 1.0 and
// puts c5 at 1.25 for 0.25 s.
std::vector<Note> ReadNotes(std::string text, float eighth) {
    std::vector<Note> notes;
    std::ranges::replace(text, '|', ' '); // bar lines only help the reader
    std::istringstream words(text);
    std::string word;
    float time = 0, length = eighth;
    while (words >> word) {
        if (const size_t slash = word.find('/'); slash != std::string::npos) {
            length = eighth * std::strtof(word.c_str() + slash + 1, nullptr);
            word.resize(slash);
        }
        if (word != ".") notes.push_back({time, length, PitchOf(word)});
        time += length;
    }
    return notes;
}

struct Chord {
    float start, length;
    std::array<int, 3> pitches; // the lowest one lies in octave 3
};

// Each word is a bar, which the chords joined by "+" share equally: in "Am+F" both last four
// eighths. A final "m" lowers the third by a half tone, so "Am" becomes 57, 60 and 64.
std::vector<Chord> ReadChords(const std::string& text, float eighth) {
    std::vector<Chord> chords;
    std::istringstream bars(text);
    std::string bar;
    float time = 0;
    while (bars >> bar) {
        const float length = eighth * BarEighths / float(1 + std::count(bar.begin(), bar.end(), '+'));
        std::istringstream names(bar);
        for (std::string name; std::getline(names, name, '+'); time += length) {
            const bool minor = name.back() == 'm';
            if (minor) name.pop_back();
            const int root = PitchOf(name) + 48;
            chords.push_back({time, length, {root, root + (minor ? 3 : 4), root + 7}});
        }
    }
    return chords;
}

// A ramp from 0 to 1 that stays 0 for negative t. Thus `1 - Rise(t - length, r)` holds a note at
// full strength until its end and then fades it over r seconds.
float Rise(float t, float length) { return std::clamp(t / length, 0.0f, 1.0f); }

float Hiss(int sample, int seed) { return 2 * Noise(sample, 0, seed) - 1; }

// The value of one voice, `sample` samples after the start of the note.
float Voiced(Voice voice, const Note& note, int sample) {
    // Twelve half tones double the frequency: 69 gives 440 Hz and 81 gives 880 Hz.
    const float t = float(sample) / SampleRate, pitch = 440 * std::exp2(float(note.pitch - 69) / 12),
                phase = Turn * pitch * t;
    const float release = 1 - Rise(t - note.length, 0.12f);
    switch (voice) {
    case Voice::Harp:
        return Rise(t, 0.003f) * 0.5f *
               (std::sin(phase) * std::exp(-2.6f * t) + 0.45f * std::sin(2 * phase) * std::exp(-4.5f * t) +
                0.2f * std::sin(3 * phase) * std::exp(-8 * t) +
                0.1f * std::sin(5 * phase) * std::exp(-16 * t));
    case Voice::Bell:
        // The upper partials aren't whole multiples of the pitch, which gives the sound its
        // metallic ring.
        return Rise(t, 0.002f) * 0.4f *
               (std::sin(phase) * std::exp(-2 * t) + 0.5f * std::sin(2.756f * phase) * std::exp(-5 * t) +
                0.25f * std::sin(5.404f * phase) * std::exp(-11 * t));
    case Voice::Flute: {
        // A vibrato of 5.2 Hz that sets in after 0.18 s. Dividing by its rate makes the pitch sway
        // by 1.1 percent whatever the note, about 4.8 Hz either way at 440 Hz.
        const float sway = 0.011f * Rise(t - 0.18f, 0.3f) * std::sin(Turn * 5.2f * t) * pitch / 5.2f;
        const float breath = 0.035f * Hiss(sample, note.pitch) * std::exp(-9 * t);
        return release * Rise(t, 0.045f) *
               (0.42f * std::sin(phase + sway) + 0.1f * std::sin(2 * (phase + sway)) +
                0.05f * std::sin(3 * (phase + sway)) + breath);
    }
    case Voice::Strings: {
        float sum = 0;
        // Three copies slightly out of tune beat against one another and sound like several
        // players.
        for (const float detune : {0.9965f, 1.0f, 1.0038f})
            for (int partial = 1; partial <= 6; ++partial)
                sum += std::sin(phase * detune * float(partial)) / float(partial * partial) *
                       (partial % 2 ? 1 : 0.8f);
        return 0.14f * sum * Rise(t, 0.35f) * (1 - Rise(t - note.length, 0.5f));
    }
    case Voice::Bass:
        return release * Rise(t, 0.008f) * 0.6f * std::exp(-1.5f * t) *
               (std::sin(phase) + 0.35f * std::sin(2 * phase) + 0.12f * std::sin(3 * phase));
    // The difference of neighbouring noise samples weakens the low frequencies and leaves a bright
    // hiss.
    case Voice::Shaker: return 0.16f * (Hiss(sample, 3) - Hiss(sample - 1, 3)) * std::exp(-42 * t);
    case Voice::Drum:
        // The frequency is the slope of this phase: it starts near 48 + 2.6 * 26 = 115.6 Hz and
        // drops quickly to 48 Hz. The note's pitch plays no part.
        return 0.8f * std::sin(Turn * (48 * t + 2.6f * (1 - std::exp(-26 * t)))) * std::exp(-9 * t);
    }
    return 0;
}

// For harp, bell, drum and shaker this is the whole duration; for the others it is added to the
// note's length. There it must cover the fade in `Voiced`, 0.5 s for strings and 0.12 s for flute
// and bass, or the end is cut short.
float RingTime(Voice voice) {
    switch (voice) {
    case Voice::Harp: return 1.8f;
    case Voice::Bell: return 2.4f;
    case Voice::Strings: return 0.5f;
    case Voice::Shaker: return 0.12f;
    case Voice::Drum: return 0.5f;
    default: return 0.12f;
    }
}

// Mixes all voices. A note that comes again is computed only once.
class Orchestra {
public:
    explicit Orchestra(float seconds) : mix(size_t(seconds * SampleRate) * Channels) {}

    // `side` runs from -1, left, to 1, right, and must stay within that range for the square
    // roots. The squares of both gains add up to the square of `volume`, so a voice keeps its
    // power wherever it stands. Whatever would pass the end of the mix is dropped.
    void Play(Voice voice, const Note& note, float volume, float side) {
        const std::vector<float>& played = Played(voice, note);
        const size_t first = size_t(note.start * SampleRate);
        const float left = volume * std::sqrt(0.5f * (1 - side)),
                    right = volume * std::sqrt(0.5f * (1 + side));
        for (size_t i = 0; i < played.size() && first + i < mix.size() / Channels; ++i) {
            mix[Channels * (first + i)] += left * played[i];
            mix[Channels * (first + i) + 1] += right * played[i];
        }
    }

    std::vector<float> mix;

private:
    const std::vector<float>& Played(Voice voice, const Note& note) {
        const bool rings =
            voice == Voice::Harp || voice == Voice::Bell || voice == Voice::Drum || voice == Voice::Shaker;
        const int length = int((rings ? RingTime(voice) : note.length + RingTime(voice)) * SampleRate);
        // The key holds what shapes the sound: voice, pitch and duration in samples. The start is
        // missing because it only decides where `Play` adds the samples. An empty entry means not
        // yet computed, and references to entries stay valid as the map grows.
        std::vector<float>& samples = notes[{voice, note.pitch, length}];
        if (!samples.empty()) return samples;
        // The last 800 samples fade out in a straight line, so that a voice still ringing doesn't
        // stop with a click.
        for (int i = 0; i < length; ++i)
            samples.push_back(std::min(1.0f, float(length - i) / 800) * Voiced(voice, note, i));
        return samples;
    }

    std::map<std::tuple<Voice, int, int>, std::vector<float>> notes;
};

// The echo of a room: four delay lines with feedback, crossed between left and right.
void AddEcho(std::vector<float>& mix, float amount) {
    // The delays have no common factor, so their repeats seldom fall together and no single tone
    // stands out.
    constexpr std::array<int, 4> Delays = {1687, 2053, 2549, 3001};
    std::array<std::vector<float>, 4> lines;
    for (size_t i = 0; i < lines.size(); ++i) lines[i].resize(size_t(Delays[i]));
    std::array<float, 4> dull{};
    for (size_t i = 0; i < mix.size() / Channels; ++i) {
        float wet[2] = {0, 0};
        for (size_t k = 0; k < lines.size(); ++k) {
            // Each line is a ring: the cell holds what was written one full delay ago, so it must
            // be read before it is overwritten below.
            float& cell = lines[k][i % lines[k].size()];
            // A low-pass filter, which makes each repeat duller than the one before. With the
            // factor 0.8 below, the feedback stays under 1 and dies away.
            dull[k] += 0.45f * (cell - dull[k]);
            wet[k % 2] += cell;
            cell = mix[2 * i + k % 2] + 0.8f * dull[k];
        }
        // The echo is added only after the four lines have read the dry sound of this frame.
        mix[2 * i] += amount * wet[0];
        mix[2 * i + 1] += amount * wet[1];
    }
}

void Level(std::vector<float>& mix, float loudest) {
    // The tiny start value keeps silence from causing a division by zero.
    float peak = 1e-6f;
    for (const float value : mix) peak = std::max(peak, std::abs(value));
    for (float& value : mix) value *= loudest / peak;
}

} // namespace

Recording Render(const Tune& tune) {
    constexpr float Ring = 3; // seconds until everything from before has died away
    // `beats` counts quarter notes per minute: 120 makes an eighth 0.25 s long.
    const float eighth = 30.0f / float(tune.beats);
    const std::vector<Chord> chords = ReadChords(tune.chords, eighth);
    // The chords alone set the length of the loop, so there must be at least one.
    const float period = chords.back().start + chords.back().length;

    Orchestra orchestra(period + Ring);
    // Everything is played twice, one period apart. The loop begins 3 s into the first pass and
    // ends 3 s into the second, where the same notes sound and the tails of the first pass have
    // faded. The longest ring is 2.4 s, so a longer one needs a larger `Ring`.
    const auto play = [&](Voice voice, Note note, float volume, float side) {
        for (int pass = 0; pass < 2; ++pass, note.start += period) orchestra.Play(voice, note, volume, side);
    };
    for (const Line& line : tune.lines)
        for (Note note : ReadNotes(line.notes, eighth)) {
            note.pitch += line.transpose;
            play(line.voice, note, line.volume, line.side);
        }
    for (const Chord& chord : chords) {
        const auto [root, third, fifth] = chord.pitches;
        const std::array<int, 8> broken = {root,       fifth,      root + 12, third + 12,
                                           fifth + 12, third + 12, root + 12, fifth};
        // Rounded, because the division may give slightly less than a whole number, and cutting it
        // off would lose an eighth.
        const int eighths = int(std::lround(chord.length / eighth));
        for (int i = 0; i < eighths; ++i) {
            const float start = chord.start + float(i) * eighth;
            if (tune.harp > 0)
                play(Voice::Harp, {start, eighth, broken[size_t(i) % 8] + 12},
                     tune.harp * (i % 4 ? 0.34f : 0.44f), i % 2 ? 0.35f : -0.35f);
            if (tune.shaker > 0)
                play(Voice::Shaker, {start, eighth, 60}, tune.shaker * (i % 2 ? 1.0f : 0.45f), 0.2f);
            if (tune.shaker > 0 && i % 4 == 0) play(Voice::Drum, {start, eighth, 60}, tune.shaker * 0.5f, 0);
            // The bass plays the root on the first eighth of a chord and the fifth on the fifth
            // one, both an octave lower.
            if (tune.bass > 0 && i % 4 == 0)
                play(Voice::Bass, {start, eighth * 3.4f, (i % 8 ? fifth : root) - 12}, tune.bass, 0);
        }
        if (tune.strings > 0)
            for (const int pitch : {root, fifth, third + 12})
                play(Voice::Strings, {chord.start, chord.length, pitch}, tune.strings,
                     pitch == root ? -0.4f : 0.4f);
    }
    // The echo can raise the peak, so the level is set after it.
    AddEcho(orchestra.mix, tune.echo);
    Level(orchestra.mix, 0.82f);
    Recording sound{.samples = std::move(orchestra.mix)};
    sound.loopStart = int(Ring * SampleRate);
    sound.loopLength = int(sound.samples.size() / Channels) - sound.loopStart;
    return sound;
}

Recording Jingle(int beats, std::vector<Line> lines, float echo) {
    const float eighth = 30.0f / float(beats);
    float end = 0;
    // The notes are read once just to find the latest end, as the mix can't grow afterwards. The
    // extra 0.25 s leaves some room for the echo.
    for (const Line& line : lines)
        for (const Note& note : ReadNotes(line.notes, eighth))
            end = std::max(end, note.start + note.length + RingTime(line.voice));
    Orchestra orchestra(end + 0.25f);
    for (const Line& line : lines)
        for (Note note : ReadNotes(line.notes, eighth)) {
            note.pitch += line.transpose;
            orchestra.Play(line.voice, note, line.volume, line.side);
        }
    AddEcho(orchestra.mix, echo);
    Level(orchestra.mix, 0.8f);
    return {.samples = std::move(orchestra.mix)};
}

Recording Waves() {
    constexpr int Length = 12 * SampleRate;
    Recording sound;
    sound.samples.resize(size_t(Length) * Channels);
    for (int side = 0; side < Channels; ++side) {
        // The filters' state lives outside the passes: the first pass only brings it to where the
        // loop ends, and the second overwrites the samples.
        float low = 0, lower = 0;
        for (int pass = 0; pass < 2; ++pass) // the second begins as the first ended, so it loops smoothly
            for (int i = 0; i < Length; ++i) {
                const float t = float(i) / Length;
                // `count` must be whole, so that a swell has the same height at both ends of the
                // loop. Squaring narrows the crests and lengthens the calm between them.
                const auto swell = [&](float count, float shift) {
                    return std::pow(0.5f - 0.5f * std::cos(Turn * (count * t + shift)), 2.0f);
                };
                const float wave = 0.25f + 0.75f * swell(2, 0.12f * float(side)) + 0.35f * swell(3, 0.4f);
                // A higher wave lets more of the high frequencies through, so the surf grows
                // brighter as well as louder.
                low += (0.04f + 0.16f * wave) * (Hiss(i, 90 + side) - low);
                lower += 0.3f * (low - lower);
                sound.samples[size_t(Channels * i + side)] = wave * lower;
            }
    }
    Level(sound.samples, 0.5f);
    sound.loopLength = Length;
    return sound;
}

bool SaveSound(const std::string& path, const Recording& sound) {
    Authoring::Sound written{.channels = Channels, .sampleRate = SampleRate, .samples = {}};
    for (const float value : sound.samples)
        written.samples.push_back(int16_t(std::lround(32767 * std::clamp(value, -1.0f, 1.0f))));
    // Only a sound with a loop length gets the tags, which count frames.
    std::map<std::string, std::string> tags;
    if (sound.loopLength > 0)
        tags = {{"LOOPSTART", std::to_string(sound.loopStart)},
                {"LOOPLENGTH", std::to_string(sound.loopLength)}};
    const Authoring::FileBytes bytes = Authoring::EncodeSound("ogg", "libvorbis", written, tags);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    // Closing writes out what is still buffered, so the check below also notices a failure there.
    file.close();
    return !bytes.empty() && file.good();
}

} // namespace FirstSteps

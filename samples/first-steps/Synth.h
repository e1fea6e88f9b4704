// Turns notes into sound. A tune is written as a person would hum it: chords, one a bar, and lines of notes.
#pragma once

#include <string>
#include <vector>

namespace FirstSteps {

// Interleaved stereo.
struct Recording {
    std::vector<float> samples;
    int loopStart = 0, loopLength = 0; // in frames; a length of 0: no loop
};
constexpr int SampleRate = 44100;

enum class Voice { Harp, Flute, Bell, Strings, Bass, Shaker, Drum };

struct Line {
    Voice voice;
    // Notes like "g4 c5 e5/2 ./4". The number behind "/" is the length in eighths, and holds for all notes
    // until the next such number. "." is a rest.
    std::string notes;
    float volume = 1, side = 0; // -1 left, 1 right
    int transpose = 0;          // half tones
};

struct Tune {
    int beats = 100;    // per minute
    std::string chords; // "C Am F G", a bar each; "F+G" share one
    std::vector<Line> lines;
    float harp = 0.5f, strings = 0, bass = 0.6f, shaker = 0; // volumes of what follows the chords
    float echo = 0.25f;
};

Recording Render(const Tune& tune);                                       // loops
Recording Jingle(int beats, std::vector<Line> lines, float echo = 0.25f); // plays once
Recording Waves();                                                        // the sound of the sea; loops

// An Ogg Vorbis file with tags for the loop.
bool SaveSound(const std::string& path, const Recording& sound);

} // namespace FirstSteps

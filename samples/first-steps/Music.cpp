// The tunes and noises of the game.
#include "samples/first-steps/Game.h"
#include "samples/first-steps/Synth.h"

#include <future>

namespace FirstSteps {
namespace {

// Sung by a flute in the village, and by everybody at the end.
const std::string VillageMelody =
    "g4/1 c5 e5/2 d5/1 c5 e5/2 | a4/1 c5 e5/2 d5/1 c5 a4/2 | f4/1 a4 c5/2 d5/1 c5 a4/2 | b4/2 d5 g4/4 |"
    "g4/1 c5 e5/2 g5/1 e5 c5/2 | a5/2 g5/1 e5 c5/2 e5 | f5/2 e5/1 d5 b4/2 d5 | c5/6 ./2 |"
    "a5/3 g5/1 f5/2 a5 | g5/3 f5/1 d5/2 g5 | e5/2 g5 b5 g5 | a5/4 e5/2 c5 |"
    "f5/2 e5/1 d5 c5/2 a4 | b4/2 d5 g5 f5 | e5/2 d5/1 c5 d5/2 e5 | d5/4 g4";
// One entry for each of the melody's sixteen bars, each of which adds up to 8 steps; "F+G" puts
// two chords into the seventh. A change to the number of bars has to be made in both strings.
const std::string VillageChords = "C Am F G C Am F+G C F G Em Am F G C G";

Recording TitleTune() {
    // Eight chords for eight bars of 8 steps, as in "f#5/3 e5/1 d5/4". A note without a length
    // keeps the one before it, so "b4/4 d5" also fills a bar. Fields can be left out here, but
    // those named must stay in the order of their declaration.
    return Render({.beats = 84,
                   .chords = "D A Bm G D A G A",
                   .lines = {{Voice::Bell,
                              "f#5/3 e5/1 d5/4 | e5/3 c#5/1 a4/4 | d5/3 e5/1 f#5/2 d5 | b4/4 d5 |"
                              "a5/3 g5/1 f#5/4 | e5/2 f#5 e5 c#5 | b4/2 d5 g5 f#5 | e5/8",
                              0.8f}},
                   .harp = 0.5f,
                   .strings = 0.32f,
                   .bass = 0.35f,
                   .echo = 0.36f});
}
Recording VillageTune() {
    return Render({.beats = 112,
                   .chords = VillageChords,
                   .lines = {{Voice::Flute, VillageMelody, 0.62f, 0.1f}},
                   .harp = 0.5f,
                   .strings = 0.1f,
                   .bass = 0.45f,
                   .shaker = 0.3f,
                   .echo = 0.2f});
}
Recording SkyTune() {
    return Render({.beats = 72,
                   .chords = "Am F C G Am F Dm E",
                   .lines = {{Voice::Bell,
                              "e5/2 a5 c6/4 | b5/2 a5 f5/4 | g5/2 e5 c5/4 | d5/6 ./2 |"
                              "e5/2 a5 c6 e6 | d6/2 c6 a5/4 | f5/2 a5 d6 c6 | b5/4 g#5",
                              0.7f}},
                   .harp = 0.42f,
                   .strings = 0.4f,
                   .bass = 0.25f,
                   .echo = 0.5f});
}
// Three voices share one melody string, so an edit to it changes this tune and the village's
// alike. The bell and the strings differ from the flute by 12 and -12 in the last field.
Recording HomeTune() {
    return Render({.beats = 92,
                   .chords = VillageChords,
                   .lines = {{Voice::Flute, VillageMelody, 0.5f, -0.3f},
                             {Voice::Bell, VillageMelody, 0.34f, 0.4f, 12},
                             {Voice::Strings, VillageMelody, 0.5f, 0, -12}},
                   .harp = 0.5f,
                   .strings = 0.3f,
                   .bass = 0.5f,
                   .shaker = 0.12f,
                   .echo = 0.34f});
}

using Make = Recording (*)();
// In the order of `SongNumber`.
const std::vector<std::pair<const char*, Make>> Songs = {
    {"Title", TitleTune}, {"Village", VillageTune}, {"Sky", SkyTune}, {"Home", HomeTune}};

// The names become both the rows of the game's table and the file names, through Rows and
// SaveSounds. The lambdas must not capture anything, or they would no longer convert to the plain
// function pointer Make.
const std::vector<std::pair<const char*, Make>> Effects = {
    // in the order of `EffectNumber`
    {"Cursor",
     [] {
         return Jingle(240, {{Voice::Harp, "e6/1", 0.5f}}, 0.1f);
     }},
    {"Decide",
     [] {
         return Jingle(300, {{Voice::Bell, "c6/1 g6/2", 0.8f}}, 0.2f);
     }},
    {"Cancel",
     [] {
         return Jingle(300, {{Voice::Harp, "e5/1 c5/2"}}, 0.1f);
     }},
    {"MoonChime",
     [] {
         // This chime and the next two ring a, c and e, with the harp an octave below the bell, so
         // that together they make up an A minor chord.
         return Jingle(120, {{Voice::Bell, "a5/2"}, {Voice::Harp, "a4/2"}}, 0.4f);
     }},
    {"WaveChime",
     [] {
         return Jingle(120, {{Voice::Bell, "c6/2"}, {Voice::Harp, "c5/2"}}, 0.4f);
     }},
    {"SunChime",
     [] {
         return Jingle(120, {{Voice::Bell, "e6/2"}, {Voice::Harp, "e5/2"}}, 0.4f);
     }},
    {"Wrong",
     [] {
         return Jingle(200, {{Voice::Bass, "e3/2 d#3/3"}}, 0.1f);
     }},
    {"Treasure",
     [] {
         // The bell rests for 5 steps while the harp climbs through five notes, then joins its
         // last one.
         return Jingle(200, {{Voice::Harp, "c5/1 e5 g5 c6 e6 g6/3"}, {Voice::Bell, "./5 c7/3", 0.6f}}, 0.35f);
     }},
    {"Coin",
     [] {
         return Jingle(420, {{Voice::Bell, "b6/1 e7/5"}}, 0.15f);
     }},
    {"Door",
     [] {
         return Jingle(160, {{Voice::Drum, "c3/1 c3/2", 0.8f}, {Voice::Shaker, "c3/1", 0.5f}}, 0.1f);
     }},
    {"Magic",
     [] {
         // Nine single steps lead to a last note of 6, so the bell takes 15 steps; the strings
         // below it end after 12.
         return Jingle(360,
                       {{Voice::Bell, "a4/1 c5 e5 a5 c6 e6 a6 c7 e7 a7/6"}, {Voice::Strings, "a4/12", 0.6f}},
                       0.6f);
     }},
    {"Friend",
     [] {
         return Jingle(180, {{Voice::Flute, "g5/1 c6 e6/2 d6/1 g6/4"}, {Voice::Harp, "c5/2 e5 g5/4"}}, 0.3f);
     }},
    {"Meow",
     [] {
         return Jingle(220, {{Voice::Flute, "d6/0.5 f6/1 e6/0.5 c6/1"}}, 0.1f);
     }},
    {"Page",
     [] {
         return Jingle(300, {{Voice::Shaker, "c3/0.5 c3 c3/2", 1}}, 0.05f);
     }},
};

// Keeps the order of the sounds, since a sound's number is its place in the list. The folder is
// put straight before the name and so has to end with a slash.
std::vector<Authoring::Table::Row> Rows(const std::vector<std::pair<const char*, Make>>& sounds,
                                        const std::string& folder, int volume) {
    std::vector<Authoring::Table::Row> rows;
    for (const auto& [name, make] : sounds) rows.push_back({name, {folder + name + ".ogg", volume}});
    return rows;
}

} // namespace

void ListSounds(Authoring::GameWriter& game) {
    game.system[Authoring::Music].rows = Rows(Songs, "Music/", 70);
    // The waves stand in neither list, so their path is written out here and again in SaveSounds;
    // the two have to agree.
    game.system[Authoring::BackgroundSounds].rows = {{"Waves", {"Music/Waves.ogg", 45}}};
    game.system[Authoring::SoundEffects].rows = Rows(Effects, "Sounds/", 80);
}

// Renders and writes each sound in a task of its own and returns true only if all were saved. The
// folder is a plain prefix: "out/" gives "out/Music/Title.ogg", while "out" would run into the
// next name.
bool SaveSounds(const std::string& folder) {
    std::vector<std::future<bool>> jobs;
    const auto save = [&](std::string name, Make make) {
        // The task copies the folder, the name and the function, as it may still run when the call
        // to save is over. The makers run side by side, so they must not change anything they
        // share.
        jobs.push_back(
            std::async(std::launch::async, [=] { return SaveSound(folder + name + ".ogg", make()); }));
    };
    for (const auto& [name, make] : Songs) save(std::string("Music/") + name, make);
    save("Music/Waves", Waves);
    for (const auto& [name, make] : Effects) save(std::string("Sounds/") + name, make);
    bool saved = true;
    // Using &= instead of && still asks every job for its result after one has failed. An
    // exception thrown in a job comes out of get; the remaining futures then wait for their tasks
    // as they are destroyed.
    for (std::future<bool>& job : jobs) saved &= job.get();
    return saved;
}

} // namespace FirstSteps

// The smallest game that shows something, for tests that play it from its start.
#pragma once

#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "library/files/ByteWriter.h"
#include "platform/system/Files.h"

namespace ShellTests {

using Authoring::GameRecord;
using Authoring::GameRun;
using Authoring::Picture;

// Builds a one-map game in memory, with the images, sound and comparisons that tests need around
// it. SmallGame returns a writer that goes into a GameRun or writes itself to a folder. AddImages
// and WriteTone then put files into the game's folder, so they are called once it exists and
// before the game plays.
constexpr int FirstVariable = 2000000, RunsAlways = 3;

inline Picture Checkers(int width, int height, int cell, uint32_t colour) {
    Picture picture{width, height, {}};
    // The sum of cell column and cell row picks the colour: with cells of 16, x = 20 and y = 0
    // give 1 + 0, which is odd, so the pixel gets `colour`, made opaque.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.pixels.push_back((x / cell + y / cell) % 2 ? 0xFF000000 | colour : 0xFF203040);
    return picture;
}

// A field to walk on, and one script that runs in parallel.
inline Authoring::GameWriter SmallGame(Tarnel::CommandList script = {}) {
    Authoring::GameWriter game;
    game.basicData.texts.resize(13);
    game.basicData.texts[0] = "Small game";
    game.basicData.texts[7] = "hero.png";
    game.tileSets[0].fileNames[0] = "tiles.png";
    game.tileSets[0].tileFlags.resize(32 + 128);
    game.tileSets[0].tileTags.resize(32 + 128);
    game.StartAt(game.AddMap("Field", {.header = {.width = 30, .height = 20},
                                       .layers = Authoring::FilledLayers(30, 20, 5)}),
                 4, 5);
    game.commonEvents[0].condition = RunsAlways;
    game.commonEvents[0].commands = Authoring::Script(std::move(script));
    return game;
}

// The two names must stay those that SmallGame gives to its tile set and to text 7.
inline void AddImages(const GameRun& run) {
    Authoring::WritePicture(run.Folder() + "/Data/tiles.png", Checkers(256, 512, 16, 0x60A060));
    Authoring::WritePicture(run.Folder() + "/Data/hero.png", Checkers(96, 192, 8, 0xC04040));
}

inline void WriteTone(const std::string& path) {
    ReRuv::ByteWriter wave; // half a second, one channel, 16 bits
    constexpr uint32_t rate = 44100, bytes = rate;
    wave.Text("RIFF"), wave.U32(36 + bytes), wave.Text("WAVEfmt "), wave.U32(16), wave.U16(1), wave.U16(1);
    wave.U32(rate), wave.U32(rate * 2), wave.U16(2), wave.U16(16), wave.Text("data"), wave.U32(bytes);
    // The sign changes after 50 samples, so one wave takes 100 of them, which is 441 Hz at this
    // rate.
    for (uint32_t i = 0; i < bytes / 2; ++i) wave.I16(i / 50 % 2 ? 8000 : -8000);
    Platform::WriteWholeFile(path, wave.Data());
}

inline std::string ReadText(const std::string& path) {
    const std::vector<uint8_t> bytes = Platform::ReadWholeFile(path).value_or(std::vector<uint8_t>());
    return {bytes.begin(), bytes.end()};
}

inline bool Has(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// Counts the pixels that differ, except in the lowest tenth, where a replay shows its clock.
inline int Differences(const Picture& a, const Picture& b) {
    // Only the number of pixels is compared, not width and height. The -1 fails a test for 0 as
    // well as one for more than 100.
    if (a.pixels.size() != b.pixels.size()) return -1;
    int count = 0;
    // Of 640 by 480 pixels, this compares 276480, the first 432 rows.
    for (size_t i = 0; i < a.pixels.size() * 9 / 10; ++i) count += a.pixels[i] != b.pixels[i];
    return count;
}

} // namespace ShellTests

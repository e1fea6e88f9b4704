// A data file of the game in memory. The editor stores the same contents plain, scrambled, or scrambled with
// an extra block in front; here they all look alike.
#pragma once

#include "runtime/data/DataReader.h"
#include "runtime/data/Scramble.h"

#include <optional>
#include <string>
#include <vector>

namespace Tarnel {

// Where the fields of the header lie.
struct GameDataHeader {
    size_t size;
    std::array<uint8_t, 5> signaturePlaces; // of "KELV" and `letter`
    char letter;
    std::array<uint8_t, 3> seedPlaces;
    uint8_t utf8Place;
    bool mayHaveBlock;
};

constexpr GameDataHeader DatabaseHeader = {10, {1, 4, 5, 7, 8}, 'M', {0, 3, 9}, 6, true}; // tile sets, too
constexpr GameDataHeader CommonEventHeader = {10, {1, 4, 5, 7, 8}, 'C', {0, 3, 9}, 6, true};
constexpr GameDataHeader BasicDataHeader = {10, {1, 4, 5, 7, 8}, 'M', {0, 8, 6}, 9, true};
constexpr GameDataHeader MapFileHeader = {20, {10, 11, 12, 13, 14}, 'M', {0, 3, 9}, 16, false};

class DataFile {
public:
    // Nothing when there is no such file, in an archive or a folder.
    static std::optional<DataFile> Load(std::string path, const GameDataHeader& header);

    DataReader reader; // starts after the header and the block
    bool isUtf8 = false;
    std::optional<int8_t> blockKey; // first byte of the block

    std::span<const uint8_t> Bytes() const { return bytes; }

    // Compares the checksum of all that was read. When it is wrong the file is put aside and the program
    // ends.
    void Verify() const;

private:
    DataFile(std::string path, std::vector<uint8_t> bytes, const GameDataHeader& header);

    std::string path;
    std::vector<uint8_t> bytes;
    size_t headerSize;
    bool hasChecksum = false;
};

// The byte of the header that holds the checksum, in every file that has one.
constexpr size_t ChecksumPlace = 2;

std::string DataFilePath(std::string_view name); // in the data folder

// Moves a file out of the way: "a.sav" becomes "a.sav.broken", or "a.sav.brokenx" when that exists. Empty
// when it can't be moved.
std::string MoveAside(const std::string& path, std::string_view suffix);

// Tells the player why the game can't go on, and ends the program with 1.
[[noreturn]] void EndWithMessage(std::string_view caption, const std::string& text);

} // namespace Tarnel

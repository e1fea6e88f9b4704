// "Game.dat": the basic settings of a game. They are numbered; the ones below have names.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

struct BasicInfoData {
    BasicInfoData(); // the defaults

    std::vector<uint8_t> settingBytes;
    std::vector<int16_t> settingWords;
    std::vector<std::string> texts;
    int isUtf8 = -1;       // 1 when the game's texts are UTF-8, 0 when not, -1 before the first read
    bool isWhole = false;  // the file was read to its end; else some settings may still be defaults
    int codePageIndex = 1; // chooses the code page of texts that are not UTF-8

    // Settings that a game lacks read as 0 and as the empty text.
    uint8_t Byte(size_t n) const { return n < settingBytes.size() ? settingBytes[n] : 0; }
    int16_t Word(size_t n) const { return n < settingWords.size() ? settingWords[n] : 0; }
    const std::string& Text(size_t n) const;

    int ChipSize() const { return Byte(0); }
    int FrameRate() const { return Byte(4); }
    bool UsesMidi() const { return Byte(3) == 1; }
    int MidiDevice() const { return Byte(6) == 0 ? -1 : -1100; } // the system's own, or the software one
    bool RunsInBackground() const { return Byte(19) != 0; }
    int Language() const { return Byte(20); }    // 0 Japanese, 1 English
    int DataVersion() const { return Word(15); } // chooses between old and new behaviour: 230 is 2.30
    bool HasFlatVolume() const { return DataVersion() <= 210; }              // no volume curve is applied
    int ScreenFilter() const { return Byte(18); }                            // 0 nearest, 1 smooth
    int TextLanguage() const { return static_cast<int8_t>(Byte(17)) % 100; } // chooses code page and fonts
    int TextSmoothing() const { return Byte(14); } // 0 smooth, 1 plain, 2 plain and doubled
    int LetterNarrowing() const { return Byte(10); }
    int MessageLineSpacing() const { return Byte(11); }
    int ChoiceLineSpacing() const { return Byte(12); }
    int ScreenWidth() const { return Word(16); }
    int ScreenHeight() const { return Word(17); }
    const std::string& Title() const { return Text(0); }

    int CodePage() const; // 932 and so on
};

// Reads a file into the live basic data and sets the language of the messages. With `report` a missing file
// and a game made with a newer editor give a message; a damaged file always does. Of a damaged file, what
// could be read is taken over.
bool LoadBasicData(std::string_view path, bool report);

} // namespace Tarnel

/*
 * Reads the basic settings into the live game data. LoadBasicData first puts defaults in place,
 * then ReadSettings and ReadRest write over them in the order of the file, and KeepWithinLimits
 * corrects values that are out of range. Since the lists only grow, a setting that a short or
 * damaged file lacks keeps its default. The setting bytes must come before the texts, because one
 * of them chooses the code page in which the texts are read.
 */
#include "runtime/data/BasicData.h"

#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/DataFile.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Tarnel {

namespace {

// Places in `settingWords`. The names behind LastSpeed count on from 14, so the data version is
// word 15, where BasicInfoData::DataVersion reads it.
enum SettingWord {
    FirstSpeed = 1,
    LastSpeed = 14,
    DataVersionWord,
    WidthWord,
    HeightWord,
    EditorVersionWord
};
constexpr size_t OwnScreenSizeByte = 21, BuiltText = 2;
constexpr int KnownEditorVersion = 314;
constexpr int NewestDataVersion = 10000, LastCodePageVersion = 229;

} // namespace

BasicInfoData::BasicInfoData() : settingBytes(35), settingWords(22), texts(13) {
    constexpr std::pair<int, uint8_t> bytes[] = {{0, 32}, {1, 8},  {2, 8},  {3, 1},  {4, 60},
                                                 {5, 1},  {7, 3},  {11, 6}, {12, 6}, {15, 4},
                                                 {16, 4}, {17, 1}, {19, 1}, {32, 1}, {33, 1}};
    for (const auto& [index, value] : bytes) settingBytes[index] = value;
    std::fill(settingBytes.begin() + 22, settingBytes.begin() + 32, 1);

    // Each speed fills two neighbouring words: words 1 and 2 get 1, words 3 and 4 get 2, and so on
    // up to 64 in words 13 and 14.
    for (int speed = 0; speed < 7; ++speed) // speeds of the player and of events, in quarter pixels a frame
        settingWords[2 * speed + 1] = settingWords[2 * speed + 2] = static_cast<int16_t>(1 << speed);
    settingWords[DataVersionWord] = NewestDataVersion;
    settingWords[WidthWord] = 640;
    settingWords[HeightWord] = 480;
    settingWords[EditorVersionWord] = KnownEditorVersion;
    texts[0] = GetMessageText("新規ゲーム名");
    texts[1] = "0000-0000";
}

const std::string& BasicInfoData::Text(size_t n) const {
    // Static, because the caller gets a reference that has to outlive this call.
    static const std::string none;
    return n < texts.size() ? texts[n] : none;
}

int BasicInfoData::CodePage() const {
    constexpr int pages[] = {932, 932, 949, 950, 936, 1252, 1252};
    return codePageIndex >= 0 && codePageIndex < std::ssize(pages) ? pages[codePageIndex]
                                                                   : 0; // 0: the system's code page
}

namespace {

void ReadCodePageAndLanguage(BasicInfoData& data) {
    const int code = data.TextLanguage();
    // The code 0 becomes 1, which is page 932 too; 7 to 9 lie outside the table in CodePage and
    // give 0.
    data.codePageIndex = std::clamp(code, 1, 9);
    Game().language.index = code >= 2 || data.Language() != 0;
}

void ReadSettings(DataReader& reader, BasicInfoData& data) {
    const std::span<const uint8_t> bytes = reader.Bytes(reader.Count(1));
    data.settingBytes.resize(std::max(data.settingBytes.size(), bytes.size()));
    if (!reader.ok()) return;
    std::ranges::copy(bytes, data.settingBytes.begin());
    ReadCodePageAndLanguage(data);
    if (!data.isUtf8) reader.codePage = data.CodePage();

    const int32_t textCount = reader.Count(4);
    data.texts.resize(std::max<size_t>(data.texts.size(), textCount));
    for (int32_t i = 0; i < textCount && reader.ok(); ++i)
        if (std::string text = reader.Text(); reader.ok()) data.texts[i] = std::move(text);
}

// Reads a text whose bytes are scattered over the file. Adding the entries of two tables gives the position
// of each byte. Empty when a position lies outside the file.
std::string ReadBuiltText(DataReader reader, int32_t length) {
    // `reader` is a copy, so these jumps don't move the caller's. It stands at two 32-bit
    // positions, one for each table.
    DataReader first = reader, second = reader;
    first.Seek(reader.U32());
    second.Seek(reader.U32());
    std::string text(size_t(first.CheckCount(length, sizeof(uint16_t))), '\0');
    for (char& letter : text) {
        // The sum wraps around at 16 bits: 0xFFF0 and 0x0020 give the position 0x0010.
        reader.Seek(uint16_t(first.U16() + second.U16()));
        letter = char(reader.U8());
    }
    return reader.ok() && first.ok() && second.ok() ? text : "";
}

// Reads what follows the texts: the position of the closing byte, and the rest of the settings.
bool ReadRest(DataReader& reader, BasicInfoData& data) {
    const int32_t end = reader.I32();
    const int32_t builtLength = reader.I32();
    const int32_t wordCount = reader.Count(2);
    data.settingWords.resize(std::max<size_t>(data.settingWords.size(), wordCount));
    for (int32_t i = 0; i < wordCount; ++i) data.settingWords[i] = reader.I16();
    if (!reader.ok() || end < 0) return false;
    // Has to follow the words directly, since the positions of the two tables stand right behind
    // them in the file. Only the length comes ahead of the words.
    data.texts[BuiltText] = ReadBuiltText(reader, builtLength);
    reader.Seek(end);
    const uint8_t closing = reader.U8();
    return closing == 0xC2 || closing == 0xC3;
}

void WarnOfNewerEditor(int version) {
    if (version <= KnownEditorVersion) return;
    // 314 becomes "3.14", and 305 becomes "3.05".
    const auto text = [](int number) { return ReRuv::FormatText("%d.%02d", number / 100, number % 100); };
    const std::string_view format =
        GetMessageText("編集されたゲームデータのバージョンよりTarnelのバージョンの方が\r\n"
                       "古いため、クラッシュする可能性があります。\r\n"
                       "その場合は新しいTarnelを使用してください。\r\n\r\n"
                       "ゲームデータのバージョン:%s\r\nTarnelのバージョン:%s");
    Platform::ShowMessage(Platform::DialogKind::Ok, GetMessageText("エラー"),
                          ReRuv::FormatText(format, text(version), text(KnownEditorVersion)));
}

void KeepWithinLimits(BasicInfoData& data) {
    auto& words = data.settingWords;
    for (int i = FirstSpeed; i <= LastSpeed; ++i) words[i] = std::max<int16_t>(words[i], 1);
    words[WidthWord] = std::clamp<int16_t>(words[WidthWord], 100, 1920);
    words[HeightWord] = std::clamp<int16_t>(words[HeightWord], 100, 1440);
    // Comes after the clamping and replaces its results: tiles of 32 give 640 by 480.
    if (data.Byte(OwnScreenSizeByte) == 0) { // the screen follows the tiles
        words[WidthWord] = static_cast<int16_t>(data.ChipSize() * 20);
        words[HeightWord] = static_cast<int16_t>(data.ChipSize() * 15);
    }
    // A game in a code page whose file has no version word would keep the default of 10000 and
    // count as the newest; it gets 229, which is 2.29, instead.
    if (!data.isUtf8 && words[DataVersionWord] >= NewestDataVersion)
        words[DataVersionWord] = LastCodePageVersion;
}

} // namespace

bool LoadBasicData(std::string_view path, bool report) {
    using enum Platform::DialogKind;
    std::optional<DataFile> file = DataFile::Load(std::string(path), BasicDataHeader);
    // The live data haven't been touched yet, so a missing file leaves the earlier settings in
    // force.
    if (!file) {
        const std::string_view text = GetMessageText(
            "基本情報データ %s が見つかりません。\r\n\r\n以下のどちらかの理由が考えられます。\r\n\r\n"
            "・ファイルが存在しない。\r\n・暗号化ファイルとTarnelのバージョンが異なる。");
        if (report)
            Platform::ShowMessage(OkCancel, GetMessageText("読み込みエラー"), ReRuv::FormatText(text, path));
        return false;
    }
    BasicInfoData& data = Game().basicData = BasicInfoData();
    // Must be set before ReadSettings, which sets the reader's code page only when this is 0; the
    // reset above made it -1.
    data.isUtf8 = file->isUtf8;
    ReadSettings(file->reader, data);
    data.isWhole = ReadRest(file->reader, data);
    KeepWithinLimits(data);
    if (!data.isWhole)
        Platform::ShowMessage(
            Ok, GetMessageText("エラー"),
            GetMessageText(
                "基本情報データ Game.dat が破損しているか、この実行ファイルが古くて読み込めません"));
    else if (report)
        WarnOfNewerEditor(data.Word(EditorVersionWord));
    return data.isWhole;
}

} // namespace Tarnel

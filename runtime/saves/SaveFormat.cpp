/*
 * Converts between a game record and the bytes of a save file, and decides what happens to files
 * that can't be used. Writing builds the plain data, takes its checksum, scrambles it and fills in
 * the header last. Reading unscrambles, checks mark, title and version, reads the sections and
 * compares the checksum at the end. Both directions depend on the same places in the header, so
 * they must change together.
 */
#include "runtime/saves/SaveFormat.h"

#include "library/text/FormatText.h"
#include "platform/system/Clock.h"
#include "platform/system/Files.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/DataFile.h"
#include "runtime/data/SaveStream.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/MapSave.h"
#include "runtime/saves/SaveFiles.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

namespace {

constexpr std::array<size_t, 3> SeedPlaces = {0, 3, 9};
// Nothing here reads the byte at `FreePlace`, so `MakeSaveFile` may draw it as often as it likes.
constexpr size_t FreePlace = 1, Utf8Place = 6, ZeroPlace = 8;
constexpr uint8_t Mark = 0x19;
constexpr size_t MostBytesLeft = 200; // bytes that may follow the sections

// Replaces the title when "Game.dat" could not be read. It matches every title, so neither saves that are
// loaded now nor, later, those that are written now are refused as another game's.
constexpr std::string_view UnknownTitle = "<<UnknownTitle>>";

std::string_view OwnTitle() {
    const BasicInfoData& data = Game().basicData;
    return data.isWhole ? data.Title() : UnknownTitle;
}

bool IsOfAnotherGame(std::string_view title) {
    return title != OwnTitle() && title != UnknownTitle && OwnTitle() != UnknownTitle;
}

ScrambleSeeds DrawSeeds(ScrambleRandom& random) {
    ScrambleSeeds seeds{};
    // Seeds that are all zero are drawn once more. If they are zero again they are kept, and the
    // file then goes without a checksum. A seed is made of bits 4 to 11 of the drawn number:
    // 0x1234 gives 0x23.
    for (int tries = 0; tries < 2 && seeds == ScrambleSeeds{}; ++tries)
        for (uint8_t& seed : seeds) seed = static_cast<uint8_t>(random.Next() >> 4);
    return seeds;
}

void ReportDamage(const std::string& path) {
    const bool moved = !MoveAside(path, ".broken").empty();
    ShowRuntimeError(moved ? GetMessageText("セーブデータが破損しています、.brokenファイルに置き換えました")
                           : GetMessageText("セーブデータが破損しています"),
                     path);
}

void RefuseForeignSave(const std::string& path, std::string_view reason) {
    // The message names the file as it is called now, which is still `path` if the move failed.
    const std::string moved = MoveAside(path, ".anotherGame");
    ShowRuntimeError(
        GetMessageText("【セーブエラー】"), reason,
        ReRuv::FormatText(GetMessageText("ファイル 「%s」 を削除して下さい"), moved.empty() ? path : moved));
}

void WriteSaveTitleAndVersion(SaveWriter& writer) {
    writer.Text16(OwnTitle());
    writer.I16(SaveVersion);
}

// False for a truncated save and, after a message, for one that this game or this version can't read.
bool CheckSaveHeader(SaveReader& reader, const std::string& path) {
    const std::string_view stored = reader.StoredText(reader.U16());
    const std::string title =
        reader.codePage == Utf8CodePage ? std::string(stored) : EngineTextToUtf8(stored, reader.codePage);
    reader.version = reader.I16();
    if (!reader.ok()) return false;
    // The title is tested before the version, so a newer save of another game is reported as the
    // other game's.
    if (IsOfAnotherGame(title)) {
        const std::string_view text = GetMessageText(
            "異なるゲーム「%s」のセーブデータをロードしようとしました。セーブファイル名を変更します");
        RefuseForeignSave(path, ReRuv::FormatText(text, title));
        return false;
    }
    if (reader.version > SaveVersion) {
        RefuseForeignSave(
            path, GetMessageText("新しい実行ファイルで生成されたセーブデータをロードしようとしました。\n"
                                 "読み込めないためセーブファイル名を変更します。"));
        return false;
    }
    if (IsOwnMapSection(reader)) return true;
    // Another program wrote it and may still need it, so the file stays. Often all slots are like this.
    if (!std::exchange(Game().saveSlots.hasReportedOtherPlayer, true))
        ShowRuntimeError(GetMessageText("【セーブエラー】"),
                         GetMessageText("このセーブデータは別の実行ファイルで作られたため、読み込めません。"),
                         path);
    return false;
}

ScrambleSeeds Unscramble(std::span<uint8_t> file) {
    ScrambleSeeds seeds;
    for (size_t i = 0; i < seeds.size(); ++i) seeds[i] = file[SeedPlaces[i]];
    // The same call scrambles and unscrambles. It leaves out the header, so the seeds and the
    // checksum can still be read there afterwards.
    Scramble(file.subspan(SaveHeaderSize), seeds);
    return seeds;
}

} // namespace

std::vector<uint8_t> MakeSaveFile(const GameState& game) {
    SaveWriter writer;
    writer.Zeros(SaveHeaderSize);
    writer.U8(Mark);
    WriteSaveTitleAndVersion(writer);
    WriteSections(writer, game);
    writer.U8(Mark);

    std::vector<uint8_t> file = writer.Take();
    const std::span<uint8_t> body = std::span(file).subspan(SaveHeaderSize);
    ScrambleRandom random(static_cast<uint32_t>(Platform::SecondsSince1970()));
    const ScrambleSeeds seeds = DrawSeeds(random);
    // Taken before scrambling and over both marks, because the reader compares it with the
    // unscrambled bytes.
    const uint8_t checksum = seeds == ScrambleSeeds{} ? 0 : Checksum(body);
    Scramble(body, seeds);
    // Fills the whole header, so it must come before the seeds, the checksum and the fixed bytes,
    // which it would otherwise overwrite.
    for (size_t i = 0; i < SaveHeaderSize; ++i) file[i] = static_cast<uint8_t>(random.Next() >> 8);
    for (size_t i = 0; i < seeds.size(); ++i) file[SeedPlaces[i]] = seeds[i];
    file[ChecksumPlace] = checksum;
    file[ZeroPlace] = 0;
    file[Utf8Place] = 'U';
    // A disk on which every file can be run takes no program, and drawn bytes may look like the start of one.
    while (Platform::BeginsAsProgram(file)) file[FreePlace] = static_cast<uint8_t>(random.Next() >> 8);
    return file;
}

std::unique_ptr<GameState> ReadSaveFile(const std::string& path, std::vector<uint8_t> file,
                                        GameState before) {
    // Guarantees the header bytes that `Unscramble` and the code page test index directly, and at
    // least one byte after them for the mark.
    if (file.size() <= SaveHeaderSize) return nullptr;
    const ScrambleSeeds seeds = Unscramble(file);
    SaveReader reader(file, file[Utf8Place] == 'U' ? Utf8CodePage : Game().basicData.CodePage());
    reader.Skip(SaveHeaderSize);
    if (reader.U8() != Mark) return ReportDamage(path), nullptr;
    if (!CheckSaveHeader(reader, path)) return nullptr;

    auto game = std::make_unique<GameState>(std::move(before));
    ReadSections(reader, *game);
    if (reader.ok() && reader.Remaining() == 0) return nullptr;
    // `Remaining` is asked before the mark is read, so the 200 bytes include it and at most 199
    // may follow the mark.
    if (reader.Remaining() > MostBytesLeft || reader.U8() != Mark) return ReportDamage(path), nullptr;
    // Ends with the last mark, as the data did when the checksum was made. Five extra bytes behind
    // it therefore don't make the save count as damaged.
    const auto read = std::span(file).first(reader.Position()).subspan(SaveHeaderSize);
    if (seeds != ScrambleSeeds{} && Checksum(read) != file[ChecksumPlace]) return ReportDamage(path), nullptr;
    game->state.isSavedState = 1;
    return game;
}

bool IsOfAnotherPlayer(const std::string& path) {
    // Comes to 65564 bytes with the longest title that a 16-bit length allows, so a large save
    // isn't read whole.
    constexpr size_t longestStart = SaveHeaderSize + 1 + 2 + UINT16_MAX + 2 + 4; // mark, title, version, map
    const auto file = Platform::File::Open(path, Platform::File::Mode::Read);
    if (!file || file->Size() <= int64_t(SaveHeaderSize)) return false;
    std::vector<uint8_t> start(std::min<size_t>(file->Size(), longestStart));
    file->ReadAt(0, start);
    // Works on the beginning alone, so `Scramble` must treat these bytes just as it does within
    // the whole file.
    Unscramble(start);
    SaveReader reader(start);
    reader.Skip(SaveHeaderSize);
    if (reader.U8() != Mark) return false;
    reader.Skip(reader.U16()); // the title
    reader.I16();              // the version
    // Neither title nor version is compared. A file that ends too early gives false, so it isn't
    // taken for another program's.
    return reader.ok() && !IsOwnMapSection(reader);
}

} // namespace Tarnel

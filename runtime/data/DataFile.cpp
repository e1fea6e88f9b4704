#include "runtime/data/DataFile.h"

#include "library/start/Library.h"
#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ShellHost.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

namespace {

bool HasSignature(std::span<const uint8_t> bytes, const GameDataHeader& header) {
    const char letters[] = {'K', 'E', 'L', 'V', header.letter};
    for (size_t i = 0; i < std::size(letters); ++i)
        if (bytes[header.signaturePlaces[i]] != letters[i]) return false;
    return true;
}

bool HasBlock(std::span<const uint8_t> bytes, const GameDataHeader& header) {
    return header.mayHaveBlock && bytes[1] == 'P' && bytes[5] == 'T' && bytes[7] == 'K';
}

[[noreturn]] void EndOverBrokenFile(const std::string& path) {
    const bool moved = !MoveAside(path, ".broken").empty();
    const std::string text =
        ReRuv::FormatText(GetMessageText("ファイル %s が改竄されたか、破損している可能性があります。\n"
                                         "ファイル名を変更しました。"),
                          path);
    // The second line says that the file got another name.
    EndWithMessage(GetMessageText("エラー"), moved ? text : text.substr(0, text.find('\n')));
}

} // namespace

std::optional<DataFile> DataFile::Load(std::string path, const GameDataHeader& header) {
    std::optional<std::vector<uint8_t>> bytes = ReadFileIfInside(path);
    if (!bytes) return std::nullopt;
    return DataFile(std::move(path), std::move(*bytes), header);
}

DataFile::DataFile(std::string filePath, std::vector<uint8_t> fileBytes, const GameDataHeader& header)
    : reader({}), path(std::move(filePath)), bytes(std::move(fileBytes)), headerSize(header.size) {
    if (bytes.size() < header.size) { // even the header is cut off
        reader.Fail();
        return;
    }
    ScrambleSeeds seeds;
    for (size_t i = 0; i < seeds.size(); ++i) seeds[i] = bytes[header.seedPlaces[i]];
    hasChecksum = seeds != ScrambleSeeds{};
    isUtf8 = bytes[header.utf8Place] == 'U';

    const bool isPlain = HasSignature(bytes, header);
    if (!isPlain) Scramble(std::span(bytes).subspan(header.size), seeds);

    reader = DataReader(bytes, isUtf8 ? Utf8CodePage : Game().basicData.CodePage());
    reader.Skip(header.size);
    if (!isPlain && HasBlock(bytes, header)) {
        reader.Skip(5);
        const std::span<const uint8_t> block = reader.Bytes(reader.Count(1));
        if (!block.empty()) blockKey = static_cast<int8_t>(block[0]);
    }
}

void DataFile::Verify() const {
    const auto read = std::span(bytes).first(reader.Position()).subspan(headerSize);
    if (hasChecksum && Checksum(read) != bytes[ChecksumPlace]) EndOverBrokenFile(path);
}

std::string DataFilePath(std::string_view name) { return Game().values.dataFolderPath + std::string(name); }

std::string MoveAside(const std::string& path, std::string_view suffix) {
    const PathGate gate;
    const std::optional<WritablePath> file = gate.ToWrite(path);
    std::string target = path + std::string(suffix);
    // Another name only helps when this one is taken by an older file.
    for (int tries = 0; tries < 100; ++tries, target += 'x') {
        const std::optional<WritablePath> place = gate.ToWrite(target);
        if (!file || !place) break;
        if (Platform::MoveWithoutReplacing(file->Entry(), place->Entry())) return target;
        if (!Platform::FileExists(target)) break;
    }
    return {};
}

void EndWithMessage(std::string_view caption, const std::string& text) {
    Game().shell.FlushSavesAtExit();
    Platform::ShowMessage(Platform::DialogKind::Ok, caption, text); // reports show nothing while no game runs
    ReRuv::EndLibrary();
    Platform::ExitAtOnce(1);
}

} // namespace Tarnel

#include "runtime/data/DataForm.h"

#include "library/files/ByteReader.h"
#include "library/files/archive/ArchiveTable.h"
#include "platform/system/Files.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/Scramble.h"

namespace Tarnel {

namespace {

// The beginning of an archive.

constexpr uint16_t ArchiveMark = 0x5844, KnownArchiveVersion = 8;
constexpr size_t ArchiveFlagsPlace = 44; // their upper half is the key version

int FormOfArchive(const Platform::File& file) {
    std::array<uint8_t, 64> header{};
    file.ReadAt(0, header);
    ReRuv::ByteReader reader(header);
    if (reader.U16() != ArchiveMark) return DataNoArchive;
    if (reader.U16() != KnownArchiveVersion) return DataOldArchive;
    reader.Seek(ArchiveFlagsPlace);
    switch (reader.U32() >> 16) {
    case 0: return DataKey10;
    case 300: return DataKey11;
    case 314: return DataKey12;
    case 1000: return DataKey1000;
    default: return DataUnknownKey;
    }
}

// The key file: the letters of the key lie far apart among meaningless bytes.

constexpr std::string_view KeyFileNames[] = {"Game", "List", "Data2", "GameFile", "BasicData2"};
constexpr size_t ExtensionPlace = 2, SeedPlace = 4, KeyLengthPlace = 19, ScrambledPlace = 20, KeyPlace = 30;
constexpr size_t EndMarkPlace = 23'735, KeySpan = 22'705;
constexpr uint8_t EndMark = 149;
constexpr size_t LongestStoredKey = 127, LongestKey = 63;

std::string FindKeyFile(const std::string& folder) {
    for (std::string_view name : KeyFileNames)
        for (std::string_view extension : ArchiveExtensions)
            if (std::string path = folder + std::string(name) + std::string(extension);
                Platform::FileExists(path) && PathGate().ToRead(path))
                return path;
    return {};
}

} // namespace

int DetectDataForm(std::string_view path) {
    if (const auto file = Platform::File::Open(path, Platform::File::Mode::Read)) return FormOfArchive(*file);
    const std::string_view folder = path.substr(0, path.rfind('.'));
    return Platform::FolderExists(folder) || Platform::FileExists(folder) ? DataFolder : DataMissing;
}

bool ArchiveNeedsKey(std::string_view path) {
    std::array<uint8_t, ReRuv::ArchiveHeader::Size> bytes{};
    if (const auto file = Platform::File::Open(path, Platform::File::Mode::Read)) file->ReadAt(0, bytes);
    const std::optional<ReRuv::ArchiveHeader> header = ReRuv::ReadArchiveHeader(bytes);
    return header && header->scrambled;
}

std::string FindGameArchiveKey(int place, std::string& archiveExtension) {
    const GameValues& values = Game().values;
    if (place != 0 && place != -1) return {};
    const std::string path = FindKeyFile(place == 0 ? values.dataFolderPath : values.exeFolder);
    if (path.empty()) return {};
    std::optional<std::vector<uint8_t>> file = Platform::ReadWholeFile(path);
    if (!file || file->size() <= EndMarkPlace || (*file)[EndMarkPlace] != EndMark) return {};

    std::vector<uint8_t>& bytes = *file;
    const size_t length = bytes[KeyLengthPlace], extension = bytes[ExtensionPlace];
    if (length < 1 || length > LongestStoredKey || extension >= ArchiveExtensions.size()) return {};
    ScrambleRandom random(bytes[SeedPlace]);
    for (size_t i = ScrambledPlace; i < EndMarkPlace; ++i) bytes[i] ^= random.Next() >> 12;

    std::string key;
    for (size_t i = 0; i < length && i < LongestKey; ++i)
        key += char(bytes[KeyPlace + i * (KeySpan / length)]);
    archiveExtension = ArchiveExtensions[extension];
    return key;
}

} // namespace Tarnel

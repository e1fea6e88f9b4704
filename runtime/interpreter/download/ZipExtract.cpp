#include "runtime/interpreter/download/ZipExtract.h"

#include "platform/system/CodePages.h"
#include "platform/system/Files.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/TextConversion.h"

#include <minizip/unzip.h>

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Tarnel {
namespace {

constexpr size_t PieceSize = 81920;
constexpr uint16_t LongestName = 4096;
constexpr uLong NameIsUtf8 = 1 << 11;

using Zip = std::unique_ptr<void, int (*)(unzFile)>;

// The entry's place with "/", a folder with one at its end. Nothing for a name that leads out.
std::optional<std::string> EntryName(unzFile zip, int codePage) {
    std::string name(LongestName, '\0');
    unz_file_info64 info;
    if (unzGetCurrentFileInfo64(zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
        info.size_filename == 0 || info.size_filename >= name.size())
        return std::nullopt;
    name.resize(info.size_filename);
    if (!(info.flag & NameIsUtf8)) name = Platform::CodePageToUtf8(name, codePage);
    name = ReplaceAll(name, "\\", "/");
    if (name.find('\0') != std::string::npos || !IsSafeRelativePath(name, PathUse::Read)) return std::nullopt;
    return name;
}

using Sink = std::function<bool(std::span<const uint8_t>)>;

// False when the data is damaged or the sink refuses it.
bool ReadEntry(unzFile zip, const Sink& sink) {
    if (unzOpenCurrentFile(zip) != UNZ_OK) return false;
    std::vector<uint8_t> piece(PieceSize);
    int size;
    bool taken = true;
    while ((size = unzReadCurrentFile(zip, piece.data(), unsigned(piece.size()))) > 0 && taken)
        taken = sink({piece.data(), size_t(size)});
    return unzCloseCurrentFile(zip) == UNZ_OK && size == 0 && taken;
}

bool ForEachEntry(unzFile zip, int codePage, const std::function<bool(const std::string&)>& visit) {
    int status = unzGoToFirstFile(zip);
    for (; status == UNZ_OK; status = unzGoToNextFile(zip)) {
        const auto name = EntryName(zip, codePage);
        if (!name || !visit(*name)) return false;
    }
    return status == UNZ_END_OF_LIST_OF_FILE;
}

bool CreateFolderPath(const std::string& path) {
    for (size_t end = 0; (end = path.find('/', end + 1)) != std::string::npos;)
        if (!Platform::CreateFolder(path.substr(0, end))) return false;
    return true;
}

bool WriteEntry(unzFile zip, const std::string& path) {
    if (!CreateFolderPath(path)) return false;
    if (path.ends_with('/')) return true;
    auto file = Platform::File::Open(path, Platform::File::Mode::Create);
    if (!file) return false;
    const bool written = ReadEntry(zip, [&](std::span<const uint8_t> piece) { return file->Write(piece); });
    return file->Close() && written;
}

} // namespace

bool ExtractZipToFolder(const std::string& zipPath, const std::string& folder, int codePage) {
    const Zip zip(unzOpen64(zipPath.c_str()), unzClose);
    if (!zip) return false;
    const auto isWhole = [&](const std::string&) { return ReadEntry(zip.get(), [](auto) { return true; }); };
    return ForEachEntry(zip.get(), codePage, isWhole) &&
           ForEachEntry(zip.get(), codePage,
                        [&](const std::string& name) { return WriteEntry(zip.get(), folder + "/" + name); });
}

} // namespace Tarnel

#include "runtime/interpreter/download/ZipExtract.h"

#include "platform/net/ZipReader.h"
#include "platform/system/Files.h"
#include "runtime/base/GameFiles.h"

#include <algorithm>

namespace Tarnel {
namespace {

using Platform::ZipReader;

constexpr uint64_t LargestContents = INT32_MAX; // unpacked bytes of all entries together
constexpr uint64_t RoomOfAnEntry = 4096;        // bytes that an entry takes at least, even an empty one

bool Climbs(const std::string& name) { return ("/" + name + "/").find("/../") != std::string::npos; }

bool Fits(const ZipReader& zip, int64_t freeSpace) {
    uint64_t room = std::min(LargestContents, freeSpace < 0 ? LargestContents : uint64_t(freeSpace));
    for (const ZipReader::Entry& entry : zip.Entries()) {
        const uint64_t size = std::max(entry.size, RoomOfAnEntry);
        if (size > room) return false;
        room -= size;
    }
    return true;
}

bool WriteEntry(ZipReader& zip, size_t entry, const WritablePath& path, const std::atomic<bool>& cancelled) {
    if (cancelled || !CreateFoldersForPath(path)) return false;
    if (zip.Entries()[entry].name.ends_with('/')) return CreateGameFolder(path);
    auto file = Platform::NewFile::Begin(path.Content());
    return file && zip.Read(entry, [&](auto piece) { return !cancelled && file->Content().Write(piece); }) &&
           file->Keep();
}

} // namespace

ZipResult ExtractZipToFolder(const Platform::File& file, const WritablePath& folder, const PathGate& gate,
                             int codePage, const std::atomic<bool>& cancelled) {
    std::optional<ZipReader> zip = ZipReader::Open(file, codePage);
    if (!zip) return {ZipResult::Failed};
    if (!Fits(*zip, Platform::FreeSpace(folder.Content()))) return {ZipResult::TooLarge};

    std::vector<WritablePath> places;
    for (const ZipReader::Entry& entry : zip->Entries()) {
        const auto place = Climbs(entry.name) ? std::nullopt : gate.ToWrite(folder.Text() + "/" + entry.name);
        if (!place) return {ZipResult::Refused, entry.name};
        if (cancelled || !zip->Read(places.size(), [&](auto) { return !cancelled; }))
            return {ZipResult::Failed};
        places.push_back(*place);
    }
    for (size_t entry = 0; entry < places.size(); ++entry)
        if (!WriteEntry(*zip, entry, places[entry], cancelled)) return {ZipResult::Failed};
    return {ZipResult::Unpacked};
}

} // namespace Tarnel

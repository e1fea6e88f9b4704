#include "runtime/interpreter/download/ZipExtract.h"

#include "platform/net/ZipReader.h"
#include "platform/system/Files.h"
#include "runtime/base/GameFiles.h"

#include <algorithm>
#include <map>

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

// An archive may spell a new folder or file in several letter cases, which all mean the same one.
class Spellings {
public:
    // Returns the path in the spelling that came first. What exists keeps its own.
    std::string First(const std::string& path) {
        std::string spelled;
        size_t folder = 0;
        for (size_t start = 1, end; start <= path.size(); start = end + 1) {
            end = std::min(path.find('/', start), path.size());
            const std::string name = path.substr(start, end - start);
            const Name& first =
                names.try_emplace({folder, Platform::FoldCase(name)}, Name{name, names.size() + 1})
                    .first->second;
            if (first.spelling != name && Platform::GetFileInfo(spelled + "/" + name)) return path;
            spelled += "/" + first.spelling;
            folder = first.number;
        }
        return spelled;
    }

private:
    struct Name {
        std::string spelling;
        size_t number;
    };
    std::map<std::pair<size_t, std::u16string>, Name> names; // by the number of the folder above
};

std::optional<WritablePath> FindPlace(const std::string& path, const PathGate& gate, Spellings& spellings) {
    std::optional<WritablePath> place = gate.ToWrite(path);
    const std::string first = place ? spellings.First(place->Text()) : "";
    return place && place->Text() != first ? gate.ToWrite(first) : place;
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

    Spellings spellings;
    std::vector<std::optional<WritablePath>> places; // nothing for an entry that is left out
    for (const ZipReader::Entry& entry : zip->Entries()) {
        std::optional<WritablePath>& place = places.emplace_back();
        if (Climbs(entry.name)) return {ZipResult::Refused, entry.name};
        if (HasHiddenPart(entry.name)) continue; // such as the files that a Mac adds
        place = FindPlace(folder.Text() + "/" + entry.name, gate, spellings);
        if (!place) return {ZipResult::Refused, entry.name};
        if (place->Text().ends_with('/') && !entry.name.ends_with('/')) place.reset(); // "HEAD" is no file
        if (cancelled || !zip->Read(places.size() - 1, [&](auto) { return !cancelled; }))
            return {ZipResult::Failed};
    }
    for (size_t entry = 0; entry < places.size(); ++entry)
        if (places[entry] && !WriteEntry(*zip, entry, *places[entry], cancelled)) return {ZipResult::Failed};
    return {ZipResult::Unpacked};
}

} // namespace Tarnel

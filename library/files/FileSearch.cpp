/*
 * Lists the files and folders that a path or pattern names. The path is first mapped to an
 * archive; if it lies in one, the archive's table is searched with the matcher of this file,
 * otherwise the platform's folders and pattern rules are used. Both ways treat a last part without
 * wildcards as the name of one entry and give the same kind of record.
 */
#include "library/files/FileSearch.h"

#include "library/files/Archives.h"
#include "library/files/archive/Archive.h"
#include "library/text/CharStrings.h"
#include "platform/system/Files.h"

#include <algorithm>

namespace ReRuv {
namespace {

// The characters of a text in upper case.
std::u32string Letters(std::string_view text) {
    // Codes instead of bytes let "?" stand for a whole character that takes several bytes in
    // UTF-8. Upper case on both sides makes letter case irrelevant.
    const std::vector<uint32_t> codes = DecodeStringToCodes(StrUpperByCode(Utf8, text), Utf8);
    return {codes.begin(), codes.end()};
}

// "?" stands for any character; "*" reaches to the first occurrence of the character after it; a later one is
// never tried.
bool MatchesInArchive(std::u32string_view name, std::u32string_view pattern) {
    // "*.TXT" matches "A.TXT", but "*AB" doesn't match "AAB": the star stops at the first "A", and
    // then "B" meets the second "A".
    while (!pattern.empty()) {
        if (pattern[0] == U'*') {
            // Several stars in a row count as one, and a star at the end accepts whatever is left,
            // even nothing.
            pattern.remove_prefix(std::min(pattern.find_first_not_of(U'*'), pattern.size()));
            if (pattern.empty()) return true;
            // Before "?" a star takes nothing, so "*?" matches names of exactly one character. If
            // the character isn't found, the name becomes empty and the next test fails.
            if (pattern[0] != U'?') name.remove_prefix(std::min(name.find(pattern[0]), name.size()));
        }
        if (name.empty() || (pattern[0] != U'?' && pattern[0] != name[0])) return false;
        name.remove_prefix(1);
        pattern.remove_prefix(1);
    }
    return name.empty();
}

std::vector<DirEntryInfo> FindInArchive(const Archive& archive, std::string_view path) {
    // Without a "/" `rfind` gives `npos`, and adding 1 wraps to 0: the whole path is then the
    // name.
    const size_t nameStart = path.rfind('/') + 1;
    const ArchiveTable& table = archive.Table();
    const std::u32string pattern = Letters(path.substr(nameStart));
    std::vector<DirEntryInfo> found;
    const auto addIfMatching = [&](const ArchiveEntry& entry) {
        std::string name = table.NameOf(entry);
        if (!MatchesInArchive(Letters(name), pattern)) return;
        found.push_back({std::move(name), entry.isFolder, int64_t(entry.size),
                         FileTimeToLocalDate(entry.createdTime), FileTimeToLocalDate(entry.changedTime)});
    };
    if (pattern.find_first_of(U"*?") == std::u32string::npos) {
        for (const ArchiveEntry* entry : {table.FindFile(path), table.FindFolder(path)})
            if (entry) addIfMatching(*entry);
        return found;
    }
    const ArchiveEntry* folder = table.FindFolder(path.substr(0, nameStart));
    if (!folder) return found;
    if (MatchesInArchive(U".", pattern)) found.push_back({".", true});
    // The top folder of the archive has no parent to list.
    if (nameStart > 0 && MatchesInArchive(U"..", pattern)) found.push_back({"..", true});
    const ptrdiff_t dots = std::ssize(found);
    std::ranges::for_each(table.Children(*folder), addIfMatching);
    // Sorts behind the dot entries, which keep their place at the front.
    std::ranges::sort(found.begin() + dots, found.end(), {},
                      [](const DirEntryInfo& info) { return StrUpperByCode(Utf8, info.name); });
    return found;
}

DirEntryInfo ToDirEntry(Platform::FileInfo info) {
    return {std::move(info.name), info.isFolder, info.size, FileTimeToLocalDate(info.createdTime),
            FileTimeToLocalDate(info.changedTime)};
}

std::vector<DirEntryInfo> FindInFolder(std::string_view path) {
    const size_t nameStart = path.find_last_of("/\\") + 1;
    const std::string_view folder = path.substr(0, nameStart), pattern = path.substr(nameStart);
    std::vector<DirEntryInfo> found;
    // A path that ends in a separator, such as "data/", finds nothing.
    if (pattern.empty()) return found;
    if (pattern.find_first_of("*?") == std::string_view::npos) {
        if (const auto info = Platform::GetFileInfo(path)) found.push_back(ToDirEntry(*info));
        return found;
    }
    if (!Platform::FolderExists(folder)) return found;
    for (const char* dots : {".", ".."})
        if (Platform::MatchesPattern(dots, pattern)) found.push_back({dots, true});
    for (Platform::FileInfo& info : Platform::ListFolder(folder, pattern))
        found.push_back(ToDirEntry(std::move(info)));
    return found;
}

} // namespace

std::vector<DirEntryInfo> FindDirEntries(std::string_view pattern) {
    const ArchivePlace place = MapPathToArchive(pattern);
    return place.archive ? FindInArchive(*place.archive, place.path) : FindInFolder(pattern);
}

} // namespace ReRuv

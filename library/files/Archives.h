// Packed data: the contents of a folder "Data" may lie in an archive "Data.kelv" beside it. Every file that
// the library opens is looked for there too. Set these before the first file is opened.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace ReRuv {

class Archive;

void EnableArchives(bool on); // on by default
// Without the dot; "DIZ" unless set, at most 63 characters.
void SetArchiveExtension(std::string_view extension);
// Taken as plain bytes, of which the first 63 count. An empty string stands for the format's own key.
void SetArchiveKeyString(std::string_view key);
void SetPlainFileFirst(bool on); // off by default: the archive wins over a file in the folder
bool IsPlainFileFirst();

// Keeps an archive in memory until it has been released as often as it was preloaded. -1 when it can't be
// read. An asynchronous preload reads only the table at once; files that are opened wait for the rest.
int PreloadArchiveFile(std::string_view path, bool asynchronous = false);
int ReleasePreloadedArchive(std::string_view path);

int InitArchiveLayer(); // -1 when it was started already
int EndArchiveLayer();  // closes every archive; those with open files live until these are closed

// Where to look for a file: in the archive that stands for a folder of its path (the outermost, if there are
// several), at the path inside that archive. Without an archive `path` is that of a plain file.
struct ArchivePlace {
    std::shared_ptr<const Archive> archive;
    std::string path;
};
ArchivePlace MapPathToArchive(std::string_view path);

} // namespace ReRuv

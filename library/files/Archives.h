// Packed data: the contents of a folder "Data" may lie in an archive "Data.kelv" beside it. Every file that
// the library opens is looked for there too. Set these before the first file is opened.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace ReRuv {

class Archive;

void EnableArchives(bool on); // on from the start
// Without the dot; "DIZ" unless set, at most 63 characters.
void SetArchiveExtension(std::string_view extension);
// Bytes as they are, the first 63 count. Empty: the format's own.
void SetArchiveKeyString(std::string_view key);
void SetPlainFileFirst(bool on); // off: the archive wins over a file in the folder
bool IsPlainFileFirst();

// Holds an archive in memory until it is released as often. -1 when it can't be read. An asynchronous preload
// reads only the table at once; files that are opened wait for the rest.
int PreloadArchiveFile(std::string_view path, bool asynchronous = false);
int ReleasePreloadedArchive(std::string_view path);

int InitArchiveLayer(); // -1 when it runs
int EndArchiveLayer();  // closes every archive; those with open files live as long as these

// The archive that holds the contents of one of the folders of a path, the outermost one of several, and the
// path inside it. No archive: the path is one of plain files.
struct ArchivePlace {
    std::shared_ptr<const Archive> archive;
    std::string path;
};
ArchivePlace MapPathToArchive(std::string_view path);

} // namespace ReRuv

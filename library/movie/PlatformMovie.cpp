/*
 * Opens movies for the system's media library, with the reader tried before the filter graph,
 * which alone gets the settings. `MovieFile::Open` first tries a movie where it lies. Only when
 * that fails and the file is in an archive does it write a temporary copy, in pieces of 1 MiB, and
 * try again with that.
 */
#include "library/movie/PlatformMovie.h"

#include "library/files/FileStream.h"
#include "library/files/FullPath.h"
#include "platform/system/Files.h"

#include <utility>
#include <vector>

namespace ReRuv {
namespace {

bool WriteCopy(FileStream& from, const std::string& path) {
    constexpr size_t ChunkSize = 1 << 20;
    auto file = Platform::File::Open(path, Platform::File::Mode::Create);
    std::vector<uint8_t> chunk(ChunkSize);
    while (file && from.Tell() < from.Size()) {
        const size_t count = from.Read(chunk);
        // A read of nothing before the end is a failure, and would otherwise repeat forever.
        if (count == 0 || !file->Write(std::span(chunk).first(count))) return false;
    }
    return file && file->Close();
}

} // namespace

std::unique_ptr<MoviePath> MovieWin_Open(std::string_view path, const MovieOpenSettings& settings) {
    std::unique_ptr<MoviePath> movie = OpenSourceReaderMovie(path);
    return movie ? std::move(movie) : MovieWin_OpenDirectShow(path, settings);
}

std::optional<Platform::MediaBytes> OpenMovieBytes(std::string_view path) {
    const std::shared_ptr<FileStream> file = OpenFileStream(path);
    if (!file) return std::nullopt;
    const auto readAt = [file](int64_t offset, std::span<uint8_t> out) {
        file->Seek(offset);
        return int64_t(file->Read(out));
    };
    return Platform::MediaBytes{readAt, file->Size()};
}

MovieFile::~MovieFile() { DeleteCopy(); }

void MovieFile::DeleteCopy() {
    // The flag is cleared along with the deletion, so a second call does nothing, and an original
    // file is never deleted.
    if (std::exchange(isCopy, false)) Platform::DeleteFile(path);
}

bool MovieFile::Open(std::string_view original, CopyName name,
                     const std::function<bool(const std::string& path)>& open) {
    DeleteCopy();
    path = original;
    if (open(path)) return true;

    const auto file = OpenFileStream(original);
    if (!file || !file->IsInArchive()) return false;
    const std::string extension(name == CopyName::Plain ? "" : SplitFileNameAndExt(original).extension);
    path = Platform::CreateTemporaryFile(extension.empty() ? "" : "." + extension);
    // An empty path means that no temporary file was made, so there is nothing to write or delete.
    isCopy = !path.empty();
    if (isCopy && WriteCopy(*file, path) && open(path)) return true;
    DeleteCopy();
    return false;
}

} // namespace ReRuv

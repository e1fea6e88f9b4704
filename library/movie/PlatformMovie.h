// Movies that the system's media library decodes: through its reader or, when that refuses a file, through a
// filter graph.
#pragma once

#include "library/movie/MoviePath.h"
#include "platform/media/MediaBytes.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace ReRuv {

// These return null for a file that they can't play. `MovieWin_Open` tries the other two.
std::unique_ptr<MoviePath> OpenSourceReaderMovie(std::string_view path);
std::unique_ptr<MoviePath> MovieWin_OpenDirectShow(std::string_view path, const MovieOpenSettings& settings);
std::unique_ptr<MoviePath> MovieWin_Open(std::string_view path, const MovieOpenSettings& settings);

// For tests: the reader refuses each path for which `refuses` returns true.
void SetSourceReaderRefusal(std::function<bool(std::string_view path)> refuses);

// The bytes of a file in a folder or an archive, for one thread at a time. They keep the file open.
std::optional<Platform::MediaBytes> OpenMovieBytes(std::string_view path);

// The file of a movie, or a temporary copy when it lies in an archive and can't be played from there. The
// copy is deleted with this object, so declare it before the objects that read the file.
class MovieFile {
public:
    enum class CopyName { Plain, SameExtension };

    MovieFile() = default;
    MovieFile(const MovieFile&) = delete;
    ~MovieFile();

    // Calls `open` with the path and, when that returns false, with the path of a copy. False when both fail.
    bool Open(std::string_view path, CopyName name, const std::function<bool(const std::string& path)>& open);
    const std::string& Path() const { return path; } // the path for which `open` returned true

private:
    void DeleteCopy();

    std::string path;
    bool isCopy = false;
};

} // namespace ReRuv

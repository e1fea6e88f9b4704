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

// Each is null when it can't play the file.
std::unique_ptr<MoviePath> OpenSourceReaderMovie(std::string_view path);
std::unique_ptr<MoviePath> MovieWin_OpenDirectShow(std::string_view path, const MovieOpenSettings& settings);
std::unique_ptr<MoviePath> MovieWin_Open(std::string_view path, const MovieOpenSettings& settings);

// For tests of what comes after a refusal: the reader refuses each path for which this answers true.
void SetSourceReaderRefusal(std::function<bool(std::string_view path)> refuses);

// The bytes of a file in a folder or an archive, for one thread at a time. They keep the file open.
std::optional<Platform::MediaBytes> OpenMovieBytes(std::string_view path);

// A movie's file where it lies or, for one in an archive that can't be played there, a temporary copy, which
// goes with this object. Declare it before whatever reads from it.
class MovieFile {
public:
    enum class CopyName { Plain, SameExtension };

    MovieFile() = default;
    MovieFile(const MovieFile&) = delete;
    ~MovieFile();

    // Hands `open` the path and, when that answers false, the path of a copy. False when both were refused.
    bool Open(std::string_view path, CopyName name, const std::function<bool(const std::string& path)>& open);
    const std::string& Path() const { return path; } // the one that was accepted

private:
    void DeleteCopy();

    std::string path;
    bool isCopy = false;
};

} // namespace ReRuv

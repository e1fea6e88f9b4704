// Images that show a movie, for the files of the front end.
#pragma once

#include "library/graphics/GraphRecords.h"
#include "library/movie/MovieHandles.h"

#include <memory>
#include <string_view>

namespace ReRuv {

struct GraphMovie { // lives as long as its image
    explicit GraphMovie(int handle) : handle(handle) {}
    GraphMovie(const GraphMovie&) = delete;
    ~GraphMovie() { DeleteHandle(handle); }

    const int handle;
    std::weak_ptr<GraphOriginalImage> image; // where its frames go
    bool updating = false;
};

// An image that shows the first frame of a movie; null when the file can't be played.
std::shared_ptr<GraphOriginalImage> LoadMovieImage(std::string_view path, const MovieOpenSettings& settings);
std::shared_ptr<GraphOriginalImage> MakeMovieImage(PreparedMovie prepared, std::string name,
                                                   const MovieOpenSettings& settings);

} // namespace ReRuv

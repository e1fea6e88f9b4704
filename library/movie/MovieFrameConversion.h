// Prepares decoded movie frames for a graph: as RGB pixels, or as two plane graphs (Y and UV) that the
// graphics card converts to RGB.
#pragma once

#include "library/image/YuvPlanes.h"

namespace ReRuv {

// Functions that movies need from the graphics front end, which sets them when it starts.
struct MovieGraphics {
    bool (*takesPlanes)() = nullptr; // the renderer has shaders that convert plane graphs to RGB
    int (*makePlaneGraph)(int width, int height, int channels) = nullptr; // 8 bits a channel; -1 on failure
    int (*upload)(const BaseImage& image, int graph) = nullptr;
};
void SetMovieGraphics(const MovieGraphics& graphics);
bool RendererTakesPlanes();

enum class FrameForm { None, Rgb, Planes };

// The current frame in the requested form. Each frame is converted once, and only when it is needed.
class MoviePicture {
public:
    MoviePicture() = default;
    MoviePicture(const MoviePicture&) = delete; // the handle table keeps pointers to the handles below
    ~MoviePicture();

    void Set(const YuvPlanes& planes, FrameForm wanted); // as RGB where plane graphs aren't possible
    void Set(const BaseImage& colors);                   // copies the pixels and keeps their format
    void Outdate() { form = FrameForm::None; }

    FrameForm Form() const { return form; } // says which of the following getters has the frame
    const BaseImage& GetImage() const { return image; }
    int GetYPlaneGraph() const { return yGraph; }
    int GetUVPlaneGraph() const { return uvGraph; }

private:
    FrameForm form = FrameForm::None;
    BaseImage image;
    int yGraph = -1, uvGraph = -1;
};

} // namespace ReRuv

// Decoded movie frames on their way into a graph: as colours, or as two plane graphs from which the graphics
// card makes the colours.
#pragma once

#include "library/image/YuvPlanes.h"

namespace ReRuv {

// What movies need of the graphics front end, which fills it in when it starts.
struct MovieGraphics {
    bool (*takesPlanes)() = nullptr; // the renderer has shaders that turn plane graphs into colours
    int (*makePlaneGraph)(int width, int height, int channels) = nullptr; // 8 bits a channel; -1 on failure
    int (*upload)(const BaseImage& image, int graph) = nullptr;
};
void SetMovieGraphics(const MovieGraphics& graphics);
bool RendererTakesPlanes();

enum class FrameForm { None, Rgb, Planes };

// The frame on show in the form that was asked for. A frame is converted once, and only when it is wanted.
class MoviePicture {
public:
    MoviePicture() = default;
    MoviePicture(const MoviePicture&) = delete; // the plane graphs know where their handles are kept
    ~MoviePicture();

    void Set(const YuvPlanes& planes, FrameForm wanted); // as colours where plane graphs can't be had
    void Set(const BaseImage& colors);                   // copies the pixels and keeps their format
    void Outdate() { form = FrameForm::None; }

    FrameForm Form() const { return form; } // which of the following holds the frame
    const BaseImage& GetImage() const { return image; }
    int GetYPlaneGraph() const { return yGraph; }
    int GetUVPlaneGraph() const { return uvGraph; }

private:
    FrameForm form = FrameForm::None;
    BaseImage image;
    int yGraph = -1, uvGraph = -1;
};

} // namespace ReRuv

/*
 * Brings a decoded frame into the form that drawing needs. Planes are uploaded to two graphs if
 * the renderer, the plane sizes and both uploads allow it; otherwise they are converted into an
 * RGB image. Frames that arrive as colours are copied. `form` is set last, so it names a form
 * whose data is complete.
 */
#include "library/movie/MovieFrameConversion.h"

#include "library/core/HandleTable.h"

#include <cstring>

namespace ReRuv {
namespace {

MovieGraphics graphics;

// The shader scales positions in the Y plane to the UV plane, which is only exact for whole ratios.
bool HasWholeRatios(const YuvPlanes& planes) {
    // A Y plane 5 pixels wide with a UV plane of 3 leaves a remainder of 2, so such a frame
    // becomes RGB.
    return planes.y.width % planes.uv.width == 0 && planes.y.height % planes.uv.height == 0;
}

bool FillPlaneGraph(int& graph, const MoviePlane& plane, int channels) {
    // The graph is made for the first frame and then reused, so later planes are expected to have
    // the same size.
    if (graph == -1) {
        graph = graphics.makePlaneGraph(plane.width, plane.height, channels);
        // The handle table keeps this address, so the variable must not move while the graph
        // exists.
        SetHandleResetVariable(graph, &graph);
    }
    BaseImage image{.width = plane.width, .height = plane.height, .pitch = plane.pitch};
    image.pixels = const_cast<uint8_t*>(plane.pixels);
    image.format.channelCount = image.format.bytesPerPixel = uint8_t(channels);
    image.format.channelBits = 8;
    return graph != -1 && graphics.upload(image, graph) == 0;
}

// Gives the image this size and format. Reuses its memory when both are the same already.
bool Prepare(BaseImage& image, int width, int height, const ColorFormat& format) {
    if (image.width != width || image.height != height || !image.format.SameLayout(format))
        return MakeBaseImageWithFormat(width, height, format, image) == 0;
    image.format = format; // the palette may differ
    return true;
}

} // namespace

void SetMovieGraphics(const MovieGraphics& given) { graphics = given; }
// False as well while no graphics functions have been set.
bool RendererTakesPlanes() { return graphics.takesPlanes && graphics.takesPlanes(); }

MoviePicture::~MoviePicture() {
    DeleteHandle(yGraph);
    DeleteHandle(uvGraph);
}

void MoviePicture::Set(const YuvPlanes& planes, FrameForm wanted) {
    if (wanted == FrameForm::Planes && RendererTakesPlanes() && HasWholeRatios(planes) &&
        FillPlaneGraph(yGraph, planes.y, 1) && FillPlaneGraph(uvGraph, planes.uv, 2)) {
        form = FrameForm::Planes;
        return;
    }
    ColorFormat format;
    SetupColorFormatXRGB8(format);
    if (!Prepare(image, planes.y.width, planes.y.height, format)) return;
    ConvertYuvToRgb(planes, image);
    form = FrameForm::Rgb;
}

void MoviePicture::Set(const BaseImage& colors) {
    if (!Prepare(image, colors.width, colors.height, colors.format)) return;
    // Goes row by row, because the two images may differ in pitch.
    for (int y = 0; y < image.height; ++y)
        std::memcpy(image.Row(y), colors.Row(y), size_t(image.width) * image.format.bytesPerPixel);
    form = FrameForm::Rgb;
}

} // namespace ReRuv

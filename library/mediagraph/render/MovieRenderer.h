// The video renderer for movies. It doesn't draw: it keeps the picture that is due until the main thread
// takes it.
#pragma once

#include "library/image/BaseImage.h"
#include "library/mediagraph/render/VideoRenderer.h"

namespace ReRuv {

enum class MovieRendererSubtype { RGB24, RGB32, YV12, NV12, YUY2, UYVY, YVYU, NV11, RGB565, RGB555, RGB8 };

// A picture with its top row first.
struct RenderedPicture {
    MovieRendererSubtype subtype{};
    BaseImage colors; // in RGB; if there are planes, only the first picture of the stream has this
    BaseImage y, uv;  // Y bytes and pairs of U and V; without pixels when no planes are made

    bool HasPlanes() const { return y.pixels != nullptr; }
};

class D_CMovieRender final : public D_CBaseVideoRenderer {
public:
    // With `makesPlanes`, YUV pictures are only split into planes, and a graphics card converts their
    // colours.
    explicit D_CMovieRender(bool makesPlanes, D_IUnknown* outerObject = nullptr);

    VIDEOINFOHEADER PictureSize(); // 0 × 0 before a connection

    // Returns true when a new picture has become due. The renderer then swaps it for the caller's picture and
    // reuses the memory of that one. So the streaming thread never writes into a picture that is being read.
    bool TakeNewFrame(RenderedPicture& picture);

private:
    struct Subtype;

    HRESULT TestInputType(const AM_MEDIA_TYPE& type) override;
    HRESULT InputMediaTypeSet(const AM_MEDIA_TYPE& type) override;
    HRESULT PresentSample(D_IMediaSample& sample) override;

    static const Subtype* FindSubtype(const GUID& id);
    bool EnsureBuffers();
    int64_t SampleSize() const;
    void WriteColors(const uint8_t* data);

    const bool planesAllowed;
    bool firstRgbFrameDone = false;

    D_CCritSec pictureLock; // guards the members below
    const Subtype* subtype = nullptr;
    ColorFormat colorFormat;
    int width = 0, height = 0;
    bool isBottomUp = false;
    RenderedPicture latest;
    bool newFrame = false;
};

std::unique_ptr<D_CMovieRender> CreateMovieRenderer(bool makesPlanes);

} // namespace ReRuv

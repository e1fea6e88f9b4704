// The video renderer of movies. It draws nothing: it keeps the picture that is due until the main thread
// takes it.
#pragma once

#include "library/image/BaseImage.h"
#include "library/mediagraph/render/VideoRenderer.h"

namespace ReRuv {

enum class MovieRendererSubtype { RGB24, RGB32, YV12, NV12, YUY2, UYVY, YVYU, NV11, RGB565, RGB555, RGB8 };

// As the stream's type makes it, with rows from the top.
struct RenderedPicture {
    MovieRendererSubtype subtype{};
    BaseImage colors; // RGB as it came, YUV as XRGB; where there are planes, of the very first picture only
    BaseImage y, uv;  // a byte, and a pair of U and V, for each pixel of theirs; without pixels when not made

    bool HasPlanes() const { return y.pixels != nullptr; }
};

class D_CMovieRender final : public D_CBaseVideoRenderer {
public:
    // With `makesPlanes` YUV pictures are only sorted, for a graphics card that makes their colours.
    explicit D_CMovieRender(bool makesPlanes, D_IUnknown* outerObject = nullptr);

    VIDEOINFOHEADER PictureSize(); // 0 × 0 before a connection

    // True when a picture has become due since the last call: the renderer trades it for the caller's, whose
    // memory it uses next. So nobody reads what the streaming thread writes.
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

    D_CCritSec pictureLock; // of all that follows
    const Subtype* subtype = nullptr;
    ColorFormat colorFormat;
    int width = 0, height = 0;
    bool isBottomUp = false;
    RenderedPicture latest;
    bool newFrame = false;
};

std::unique_ptr<D_CMovieRender> CreateMovieRenderer(bool makesPlanes);

} // namespace ReRuv

// What a file's pictures and its sound look like to the pins of the decoder: one piece after the other, each
// of which fills a sample. A stream serves one thread at a time; what it says of itself never changes.
#pragma once

#include "library/mediagraph/interfaces/Samples.h"

#include <memory>

namespace ReRuv {

class DecodedStream {
public:
    struct Piece {
        REFERENCE_TIME start = 0, stop = 0; // in the file
    };

    virtual ~DecodedStream() = default;

    virtual void Seek(REFERENCE_TIME time) = 0;    // the next piece may begin earlier
    virtual std::optional<Piece> DecodeNext() = 0; // nothing at the end
    virtual void Fill(D_IMediaSample& sample) = 0; // with that piece

    AM_MEDIA_TYPE type;
    int32_t sampleSize = 0; // the most bytes of a piece
    REFERENCE_TIME duration = 0;
    double frameTime = 0; // of pictures
};

// In which form pictures are wanted. Those of an odd size come as RGB32 anyway: YV12 would lose their edge.
enum class PictureForm { RGB32, YV12 };

// Each is null when the bytes hold nothing of the kind.
std::unique_ptr<DecodedStream> OpenPictureStream(Ref<D_IAsyncReader> file, PictureForm form);
std::unique_ptr<DecodedStream> OpenSoundStream(Ref<D_IAsyncReader> file);
std::unique_ptr<DecodedStream> OpenMpegAudioStream(D_IAsyncReader& file); // bare frames of any formats

} // namespace ReRuv

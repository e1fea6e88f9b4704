// The pictures or the sound of a file, as the decoder's output pins need them: in pieces that each fill one
// sample. Use a stream from one thread at a time. Its data members never change.
#pragma once

#include "library/mediagraph/interfaces/Samples.h"

#include <memory>

namespace ReRuv {

class DecodedStream {
public:
    struct Piece {
        REFERENCE_TIME start = 0, stop = 0; // times in the file
    };

    virtual ~DecodedStream() = default;

    virtual void Seek(REFERENCE_TIME time) = 0;    // the next piece may begin earlier
    virtual std::optional<Piece> DecodeNext() = 0; // nothing at the end
    virtual void Fill(D_IMediaSample& sample) = 0; // with the piece that was decoded last

    AM_MEDIA_TYPE type;
    int32_t sampleSize = 0; // size of the largest piece in bytes
    REFERENCE_TIME duration = 0;
    double frameTime = 0; // duration of one picture; 0 for sound
};

// The pixel format of pictures. Those with an odd width or height are always RGB32, because YV12 would lose
// their edge.
enum class PictureForm { RGB32, YV12 };

// Each returns null when the file has no such stream.
std::unique_ptr<DecodedStream> OpenPictureStream(Ref<D_IAsyncReader> file, PictureForm form);
std::unique_ptr<DecodedStream> OpenSoundStream(Ref<D_IAsyncReader> file);
std::unique_ptr<DecodedStream> OpenMpegAudioStream(D_IAsyncReader& file); // MP3 frames of changing formats

} // namespace ReRuv

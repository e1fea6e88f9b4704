/*
 * Joins a packet source to its decoder: `ReadFrame` feeds packets until a frame comes out, and
 * `Seek` moves the source and clears the decoder.
 */
#include "platform/media/MovieReader.h"

namespace Platform {

std::unique_ptr<MovieReader> MovieReader::Open(MediaBytes bytes, int64_t mostPixels) {
    auto source = VideoSource::Open(std::move(bytes), mostPixels);
    auto decoder = source ? VideoDecoder::Open(source->Coding()) : nullptr;
    return decoder ? std::make_unique<MovieReader>(std::move(source), std::move(decoder)) : nullptr;
}

MovieReader::MovieReader(std::unique_ptr<VideoSource> source, std::unique_ptr<VideoDecoder> decoder)
    : source(std::move(source)), decoder(std::move(decoder)) {}

std::optional<VideoFrame> MovieReader::ReadFrame() {
    while (true) {
        // The decoder is emptied before it gets another packet. Once the source has ended, an
        // empty result here means that the last held frame is out.
        const auto frame = decoder->Receive();
        if (frame || sourceEnded) return frame;
        const auto packet = source->ReadPacket();
        sourceEnded = !packet;
        packet ? decoder->Send(*packet) : decoder->SendEnd();
    }
}

bool MovieReader::Seek(int64_t time) {
    // When the source can't seek, the decoder and `sourceEnded` stay as they were.
    if (!source->Seek(time)) return false;
    decoder->Reset();
    sourceEnded = false;
    return true;
}

} // namespace Platform

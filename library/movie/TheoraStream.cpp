/*
 * Indexes a Theora stream once, then decodes any of its pictures by packet number. `Open` reads
 * the headers, starts the decoder and runs through all packets, noting key frames, pages where
 * reading can restart, and the last time frame that each packet covers. Packet numbers leave out
 * headers, both in the index and while decoding, so `nextPacket` matches the tables.
 * `DecodePicture` goes on from the present position when it can; otherwise it restarts at a page
 * at or before the key frame. File position, decoder state and `nextPacket` must move together.
 */
#include "library/movie/TheoraStream.h"

#include "library/core/Log.h"
#include "library/core/Math.h"
#include "library/movie/MoviePath.h"
#include "library/movie/OggPackets.h"
#include "library/movie/TheoraSetup.h"

#include <algorithm>
#include <array>
#include <theora/theora.h>
#include <theora/theoradec.h>

namespace ReRuv {
namespace {

constexpr int HeaderCount = 3;
constexpr int MostSkippedFrames = 10'000; // between two packets; a longer gap is a damaged stamp
// Ends the indexing of endless streams. One more packet adds at most `MostSkippedFrames`, so the
// sum still fits an int.
constexpr int MostFrames = 1 << 30;

bool StartsLikeOgg(FileStream& file) {
    std::array<uint8_t, 4> start{};
    file.Read(start);
    return start == std::array<uint8_t, 4>{'O', 'g', 'g', 'S'};
}

// The result is negative for headers only; an empty packet gives 0 and so counts as a picture.
bool IsHeader(ogg_packet& packet) { return theora_packet_iskeyframe(&packet) < 0; }

// False, with the table's name in the log, when it can't grow.
template <class Entry>
bool Append(std::vector<Entry>& table, Entry entry, std::string_view name) try {
    table.push_back(entry);
    return true;
} catch (const std::bad_alloc&) {
    LogFormat("Theora %s情報格納用メモリの確保に失敗しました", name);
    return false;
}

// The visible part of a plane that has one sample for each block of `across` x `down` pixels.
MoviePlane ShownPart(const uint8_t* pixels, int pitch, const theora_info& info, int across, int down) {
    // Offsets are in full-size pixels: with 2 x 2 blocks, an offset of 8 across and 16 down skips
    // 4 samples and 8 rows. Sizes round up, so 853 visible pixels need 427 samples.
    return {pixels + int64_t(info.offset_y / down) * pitch + info.offset_x / across,
            (int(info.frame_width) + across - 1) / across, (int(info.frame_height) + down - 1) / down, pitch};
}

} // namespace

struct TheoraStream::Decoder {
    Decoder() {
        theora_info_init(&info);
        theora_comment_init(&comment);
    }
    ~Decoder() {
        // The state refers to `info`, so it is cleared first.
        theora_clear(&state);
        theora_comment_clear(&comment);
        theora_info_clear(&info);
    }

    bool TakeHeader(ogg_packet& packet) {
        // The check must come first, since libtheora may not see a header that fails it.
        return IsSaneTheoraHeader(packet) && theora_decode_header(&info, &comment, &packet) == 0;
    }

    bool Start() {
        // The visible size must not be zero, as the frame stock divides by it. The limits apply to
        // the coded size, which can be larger than the visible one and is what the decoder works
        // on.
        const bool isPossible = info.frame_width > 0 && info.frame_height > 0 && info.width <= MaxImageSide &&
                                info.height <= MaxImageSide &&
                                int64_t(info.width) * info.height <= MostMoviePixels;
        return isPossible && theora_decode_init(&state, &info) == 0;
    }

    // An empty packet and a damaged one leave the picture as it is.
    void Feed(ogg_packet& packet) {
        if (packet.bytes > 0 && theora_decode_packetin(&state, &packet) == 0) hasPicture = true;
        // Keeps the decoder's position in step with the stream after a jump.
        if (packet.granulepos >= 0)
            theora_control(&state, TH_DECCTL_SET_GRANPOS, &packet.granulepos, sizeof packet.granulepos);
    }

    bool CopyPicture(YuvBuffer& picture) {
        yuv_buffer yuv;
        if (!hasPicture || theora_decode_YUVout(&state, &yuv) != 0) return false;
        // How many pixels share one colour sample: a 640 x 480 picture with 320 x 240 colour
        // planes gives 2 and 2.
        const int across = yuv.y_width / yuv.uv_width, down = yuv.y_height / yuv.uv_height;
        picture.Assign(ShownPart(yuv.y, yuv.y_stride, info, 1, 1),
                       ShownPart(yuv.u, yuv.uv_stride, info, across, down),
                       ShownPart(yuv.v, yuv.uv_stride, info, across, down));
        return true;
    }

    theora_info info;
    theora_comment comment;
    // Zeroed, so that the destructor can clear it even when `Start` never got as far as the
    // decoder.
    theora_state state{};
    bool hasPicture = false;
};

TheoraStream::TheoraStream(std::unique_ptr<FileStream> file)
    : packets(std::make_unique<OggPackets>(std::move(file))), decoder(std::make_unique<Decoder>()) {}

TheoraStream::~TheoraStream() = default;

std::unique_ptr<TheoraStream> TheoraStream::Open(std::unique_ptr<FileStream> file) {
    // The check moves the file position, which does no harm: `OggPages` goes back to 0 when it is
    // constructed.
    if (!file || !StartsLikeOgg(*file)) return nullptr;
    auto stream = std::make_unique<TheoraStream>(std::move(file));
    if (!stream->ReadHeaders() || !stream->BuildIndex()) return nullptr;
    // A stream without pictures is refused, since the frame stock needs at least one packet.
    return stream->PacketCount() > 0 ? std::move(stream) : nullptr;
}

int TheoraStream::Width() const { return int(decoder->info.frame_width); }
int TheoraStream::Height() const { return int(decoder->info.frame_height); }

double TheoraStream::FrameRate() const {
    return double(decoder->info.fps_numerator) / decoder->info.fps_denominator;
}

int TheoraStream::PacketOf(int timeFrame) const {
    // Finds the first packet that lasts until the frame or longer: with last frames 0, 3 and 4,
    // frames 1 to 3 belong to packet 1. The table must be sorted.
    return int(std::ranges::lower_bound(lastTimeFrames, timeFrame) - lastTimeFrames.begin());
}

int TheoraStream::FrameInReach(int now, int later, int packets) const {
    // Packets after `decoded` up to `wanted` have to be decoded; a key frame in between saves
    // those before it. Going from packet 10 to 20 with 4 allowed stops at the last frame of packet
    // 14, but with a key frame at 18 only 3 are needed and `later` is reached.
    const int wanted = PacketOf(later), decoded = std::max(PacketOf(now), KeyFrameFor(wanted) - 1);
    if (wanted - decoded <= packets) return later;
    // At least one frame further, so that playback can't stand still.
    return std::max(lastTimeFrames[size_t(decoded + packets)], now + 1);
}

bool TheoraStream::ReadHeaders() {
    if (!packets->ChooseStream([&](ogg_packet& packet) { return decoder->TakeHeader(packet); })) return false;
    ogg_packet packet;
    // Starts at 1 because `ChooseStream` has used up the first header.
    for (int header = 1; header < HeaderCount; ++header)
        if (!packets->Next(packet) || !decoder->TakeHeader(packet)) return false;
    return decoder->Start();
}

// Only the last packet of a page has a time stamp, which says when its picture ends.
int TheoraStream::NextTimeFrame(int previous, int64_t granulePosition) const {
    if (granulePosition < 0) return previous + 1;
    const int stamped =
        TruncateToInt(theora_granule_time(&decoder->state, granulePosition) / (1 / FrameRate()));
    // After frame 9, a stamp of 12 is taken, but one of 20000 is beyond 10009 and gives 10, as if
    // there were none.
    return stamped >= 0 && stamped <= previous + MostSkippedFrames ? stamped : previous + 1;
}

bool TheoraStream::BuildIndex() {
    // This first entry gives `RestartBefore` something to step back to even when no later page
    // qualifies.
    restartPages = {RestartPage{}};
    int timeFrame = -1, lastTimeFrame = 0;
    ogg_packet packet;
    while (timeFrame < MostFrames && packets->Next(packet)) {
        if (IsHeader(packet)) continue;
        const bool isKeyFrame = theora_packet_iskeyframe(&packet) == 1;
        // `PacketCount()` is still the number of this packet here, because `lastTimeFrames` grows
        // only at the end of the loop.
        if (isKeyFrame && !Append(keyFrames, PacketCount(), "キーフレーム")) return false;
        const std::optional<int64_t> offset = packets->RestartOffset();
        if (offset && !Append(restartPages, {*offset, PacketCount()}, "ページ")) return false;
        timeFrame = NextTimeFrame(timeFrame, packet.granulepos);
        // Encoders leave out repeated frames: the picture before stays until this one begins.
        if (PacketCount() > 0) lastTimeFrames.back() = std::max(lastTimeFrames.back(), timeFrame - 2);
        // A stamp may go backwards; the running maximum keeps the table sorted for the search in
        // `PacketOf`.
        lastTimeFrame = std::max(lastTimeFrame, timeFrame);
        if (!Append(lastTimeFrames, lastTimeFrame, "タイムフレームとデータフレーム対応")) return false;
    }
    // Indexing has read to the end, so go back for the first decoding.
    RestartBefore(0);
    return true;
}

int TheoraStream::KeyFrameFor(int packet) const {
    // With key frames 0, 30 and 60, packets 30 to 59 give 30. A packet before the first key frame
    // gives 0.
    const auto after = std::ranges::upper_bound(keyFrames, packet);
    return after == keyFrames.begin() ? 0 : after[-1];
}

void TheoraStream::RestartBefore(int packet) {
    // The last page whose first packet isn't beyond the wanted one: with pages at packets 0, 4 and
    // 9, packet 7 restarts at 4, and `DecodePackets` passes over what comes before its `first`.
    const RestartPage& page =
        std::ranges::upper_bound(restartPages, packet, {}, &RestartPage::firstPacket)[-1];
    packets->Restart(page.offset);
    nextPacket = page.firstPacket;
}

// Decodes the packets from `first` to `last`, and skips those before `first`.
bool TheoraStream::DecodePackets(int first, int last) {
    ogg_packet packet;
    while (nextPacket <= last) {
        if (!packets->Next(packet)) return false;
        if (IsHeader(packet)) continue;
        // Skipped packets are counted too, or the numbers would no longer match the index.
        if (nextPacket++ >= first) decoder->Feed(packet);
    }
    return true;
}

bool TheoraStream::DecodePicture(int packet, YuvBuffer& picture) {
    const int keyFrame = KeyFrameFor(packet);
    // The decoder holds the picture of `nextPacket - 1`. With `nextPacket` 41 and key frames 30
    // and 60, packet 40 is just copied again, 42 decodes 41 and 42, 39 goes back to 30, and 70
    // jumps ahead to 60.
    if (packet + 1 < nextPacket || keyFrame > nextPacket) RestartBefore(keyFrame);
    return DecodePackets(keyFrame, packet) && decoder->CopyPicture(picture);
}

} // namespace ReRuv

/*
 * Locates frames by walking the bytes between the ID3 tags: at each place a possible header is
 * read, its frame is kept if a matching one lies directly before or after it, and otherwise the
 * walk moves on by one byte. `FindMp3Frames` and `FindMp3Runs` both build on this walk and store
 * frames as offsets into the whole file, tags included. Both also refuse a file in which the
 * frames fill no more than half of the sound part.
 */
#include "library/sound/convert/Mp3Frames.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace ReRuv {
namespace {

// Thousands of bits per second by index: MPEG-1 layers 1 to 3, MPEG-2 layer 1, MPEG-2 layers 2 and 3.
constexpr std::array<std::array<int, 15>, 5> BitRates = {{
    {0, 32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448},
    {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384},
    {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
    {0, 32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256},
    {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
}};
constexpr std::array<int, 3> SampleRates = {44100, 48000, 32000}; // for MPEG-1; others have a half or quarter

bool StartsWith(std::span<const uint8_t> bytes, std::string_view text) {
    return bytes.size() >= text.size() && std::equal(text.begin(), text.end(), bytes.begin());
}

// The file without the ID3 tags before and after the sound.
std::span<const uint8_t> SoundPart(std::span<const uint8_t> file) {
    constexpr size_t EndTagSize = 128;
    if (file.size() > EndTagSize && StartsWith(file.last(EndTagSize), "TAG"))
        file = file.first(file.size() - EndTagSize);
    if (!StartsWith(file, "ID3") || file.size() < 10) return file;
    const bool hasFooter = file[3] == 4 && file[5] & 0x10;
    // The tag's size has four bytes of 7 bits each and leaves out header and footer: bytes 0, 0,
    // 2, 1 give 257, so 267 bytes are cut off when there is no footer.
    size_t size = hasFooter ? 20 : 10;
    for (int i = 0; i < 4; ++i) size += size_t(file[size_t(6 + i)] & 0x7F) << (3 - i) * 7;
    return file.subspan(std::min(size, file.size()));
}

struct FoundFrame {
    Mp3Header header;
    std::span<const uint8_t> bytes;
};

// Random bytes sometimes look like a header, so one counts only next to a frame of the same format.
std::vector<FoundFrame> WalkFrames(std::span<const uint8_t> rest) {
    std::vector<FoundFrame> frames;
    const auto hasNeighbour = [&](const Mp3Header& header, size_t size) {
        // The previous frame must end exactly where this one starts. That lets the last frame of a
        // file count, as nothing follows it.
        if (!frames.empty() && std::to_address(frames.back().bytes.end()) == rest.data() &&
            frames.back().header.SameFormat(header))
            return true;
        const std::optional<Mp3Header> next = ReadMp3Header(rest.subspan(size));
        return next && next->SameFormat(header);
    };
    while (!rest.empty()) {
        const std::optional<Mp3Header> header = ReadMp3Header(rest);
        // The last frame may be cut short by the end of the sound.
        const size_t size = header ? std::min(size_t(header->frameBytes), rest.size()) : 0;
        const bool isFrame = header && hasNeighbour(*header, size);
        if (isFrame) frames.push_back({*header, rest.first(size)});
        rest = rest.subspan(isFrame ? size : 1);
    }
    return frames;
}

} // namespace

std::optional<Mp3Header> ReadMp3Header(std::span<const uint8_t> bytes) {
    // A header begins with 11 set bits.
    if (bytes.size() < 4 || bytes[0] != 0xFF || bytes[1] < 0xE0) return std::nullopt;
    constexpr int Mpeg1 = 3, Mpeg2 = 2, Reserved = 1;
    // The layer bits count down: 3 is layer 1, 1 is layer 3, and 0 is reserved and gives 4.
    const int version = bytes[1] >> 3 & 3, layer = 4 - (bytes[1] >> 1 & 3);
    const int bitRateIndex = bytes[2] >> 4, rateIndex = bytes[2] >> 2 & 3, padding = bytes[2] >> 1 & 1;
    if (version == Reserved || layer == 4 || bitRateIndex == 15 || rateIndex == 3) return std::nullopt;

    Mp3Header header;
    header.layer = layer;
    header.channels = bytes[3] >= 0xC0 ? 1 : 2;
    header.sampleRate = SampleRates[size_t(rateIndex)] / (version == Mpeg1 ? 1 : version == Mpeg2 ? 2 : 4);
    const size_t table = size_t(version == Mpeg1 ? layer - 1 : layer == 1 ? 3 : 4);
    const int bitRate = BitRates[table][size_t(bitRateIndex)];
    const bool isHalf = layer == 3 && version != Mpeg1;
    header.frameSamples = layer == 1 ? 384 : isHalf ? 576 : 1152;
    // MPEG-1 layer 3 with 128 kbit/s at 44100 Hz: 144000 * 128 / 44100 gives 417 bytes, 418 with
    // padding. Layer 1 counts in units of 4 bytes, so the division must round before the
    // multiplication.
    header.frameBytes = layer == 1 ? (12000 * bitRate / header.sampleRate + padding) * 4
                                   : (isHalf ? 72000 : 144000) * bitRate / header.sampleRate + padding;
    if (bitRate == 0) return std::nullopt; // the header doesn't tell the length
    return header;
}

std::optional<Mp3Frames> FindMp3Frames(std::span<const uint8_t> file) {
    const std::span<const uint8_t> sound = SoundPart(file);
    std::vector<FoundFrame> frames = WalkFrames(sound);
    if (frames.empty()) return std::nullopt;

    constexpr int MostOddFrames = 4; // some files begin with a few frames of a lower rate
    // Of equal rates this gives the first frame, so the frames before it all have a lower rate.
    const auto first =
        std::ranges::max_element(frames, {}, [](const FoundFrame& frame) { return frame.header.sampleRate; });
    if (first - frames.begin() > MostOddFrames) return std::nullopt;

    Mp3Frames found{first->header, {}};
    size_t covered = 0;
    for (const FoundFrame& frame : std::span(first, frames.end())) {
        if (!frame.header.SameFormat(found.header)) return std::nullopt;
        found.frames.push_back({size_t(frame.bytes.data() - file.data()), frame.bytes.size()});
        covered += frame.bytes.size();
    }
    // Chance matches in other data cover little of it, while real MPEG audio is nearly all frames.
    return covered > sound.size() / 2 ? std::optional(std::move(found)) : std::nullopt;
}

std::vector<Mp3Frames> FindMp3Runs(std::span<const uint8_t> file) {
    const std::span<const uint8_t> sound = SoundPart(file);
    std::vector<Mp3Frames> runs;
    size_t covered = 0;
    for (const FoundFrame& frame : WalkFrames(sound)) {
        // A format that comes back later starts a new run, so the runs keep the order of the file.
        if (runs.empty() || !frame.header.SameFormat(runs.back().header)) runs.push_back({frame.header, {}});
        runs.back().frames.push_back({size_t(frame.bytes.data() - file.data()), frame.bytes.size()});
        covered += frame.bytes.size();
    }
    if (covered <= sound.size() / 2) runs.clear();
    return runs;
}

} // namespace ReRuv

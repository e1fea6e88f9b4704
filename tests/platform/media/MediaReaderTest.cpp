/*
 * Feeds pictures, sounds and films that are built byte by byte in memory to the decoders, so no
 * sample files are needed. Two overloads of Put append text and little-endian numbers. The wave
 * and film builders use them to make whole files, which the tests pass to DecodePicture,
 * SoundReader or MovieReader. The expected results follow from the numbers that went into the
 * builders, so a change there must be matched in the tests.
 */
#include "platform/media/MediaPicture.h"
#include "platform/media/MovieReader.h"
#include "platform/media/SoundReader.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <zlib.h>

namespace Platform {
namespace {

using Bytes = std::vector<uint8_t>;

void Put(Bytes& out, std::string_view text) { out.insert(out.end(), text.begin(), text.end()); }
void Put(Bytes& out, uint64_t value, int size) {
    for (int i = 0; i < size; ++i) out.push_back(uint8_t(value >> 8 * i));
}

// An animated picture in a format that our own loaders don't know: 2 x 1 pixels, red and blue.
const Bytes SmallGif = {'G', 'I',  'F', '8', '9', 'a', 2, 0, 1, 0, 0x80, 0, 0, 255,  0,    0, 0,   0,
                        255, 0x2C, 0,   0,   0,   0,   2, 0, 1, 0, 0,    2, 2, 0x44, 0x0A, 0, 0x3B};

// A mono file of 24 bits with the extensible header that many editors write. Sample i has the value i << 8.
Bytes ExtensibleWave(int frames) {
    Bytes out;
    // The 60 counts what follows the size field apart from the samples: 4 bytes for WAVE, 8 + 40
    // for the format chunk and 8 for the head of the data chunk.
    Put(out, "RIFF"), Put(out, uint32_t(60 + frames * 3), 4), Put(out, "WAVEfmt "), Put(out, 40, 4);
    Put(out, 0xFFFE, 2), Put(out, 1, 2), Put(out, 22050, 4), Put(out, 22050 * 3, 4), Put(out, 3, 2),
        Put(out, 24, 2);
    Put(out, 22, 2), Put(out, 24, 2), Put(out, 4, 4), Put(out, 1, 2);
    for (uint8_t byte : {0, 0, 0, 0, 0x10, 0, 0x80, 0, 0, 0xAA, 0, 0x38, 0x9B, 0x71}) out.push_back(byte);
    Put(out, "data"), Put(out, uint32_t(frames * 3), 4);
    // The lowest of the three bytes is 0, so the upper 16 bits are i itself: 12345 is stored as 00
    // 39 30 and reads back as 12345 in 16 bits.
    for (int i = 0; i < frames; ++i) Put(out, uint32_t(i) << 8, 3);
    return out;
}

TEST(MediaReader, DecodesAPictureAndKeepsTheLimit) {
    auto picture = DecodePicture(SmallGif, 100);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 2);
    EXPECT_EQ(picture->height, 1);
    // Pixels come out as blue, green, red, alpha, so red is 0, 0, 255, 255.
    EXPECT_EQ(picture->pixels, (Bytes{0, 0, 255, 255, 255, 0, 0, 255}));
    EXPECT_FALSE(DecodePicture(SmallGif, 1));
}

// Streams that claim 16 x 16 pixels, and whose only frame is a square of another size.
Bytes AviOfGreySquares(int streams, uint32_t side) {
    const auto put = [](Bytes& out, std::string_view name, const Bytes& content) {
        Put(out, name), Put(out, uint32_t(content.size()), 4);
        out.insert(out.end(), content.begin(), content.end());
    };
    const auto list = [](std::string_view kind, const Bytes& content) {
        Bytes out;
        Put(out, kind);
        out.insert(out.end(), content.begin(), content.end());
        return out;
    };
    Bytes png, film, frames;
    const auto bigEndian = [&](uint32_t value) {
        for (int shift = 24; shift >= 0; shift -= 8) png.push_back(uint8_t(value >> shift));
    };
    Put(png, "\x89PNG\r\n\x1A\n");
    // Put(png, 8, 5) writes an 8 and four zeros: 8 bits per sample, plain grey, and no
    // interlacing.
    bigEndian(13), Put(png, "IHDR"), bigEndian(side), bigEndian(side), Put(png, 8, 5), bigEndian(0);
    // A row is a filter byte of 0 and then one byte per pixel, hence side + 1.
    const Bytes rows(size_t(side + 1) * side);
    uLongf size = compressBound(rows.size());
    Bytes packed(size);
    compress(packed.data(), &size, rows.data(), rows.size());
    bigEndian(uint32_t(size)), Put(png, "IDAT"), png.insert(png.end(), packed.begin(), packed.begin() + size);
    bigEndian(0), bigEndian(0), Put(png, "IEND"), bigEndian(0); // nobody asks for the checksums
    // Chunks in the film must start at even offsets. The added byte counts as content, because put
    // writes no padding of its own.
    if (png.size() % 2) png.push_back(0);

    Bytes header;
    for (uint32_t value : {40000, 0, 0, 0, 1, 0, streams, 0, 16, 16, 0, 0, 0, 0}) Put(header, value, 4);
    put(film, "avih", header);
    for (int i = 0; i < streams; ++i) {
        Bytes stream, times, format;
        Put(times, "vidsMPNG");
        for (uint32_t value : {0, 0, 0, 1, 25, 0, 1, 0, 0, 0, 0, 0}) Put(times, value, 4);
        for (uint32_t value : {40, 16, 16, 24 << 16 | 1}) Put(format, value, 4);
        Put(format, "MPNG"), format.resize(40);
        put(stream, "strh", times), put(stream, "strf", format);
        put(film, "LIST", list("strl", stream));
        put(frames, std::string{char('0' + i / 10), char('0' + i % 10)} + "dc", png);
    }
    Bytes content, out;
    put(content, "LIST", list("hdrl", film)), put(content, "LIST", list("movi", frames));
    put(out, "RIFF", list("AVI ", content));
    return out;
}

TEST(MediaReader, AllPicturesOfAFilmTogetherGetTheMemoryOfALargeOne) {
    // The limit is 4096 * 4096 = 16,777,216 pixels. One frame of 4000 * 4000 = 16,000,000 fits and
    // 4200 * 4200 = 17,640,000 doesn't; twelve streams fit with 12,000,000 in total but not with
    // 192,000,000. The headers claim 16 x 16, so only the frames reveal the real size.
    const struct {
        int streams;
        uint32_t side;
        bool plays;
    } cases[] = {{1, 4000, true}, {1, 4200, false}, {12, 1000, true}, {12, 4000, false}};
    for (const auto& [streams, side, plays] : cases) {
        const Bytes film = AviOfGreySquares(streams, side);
        const auto reader = MovieReader::Open(MediaBytesOf(film), 4096 * 4096);
        EXPECT_EQ(reader && reader->ReadFrame(), plays) << streams << ' ' << side;
    }
}

TEST(MediaReader, DamagedFilesAreHarmless) {
    Bytes wave = ExtensibleWave(100);
    std::vector<int16_t> out(1000);
    // Each file is cut off at every length and, separately, gets each single byte inverted.
    // Nothing is asserted about the results: the test fails only if a decoder crashes.
    for (const Bytes& whole : {SmallGif, wave})
        for (size_t size = 0; size < whole.size(); ++size) {
            Bytes cut(whole.begin(), whole.begin() + size), flipped = whole;
            flipped[size] ^= 0xFF;
            for (const Bytes& bytes : {cut, flipped}) {
                DecodePicture(bytes, 1000);
                if (auto track = SoundReader::Open(MediaBytesOf(bytes))) track->Read(out);
            }
        }
}

TEST(MediaReader, SeeksToTheSample) {
    Bytes wave = ExtensibleWave(30000);
    auto track = SoundReader::Open(MediaBytesOf(wave));
    ASSERT_TRUE(track);
    EXPECT_EQ(track->Channels(), 1);
    EXPECT_EQ(track->SampleRate(), 22050);
    EXPECT_EQ(track->FrameCount(), 30000);
    std::vector<int16_t> out(40000);
    // There is room for 40000, but reading stops at the end of the sound. The seeks below
    // therefore start from an exhausted track.
    EXPECT_EQ(track->Read(out), 30000);
    for (int start : {0, 1, 12345, 29999}) {
        ASSERT_TRUE(track->Seek(start));
        ASSERT_EQ(track->Read(std::span(out).first(1)), 1);
        EXPECT_EQ(out[0], int16_t(start));
    }
    EXPECT_FALSE(track->Seek(30001));
}

} // namespace
} // namespace Platform

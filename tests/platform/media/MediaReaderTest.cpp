#include "platform/media/MediaPicture.h"
#include "platform/media/SoundReader.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

namespace Platform {
namespace {

using Bytes = std::vector<uint8_t>;

void Put(Bytes& out, std::string_view text) { out.insert(out.end(), text.begin(), text.end()); }
void Put(Bytes& out, uint32_t value, int size) {
    for (int i = 0; i < size; ++i) out.push_back(uint8_t(value >> 8 * i));
}

// An animated picture in a format that our own loaders don't know: 2 x 1 pixels, red and blue.
const Bytes SmallGif = {'G', 'I',  'F', '8', '9', 'a', 2, 0, 1, 0, 0x80, 0, 0, 255,  0,    0, 0,   0,
                        255, 0x2C, 0,   0,   0,   0,   2, 0, 1, 0, 0,    2, 2, 0x44, 0x0A, 0, 0x3B};

// A mono file of 24 bits with the extensible header that many editors write. Sample i has the value i << 8.
Bytes ExtensibleWave(int frames) {
    Bytes out;
    Put(out, "RIFF"), Put(out, uint32_t(60 + frames * 3), 4), Put(out, "WAVEfmt "), Put(out, 40, 4);
    Put(out, 0xFFFE, 2), Put(out, 1, 2), Put(out, 22050, 4), Put(out, 22050 * 3, 4), Put(out, 3, 2),
        Put(out, 24, 2);
    Put(out, 22, 2), Put(out, 24, 2), Put(out, 4, 4), Put(out, 1, 2);
    for (uint8_t byte : {0, 0, 0, 0, 0x10, 0, 0x80, 0, 0, 0xAA, 0, 0x38, 0x9B, 0x71}) out.push_back(byte);
    Put(out, "data"), Put(out, uint32_t(frames * 3), 4);
    for (int i = 0; i < frames; ++i) Put(out, uint32_t(i) << 8, 3);
    return out;
}

TEST(MediaReader, DecodesAPictureAndKeepsTheLimit) {
    auto picture = DecodePicture(SmallGif, 100);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 2);
    EXPECT_EQ(picture->height, 1);
    EXPECT_EQ(picture->pixels, (Bytes{0, 0, 255, 255, 255, 0, 0, 255}));
    EXPECT_FALSE(DecodePicture(SmallGif, 1));
}

TEST(MediaReader, DamagedFilesAreHarmless) {
    Bytes wave = ExtensibleWave(100);
    std::vector<int16_t> out(1000);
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

/*
 * Builds sound files in memory, by hand or with real encoders, and checks what SoundConverter
 * makes of them: samples, lengths, loop points or a refusal. Open puts the bytes into a memory
 * stream, and Decode reads all samples through it. Wave files are put together from chunks whose
 * stated sizes may lie, and one Vorbis file is packed bit by bit, because an encoder would not
 * write it. Where it matters which decoder answers, the skip flags shut out the others. The last
 * test damages files and asks only that opening, seeking and reading come to an end.
 */
#include "authoring/SoundWriter.h"
#include "library/files/ByteWriter.h"
#include "library/sound/convert/Mp3Frames.h"
#include "library/sound/convert/SoundConverter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ogg/ogg.h>
#include <random>

namespace ReRuv {
namespace {

using namespace Authoring;

using Samples = std::vector<int16_t>;

std::unique_ptr<SoundConverter> Open(const FileBytes& file, int skipped = 0) {
    return SoundConverter::Open(CreateMemoryStream(file), skipped);
}

// A refused file gives an empty list, just as a file without samples does. Tests that have to tell
// the two apart use Open.
Samples Decode(const FileBytes& file) {
    const auto converter = Open(file);
    const auto data = converter ? converter->DecodeAll(1'000'000) : nullptr;
    return data ? Samples(data->samples.begin(), data->samples.end()) : Samples();
}

struct Chunk {
    std::string name;
    FileBytes data;
    int64_t size = -1; // as the chunk's header says; -1: the true size
};

// Lets the callback fill a fresh writer and returns what it wrote, so that chunks can be built
// inside an expression.
template <class Write>
FileBytes Bytes(Write write) {
    ByteWriter out;
    write(out);
    return out.Take();
}

// The contents of a "fmt " chunk, 16 bytes or 18 with an empty extension. Tag 1 means whole
// numbers and 3 means floats. The block size is given apart from the bits, so that the two can
// disagree.
FileBytes Format(int tag, int channels, int rate, int bits, int blockAlign, bool isLong = false) {
    return Bytes([&](ByteWriter& out) {
        out.U16(uint16_t(tag)), out.U16(uint16_t(channels)), out.U32(uint32_t(rate));
        out.U32(uint32_t(rate * blockAlign)), out.U16(uint16_t(blockAlign)), out.U16(uint16_t(bits));
        if (isLong) out.U16(0);
    });
}

// The contents of a "smpl" chunk with one loop, 60 bytes: start stands at byte 44 and end at byte
// 48.
FileBytes Loop(uint32_t start, uint32_t end) {
    return Bytes([&](ByteWriter& out) { out.Zeros(44), out.U32(start), out.U32(end), out.Zeros(8); });
}

// The size of the whole file stays 0, so the reader must not depend on it. The padding to an even
// length follows the true size of the data, not the stated one.
FileBytes Wave(const std::vector<Chunk>& chunks, const char* kind = "RIFF") {
    return Bytes([&](ByteWriter& out) {
        out.Text(kind), out.U32(0), out.Text("WAVE");
        for (const Chunk& chunk : chunks) {
            out.Text(chunk.name), out.U32(uint32_t(chunk.size < 0 ? int64_t(chunk.data.size()) : chunk.size));
            out.Bytes(chunk.data), out.Zeros(chunk.data.size() % 2);
        }
    });
}

TEST(WaveFiles, GiveTheirSamplesInEveryPlainForm) {
    const FileBytes four = {1, 0, 2, 0, 3, 0, 4, 0};
    // 1 times 32768 is one too many for 16 bits and 7 is far out of range, so both have to stop at
    // 32767. 0.25 becomes 8192.
    const FileBytes floats =
        Bytes([](ByteWriter& out) { out.F32(1), out.F32(-1), out.F32(0.25f), out.F32(7); });
    // A byte b becomes b * 257 - 32768, so 128 gives 128. In "lying bits" a block of 4 bytes for 2
    // channels outweighs the stated 8 bits. 24 bits lose their lowest byte: 9, 1, 0 gives 1. The
    // "cut off" file has 5 bytes of data and one of padding, which completes the third sample. In
    // "64-bit sizes" the ds64 chunk says 6 bytes, so the fourth sample is left out.
    const struct {
        const char* name;
        FileBytes file;
        Samples samples;
    } cases[] = {
        {"16 bits", Wave({{"fmt ", Format(1, 1, 8000, 16, 2)}, {"data", four}}), {1, 2, 3, 4}},
        {"odd chunk before",
         Wave({{"note", {1, 2, 3}}, {"fmt ", Format(1, 2, 8000, 16, 4)}, {"data", four}}),
         {1, 2, 3, 4}},
        {"8 bits", Wave({{"fmt ", Format(1, 1, 8000, 8, 1)}, {"data", {0, 128, 255}}}), {-32768, 128, 32767}},
        {"lying bits", Wave({{"fmt ", Format(1, 2, 8000, 8, 4)}, {"data", four}}), {1, 2, 3, 4}},
        {"24 bits",
         Wave({{"fmt ", Format(1, 1, 8000, 24, 3, true)}, {"data", {9, 1, 0, 9, 0, 128}}}),
         {1, -32768}},
        {"floats",
         Wave({{"fmt ", Format(3, 1, 8000, 32, 4)}, {"data", floats}}),
         {32767, -32768, 8192, 32767}},
        {"size unknown",
         Wave({{"fmt ", Format(1, 1, 8000, 16, 2)}, {"data", four, 0xFFFFFFFF}}),
         {1, 2, 3, 4}},
        {"cut off", Wave({{"fmt ", Format(1, 1, 8000, 16, 2)}, {"data", {1, 0, 2, 0, 3}, 4000}}), {1, 2, 3}},
        {"64-bit sizes",
         Wave({{"ds64", Bytes([](ByteWriter& out) { out.Zeros(8), out.U64(6), out.Zeros(12); })},
               {"fmt ", Format(1, 1, 8000, 16, 2)},
               {"data", four, 0xFFFFFFFF}},
              "RF64"),
         {1, 2, 3}},
        {"no channels", Wave({{"fmt ", Format(1, 0, 8000, 16, 0)}, {"data", four}}), {}},
        {"no rate", Wave({{"fmt ", Format(1, 1, 0, 16, 2)}, {"data", four}}), {}},
    };
    for (const auto& [name, file, samples] : cases) EXPECT_EQ(Decode(file), samples) << name;
}

TEST(WaveFiles, TellTheirLoopWhereverItStands) {
    const Chunk format{"fmt ", Format(1, 1, 8000, 16, 2)}, data{"data", FileBytes(200)},
        loop{"smpl", Loop(20, 70)};
    const auto loopOf = [](const FileBytes& file) { return Open(file)->GetLoopArea(); };
    EXPECT_EQ(loopOf(Wave({format, data, loop})).end, 70);
    EXPECT_EQ(loopOf(Wave({loop, format, data})).start, 20);
    // The loop is also told for whole numbers of 32 bits, a form that the test above does not
    // decode.
    EXPECT_EQ(loopOf(Wave({{"fmt ", Format(1, 1, 8000, 32, 4)}, data, loop})).end, 70);
    FileBytes shortLoop = loop.data;
    // One byte short of the 60 that a loop needs, so the file counts as having none.
    shortLoop.resize(59);
    EXPECT_FALSE(loopOf(Wave({format, data, {"smpl", shortLoop}})).IsSet());
}

TEST(WaveFiles, WithManyChannelsAreFoldedDown) {
    Authoring::Sound sound{6, 48000, {}};
    for (int i = 0; i < 48000; ++i) // only the middle channel has sound
        for (int channel = 0; channel < 6; ++channel) sound.samples.push_back(channel == 2 ? 8000 : 0);
    for (const FileBytes& file : {WaveFile(sound), EncodeSound("ogg", "libvorbis", sound)}) {
        const Samples samples = Decode(file);
        ASSERT_GE(samples.size(), 2 * 47000u);
        // The result is stereo, so 50000 and 50001 are left and right of frame 25000. The middle
        // channel has to reach both equally.
        EXPECT_GT(samples[50000], 1000);
        EXPECT_NEAR(samples[50000], samples[50001], 2);
    }
}

TEST(OggFiles, TellTheLoopOfTheirComments) {
    const Sound sound = RisingTones(50000, 1);
    // The end is start plus length: 10000 + 20000 = 30000. A missing start means 0 and a missing
    // length the end of the 50000 frames, which also limits a length too large for 64 bits. A
    // length of 0 makes no loop, and neither does a tag's name inside the text of another.
    const struct {
        std::map<std::string, std::string> tags;
        LoopArea loop;
    } cases[] = {
        {{{"LOOPSTART", "10000"}, {"LOOPLENGTH", "20000"}}, {10000, 30000}},
        {{{"LOOPLENGTH", "20000"}}, {0, 20000}},
        {{{"LOOPSTART", "0"}}, {0, 50000}},
        {{{"LOOPSTART", "10000"}, {"LOOPLENGTH", "9999999999999999999999"}}, {10000, 50000}},
        {{{"LOOPLENGTH", "0"}}, {}},
        {{{"TITLE", "LOOPSTART=5"}}, {}},
    };
    for (const auto& [tags, loop] : cases) {
        const LoopArea found = Open(EncodeSound("ogg", "libvorbis", sound, tags))->GetLoopArea();
        EXPECT_EQ(found.start, loop.start);
        EXPECT_EQ(found.end, loop.end);
    }
}

// A whole Vorbis file, whose only codebook has so many entries with codewords of equal length. It can claim
// to begin a second time, with the two headers that follow the first.
FileBytes VorbisWithCodebook(int entryBits, int serial = 1, bool beginsTwice = false) {
    struct Field {
        uint32_t value;
        int bits;
    };
    // Vorbis fields do not keep to whole bytes, so each value comes with its width in bits. For
    // entryBits 10 the codebook has 1024 entries, all with codewords of 10 bits: the length is
    // stored less one, as 9, and the count of 1024 takes 11 bits. The fourth packet stands for the
    // sound.
    const std::vector<Field> packets[] = {
        {{0, 32}, {1, 8}, {8000, 32}, {0, 32}, {0, 32}, {0, 32}, {0x88, 8}, {1, 1}}, // blocks of 256
        {{0, 32}, {0, 32}, {1, 1}},
        {{0, 8},
         {0x564342, 24},
         {1, 16},
         {1u << entryBits, 24},
         {1, 1},
         {uint32_t(entryBits - 1), 5},
         {1u << entryBits, entryBits + 1},
         {0, 4}, // the codebook
         {0, 6},
         {0, 16},
         {0, 6},
         {1, 16},
         {0, 5},
         {0, 2},
         {4, 4}, // a floor
         {0, 6},
         {0, 16},
         {0, 24},
         {0, 24},
         {0, 24},
         {0, 6},
         {0, 8},
         {0, 4}, // a residue
         {0, 6},
         {0, 16},
         {0, 4},
         {0, 24},
         {0, 6},
         {0, 1},
         {0, 32},
         {0, 8},
         {1, 1}}, // a mapping and a mode
        {{0, 8}}};
    ogg_stream_state stream;
    ogg_stream_init(&stream, serial);
    FileBytes file;
    for (int number = 0; number < 4; ++number) {
        oggpack_buffer bits;
        oggpack_writeinit(&bits);
        // Only the three headers begin with a type, which is 1, 3 and 5, and the word "vorbis".
        if (number < 3) {
            oggpack_write(&bits, uint32_t(2 * number + 1), 8);
            for (const char letter : std::string_view("vorbis")) oggpack_write(&bits, uint8_t(letter), 8);
        }
        for (const Field& field : packets[number]) oggpack_write(&bits, field.value, field.bits);
        ogg_packet packet{bits.buffer, oggpack_bytes(&bits),  number == 0,
                          number == 3, number == 3 ? 100 : 0, number};
        ogg_stream_packetin(&stream, &packet);
        // The stream has its own copy of the packet by now, so the buffer can go.
        oggpack_writeclear(&bits);
        // Holds the second header back, so that it shares its page with the third.
        if (beginsTwice && number == 1) continue;
        for (ogg_page page; ogg_stream_flush(&stream, &page);) {
            // Bit 2 marks the beginning of a stream. The checksum covers the header, so it has to
            // be made anew, or readers would drop the page.
            if (beginsTwice && number == 2) page.header[5] |= 2, ogg_page_checksum_set(&page);
            file.insert(file.end(), page.header, page.header + page.header_len);
            file.insert(file.end(), page.body, page.body + page.body_len);
        }
    }
    ogg_stream_clear(&stream);
    return file;
}

// The decoder sorts them on the stack.
TEST(OggFiles, WithLargerCodebooksThanAnyEncoderWritesAreRefused) {
    for (const int entryBits : {10, 22}) {
        // With every other method skipped, no other decoder can open the file in place of this
        // one.
        const auto converter = Open(VorbisWithCodebook(entryBits), ~SkipVorbis);
        EXPECT_EQ(converter != nullptr, entryBits == 10);
        if (converter) converter->DecodeAll(1000);
    }
    // The large codebook stands in a second stream behind a good one, and the file has to be
    // refused at opening, not when playing gets there.
    FileBytes chain = EncodeSound("ogg", "libvorbis", RisingTones(200000));
    const FileBytes last = VorbisWithCodebook(22, 2);
    chain.insert(chain.end(), last.begin(), last.end());
    EXPECT_FALSE(Open(chain, ~SkipVorbis));
    // Here the second beginning has the serial number of the first, inside the same stream.
    EXPECT_FALSE(Open(VorbisWithCodebook(22, 1, true), ~SkipVorbis));
}

TEST(OggFiles, AreNotReadToTheEndBeforeTheyPlay) {
    class CountedReads : public FileStream {
    public:
        CountedReads(const FileBytes& file, size_t& read) : stream(CreateMemoryStream(file)), count(read) {}
        size_t Read(std::span<uint8_t> out) override {
            // Counts what is asked for, which is at least what is read. The counter lies outside,
            // because the converter owns the stream and destroys it before the check.
            count += out.size();
            return stream->Read(out);
        }
        void Seek(int64_t position) override { stream->Seek(position); }
        int64_t Tell() const override { return stream->Tell(); }
        int64_t Size() const override { return stream->Size(); }

    private:
        std::unique_ptr<FileStream> stream;
        size_t& count;
    };
    const FileBytes file = EncodeSound("ogg", "libvorbis", RisingTones(2'000'000));
    size_t read = 0;
    EXPECT_TRUE(SoundConverter::Open(std::make_unique<CountedReads>(file, read)));
    EXPECT_LT(read, file.size() / 2);
}

// Each would take memory until its headers are complete.
TEST(OggFiles, WithAThousandStreamsSideBySideAreRefused) {
    // 28 bytes of page header and 30 of the first Vorbis header.
    constexpr int FirstPage = 58; // bytes
    const FileBytes one = VorbisWithCodebook(10);
    FileBytes crowd(one.begin(), one.begin() + FirstPage);
    for (int serial = 2; serial <= 1000; ++serial) {
        const FileBytes other = VorbisWithCodebook(10, serial);
        crowd.insert(crowd.end(), other.begin(), other.begin() + FirstPage);
    }
    // The first stream is complete and would open alone, as the test of codebooks shows. Only the
    // 999 beginnings in between can be the reason for the refusal.
    crowd.insert(crowd.end(), one.begin() + FirstPage, one.end());
    EXPECT_FALSE(Open(crowd, ~SkipVorbis));
}

// The system's converter would work on the second stream for longer than a test may take.
TEST(OggFiles, PlayOnlyTheirStreamsOfPossibleRates) {
    const FileBytes first = EncodeSound("ogg", "libvorbis", RisingTones(1'000'000));
    FileBytes chain = first, second = first;
    // The rate stands at bytes 40 to 43, after 28 bytes of page header, 7 of type and name, 4 of
    // version and 1 of channels. A 4 in the highest byte makes it more than 67 million.
    second[43] = 4; // the highest byte of the rate
    ogg_page page{second.data(), 28, second.data() + 28, 30};
    // The page points into second, so the new checksum lands there. With the old one the page
    // would be dropped as damaged and its rate would not be tried.
    ogg_page_checksum_set(&page);
    chain.insert(chain.end(), second.begin(), second.end());
    const auto frames = [](const FileBytes& file) {
        return Open(file, SkipVorbis)->DecodeAll(2'000'000)->samples.size();
    };
    EXPECT_EQ(frames(chain), frames(first));
}

TEST(OggFiles, ComeInBytesWhenAskedTo) {
    const FileBytes file = EncodeSound("ogg", "libvorbis", RisingTones(5000));
    const auto converter = SoundConverter::Open(CreateMemoryStream(file), 0, 1);
    EXPECT_EQ(converter->Bits(), 8);
    // The limit leaves room for 128 frames more than were encoded, as the format may add some.
    const auto coarse = converter->DecodeAll(5000 + 128)->samples;
    const Samples fine = Decode(file);
    ASSERT_EQ(coarse.size(), fine.size());
    // The samples still come in the range of 16 bits, but only at the 256 values b * 257 - 32768,
    // less than one such step from the fine ones.
    for (size_t i = 0; i < fine.size(); ++i)
        ASSERT_TRUE((coarse[i] + 32768) % 257 == 0 && std::abs(coarse[i] - fine[i]) < 257) << i;
}

// Loop points of games count from the first sample of the first frame, which includes the encoder's delay and
// its information frame.
TEST(Mp3Files, CountEveryFrame) {
    // Frames at the lower sample rates hold half as many samples.
    const struct { int sampleRate, frameSamples; } cases[] = {{44100, 1152}, {22050, 576}};
    for (const auto& [sampleRate, frameSamples] : cases) {
        FileBytes file =
            EncodeSound("mp3", "libmp3lame", RisingTones(30000, 2, sampleRate), {{"title", "TAG"}});
        const auto frames = FindMp3Frames(file);
        ASSERT_TRUE(frames);
        EXPECT_EQ(frames->header.frameSamples, frameSamples);
        const auto data = Open(file)->DecodeAll(1'000'000);
        EXPECT_EQ(data->FrameCount(), int64_t(frames->frames.size()) * frameSamples);
        EXPECT_GE(data->FrameCount(), 30000 + frameSamples); // the encoder's information is a frame, too

        // An ID3 tag with a footer: 10 bytes of header, 2 of contents and 10 of footer. The size
        // in the header counts only the contents. These are FF FB, which look like the beginning
        // of a frame, so the search has to skip the whole tag and find the first frame at byte 22.
        const FileBytes footed = {'I',  'D', '3', 4, 0, 0x10, 0, 0, 0, 2, 0xFF,
                                  0xFB, 0,   0,   0, 0, 0,    0, 0, 0, 0, 0};
        // Takes away the encoder's own tag, so that the one with the footer stands directly before
        // the first frame.
        file.erase(file.begin(), file.begin() + std::ptrdiff_t(frames->frames.front().start));
        file.insert(file.begin(), footed.begin(), footed.end());
        EXPECT_EQ(FindMp3Frames(file)->frames.front().start, footed.size());
    }
}

TEST(Mp3Files, KeepTheirMusicWhateverFollowsIt) {
    const FileBytes music = EncodeSound("mp3", "libmp3lame", RisingTones(60000));
    const int64_t length = Open(music)->FrameCount();
    const auto followedBy = [&](const FileBytes& tail) {
        FileBytes file = music;
        file.insert(file.end(), tail.begin(), tail.end());
        return file;
    };
    // The header of a frame with a higher sample rate follows.
    EXPECT_EQ(Open(followedBy({0xFF, 0xFB, 0x94, 0}))->FrameCount(), length);
    // Without a seed the generator gives the same bytes in every run, so a failure can be
    // repeated.
    std::mt19937 random;
    for (int i = 0; i < 40; ++i) {
        FileBytes picture(16000);
        for (uint8_t& byte : picture) byte = uint8_t(random());
        // Random bytes may look like a frame here and there and add to the length, but they must
        // not take music away.
        EXPECT_GE(Open(followedBy(picture))->FrameCount(), 60000) << i;
    }
    const FileBytes twoRates = followedBy(EncodeSound("mp3", "libmp3lame", RisingTones(20000, 2, 48000)));
    // A change of the sample rate makes FindMp3Frames give up, yet the file as a whole still has
    // to decode, with at most 5000 of the 80000 frames missing.
    EXPECT_FALSE(FindMp3Frames(twoRates));
    EXPECT_GE(Decode(twoRates).size(), 2 * 75000u);
}

TEST(SoundConverter, DecodesShortEffectsOfEveryFormatWhole) {
    const struct {
        const char *container, *encoder;
        // The length may differ by so many frames, because some formats hold only whole packets.
        int shorter, longer;
    } formats[] = {{"wav", "pcm_s16le", 0, 0},   {"ogg", "libvorbis", 128, 128},
                   {"ogg", "libopus", 0, 0},     {"mp3", "libmp3lame", 0, 3 * 1152},
                   {"asf", "wmav2", 2048, 2048}, {"ipod", "aac", 48, 48},
                   {"adts", "aac", 0, 2048},     {"flac", "flac", 0, 0}};
    for (const auto& [container, encoder, shorter, longer] : formats)
        for (int i = 0; i < 100; ++i) {
            // Steps of 53 let the sounds end at many different places within a packet. They last
            // from 4800 to 10047 frames, about a tenth to a fifth of a second.
            const int frames = 4800 + i * 53;
            const FileBytes file = EncodeSound(container, encoder, RisingTones(frames, 1, 48000));
            const int decoded = int(Decode(file).size());
            ASSERT_TRUE(decoded >= frames - shorter && decoded <= frames + longer)
                << container << " " << encoder << ": " << decoded << " of " << frames;
        }
}

TEST(SoundConverter, CountsALengthThatTheFileDoesNotTell) {
    Sound sound = RisingTones(40000);
    // A length reckoned from the bytes of an average second would be far off in such a file, so
    // the packets have to be counted.
    sound.samples.insert(sound.samples.begin(), 400000, 0); // silence takes far fewer bytes than the rest
    const FileBytes file = EncodeSound("adts", "aac", sound);
    // The size is in bytes, two for each sample.
    EXPECT_EQ(Open(file)->GetOutputSize(), 2 * std::ssize(Decode(file)));
}

TEST(SoundConverter, OpensOnlyWhatIsNotSkipped) {
    constexpr int SkipAll = 0x7F;
    const Sound sound = RisingTones(5000);
    const struct {
        FileBytes file;
        int method;
    } cases[] = {{WaveFile(sound), SkipWave},
                 {EncodeSound("ogg", "libvorbis", sound), SkipVorbis},
                 {EncodeSound("ogg", "libopus", RisingTones(5000, 2, 48000)), SkipOpus},
                 {EncodeSound("wav", "adpcm_ms", sound), SkipCompressedWave},
                 {EncodeSound("wav", "libmp3lame", sound), SkipCompressedWave},
                 {EncodeSound("mp3", "libmp3lame", sound), SkipMp3},
                 {EncodeSound("flac", "flac", sound), SkipMedia},
                 {EncodeSound("avi", "mp2", sound), SkipMedia},
                 {EncodeSound("mpeg", "mp2", sound), SkipMedia},
                 {EncodeSound("mpegts", "mp2", sound), SkipMedia}};
    for (const auto& [file, method] : cases) {
        // Taking its flag from the full set leaves one method, which has to be enough. Thus MP3
        // sound inside a Wave file belongs to the compressed Wave method and not to the one for
        // MP3 files.
        EXPECT_TRUE(Open(file, SkipAll - method)) << method;
        EXPECT_FALSE(Open(file, SkipAll));
    }
}

// Reads to the end and seeks, whatever the file claims.
void Use(const FileBytes& file) {
    const auto converter = Open(file);
    // A refusal is a good answer to a damaged file.
    if (!converter) return;
    converter->GetLoopArea();
    Samples out(20000);
    // The last two places come from the file's own length, which damage may have made absurd.
    for (const int64_t place :
         {int64_t(0), int64_t(3000), converter->FrameCount() / 2, converter->FrameCount()}) {
        converter->SeekSample(place);
        // Ten reads at most, so a file that claims an endless length cannot hold up the test.
        for (int i = 0; i < 10 && converter->Read(out) > 0; ++i) {
        }
    }
}

TEST(SoundConverter, SurvivesDamagedFiles) {
    const Sound sound = RisingTones(4000);
    const FileBytes files[] = {
        Wave({{"smpl", Loop(1, 2)}, {"fmt ", Format(3, 2, 8000, 32, 8)}, {"data", FileBytes(400)}}),
        EncodeSound("wav", "adpcm_ms", sound), EncodeSound("ogg", "libvorbis", sound, {{"LOOPSTART", "100"}}),
        EncodeSound("ogg", "libopus", RisingTones(4000, 2, 48000)), EncodeSound("mp3", "libmp3lame", sound)};
    // The first 200 bytes, where the headers are, are tried one by one, and the rest in about 60
    // steps.
    for (const FileBytes& whole : files)
        for (size_t i = 0; i < whole.size(); i += i < 200 ? 1 : 1 + whole.size() / 60) {
            // A file cut off after i bytes, beginning with an empty one.
            Use({whole.begin(), whole.begin() + std::ptrdiff_t(i)});
            // Flips all bits of the byte, its highest or its lowest, so that numbers in the
            // headers become both wildly and slightly wrong.
            for (const uint8_t change : {0xFF, 0x80, 0x01}) {
                FileBytes damaged = whole;
                damaged[i] ^= change;
                Use(damaged);
            }
        }
}

} // namespace
} // namespace ReRuv

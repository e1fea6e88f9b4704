/*
 * Checks reading files from packed archives, from the path lookup that chooses between archive and
 * folder down to the decoders. The first group works through the library's global settings in a
 * temporary folder. The later ones encode data or build whole archives in memory and open them
 * directly, also with bytes changed or cut off. Sample data comes from fixed seeds, so a test can
 * generate the expected content again instead of keeping it.
 */
#include "library/files/Archives.h"

#include "authoring/ArchiveWriter.h"
#include "authoring/TemporaryFolder.h"
#include "library/files/ByteWriter.h"
#include "library/files/FileSearch.h"
#include "library/files/FileStream.h"
#include "library/files/LibraryFiles.h"
#include "library/files/archive/Archive.h"
#include "library/files/archive/EmbeddedPack.h"
#include "library/files/archive/HuffmanDecoder.h"
#include "library/files/archive/LzDecoder.h"
#include "library/text/Base64.h"
#include "platform/system/Files.h"
#include "tests/support/TestData.h"

#include <gtest/gtest.h>

#include <random>

namespace ReRuv {
namespace {

using namespace Authoring;
using namespace TestSupport;

std::vector<uint8_t> Bytes(std::string_view text) { return {text.begin(), text.end()}; }

// The marker keeps a missing file apart from an empty one.
std::string Text(std::string_view path) {
    const auto bytes = ReadLibraryFile(path);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "<missing>";
}

// Words that repeat, with noise between them.
std::vector<uint8_t> SampleData(size_t size) {
    std::mt19937 random(7);
    std::vector<uint8_t> data;
    while (data.size() < size) {
        const std::string_view words[] = {"the quick ", "brown fox ", "jumps over ", "\xFF\xFE\xFD\0",
                                          "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"};
        for (const char letter : words[random() % 5]) data.push_back(uint8_t(letter));
        // A random byte after each word breaks up the repetitions, so a decoder meets both copies
        // and literals.
        data.push_back(uint8_t(random()));
    }
    data.resize(size);
    return data;
}

// Covers each kind of packing, nested folders, names beyond ASCII and an empty file.
std::vector<ArchivedFile> SampleFiles() {
    return {{"BasicData/Game.dat", Bytes("game")},
            {"Picture/空 sky.png", SampleData(9000)},
            {"Picture/私空.png", Bytes("x")},
            {"Picture/Deep/er/lz.bin", SampleData(9000), Packing::Lz},
            {"Picture/huffman.bin", SampleData(9000), Packing::Huffman},
            {"both.bin", SampleData(9000), Packing::LzAndHuffman},
            {"empty.txt", {}, Packing::LzAndHuffman}};
}

struct PackedGame : testing::Test {
    TemporaryFolder folder;

    PackedGame() {
        // Relative paths such as Data.kelv now lead into the temporary folder.
        Platform::SetCurrentFolder(folder.path);
        SetArchiveExtension("kelv");
        SetArchiveKeyString("a key");
    }
    ~PackedGame() override {
        // These settings are global and would otherwise carry over into the next test.
        SetPlainFileFirst(false);
        SetArchiveExtension("");
        SetArchiveKeyString("");
    }
    void WritePacked(const ArchiveSettings& settings, std::string_view path = "Data.kelv") {
        ASSERT_TRUE(Platform::WriteWholeFile(path, MakeArchive(SampleFiles(), settings)));
    }
    void ExpectEverySample(std::string_view root) {
        for (const ArchivedFile& file : SampleFiles()) {
            // The root has to end with a separator, as the file's path is appended directly.
            const std::string path = std::string(root) + file.path;
            EXPECT_EQ(ReadLibraryFile(path), file.bytes) << path;
            EXPECT_EQ(GetFileSizeByPath(path), int64_t(file.bytes.size())) << path;
        }
    }
};

TEST_F(PackedGame, ServesEveryFormOfFile) {
    // The forms vary scrambling, packing of the table, key version, Huffman span and the encoding
    // of names. The formats 932 and 1200 are the code pages of Shift-JIS and UTF-16.
    const ArchiveSettings forms[] = {
        {.key = "a key"},
        {.key = "a key", .scrambled = false, .tablePacked = false},
        {.key = "a key", .keyVersion = 314, .huffmanSpan = 2, .nameFormat = 932},
        {.key = "a key", .huffmanSpan = 0, .nameFormat = 1200},
    };
    for (const ArchiveSettings& settings : forms) {
        SetArchiveKeyString("a key"); // also closes the archive of the previous round
        WritePacked(settings);
        // The lower case and the backslash differ from how the archive was written, and lookup
        // must ignore both differences.
        ExpectEverySample("data\\");
        ASSERT_EQ(PreloadArchiveFile("DATA.KELV"), 0);
        // With the file gone, each sample below can only come from the preloaded copy, which must
        // also be found by its absolute path.
        ASSERT_TRUE(Platform::DeleteFile("Data.kelv"));
        ExpectEverySample(folder.path + "/Data/");
        ReleasePreloadedArchive("data.kelv");
    }
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "<missing>") << "a released archive must not stay in memory";
}

TEST_F(PackedGame, ChoosesBetweenArchiveAndFolder) {
    WritePacked({.key = "a key"});
    ASSERT_TRUE(Platform::CreateFolder("Data") && Platform::CreateFolder("Data/BasicData"));
    Platform::WriteWholeFile("Data/BasicData/GAME.DAT", "plain");
    Platform::WriteWholeFile("Data/only.txt", "plain");
    // A file with the archive extension that holds no archive stands beside the folder of the same
    // name, and must not disturb the lookups below.
    Platform::WriteWholeFile("Data/BasicData.kelv", "no archive");
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "game");
    EXPECT_EQ(Text("Data/ONLY.txt"), "plain") << "a file that the archive lacks must come from the folder";
    EXPECT_EQ(Text("Data/BasicData"), "<missing>") << "a folder must not open as a file";
    SetPlainFileFirst(true);
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "plain");
    // The size must come from the same source as the content: 5 for the plain file, where the
    // archived one has 4.
    EXPECT_EQ(GetFileSizeByPath("Data/BasicData/Game.dat"), 5);
    SetPlainFileFirst(false);
    EnableArchives(false);
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "plain");
    // The fixture doesn't restore this switch, so the test has to do it.
    EnableArchives(true);
    SetArchiveKeyString("another key");
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "plain")
        << "a folder must stand in for an archive that can't be read";
}

TEST_F(PackedGame, TakesUpAnArchiveThatWasRepaired) {
    Platform::WriteWholeFile("Data.kelv", "damaged");
    // This failed open must not be remembered, or the good archive written next would go
    // unnoticed.
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "<missing>");
    WritePacked({.key = "a key"});
    EXPECT_EQ(Text("Data/BasicData/Game.dat"), "game");
}

TEST_F(PackedGame, StreamsReadFromAnyPlaceAndOutliveTheArchiveLayer) {
    WritePacked({.key = "a key"});
    const std::vector<uint8_t> whole = SampleData(9000);
    const auto stream = OpenFileStream("Data/Picture/空 SKY.png");
    ASSERT_TRUE(stream && stream->IsInArchive());
    // Setting the key closes the archive, while the stream opened before has to go on reading.
    SetArchiveKeyString("a key");
    std::vector<uint8_t> part(100);
    // From 8950 only 50 of the 100 bytes are left, and from 9000 none, so a short read is no
    // failure.
    for (const int64_t place : {8950, 3, 0, 9000, 7001}) {
        stream->Seek(place);
        const size_t expected = size_t(std::min<int64_t>(100, 9000 - place));
        ASSERT_EQ(stream->Read(part), expected);
        EXPECT_TRUE(
            std::equal(part.begin(), part.begin() + ptrdiff_t(expected), whole.begin() + ptrdiff_t(place)));
    }
    // Places outside the file are moved to its nearest end, 0 or 9000.
    stream->Seek(-5);
    EXPECT_EQ(stream->Tell(), 0);
    stream->Seek(99999);
    EXPECT_EQ(stream->Tell(), 9000);
}

TEST_F(PackedGame, FindsNamesByPattern) {
    WritePacked({.key = "a key", .nameFormat = 932});
    // Joins the names found, in the order delivered, and marks folders with a slash, so that one
    // comparison covers names, order and kind.
    const auto names = [](std::string_view pattern) {
        std::string all;
        for (const DirEntryInfo& info : FindDirEntries(pattern))
            all += info.name + (info.isFolder ? "/ " : " ");
        return all;
    };
    EXPECT_EQ(names("data/*"), "./ BasicData/ both.bin empty.txt Picture/ ");
    // A folder inside the archive lists its parent as well, which the top level above does not.
    EXPECT_EQ(names("Data/Picture/Deep/*"), "./ ../ er/ ");
    // The question mark has to match one whole character, although it takes several bytes.
    EXPECT_EQ(names("Data/picture/? SKY.*"), "空 sky.png ");
    EXPECT_EQ(names("Data/Picture/*.bin"), "huffman.bin ");
    EXPECT_EQ(names("Data/Picture/*空*"), "私空.png 空 sky.png ")
        << "patterns must match characters, not bytes";
    EXPECT_EQ(names("Data/nowhere/*"), "");
    // Without a wildcard the pattern names one entry, and for a folder it gives the folder itself,
    // not its content.
    EXPECT_EQ(names("Data/PICTURE") + names("Data/both.BIN"), "Picture/ both.bin ");
    EXPECT_EQ(names("Data/éboth.bin"), "")
        << "a letter that the archive's code page lacks must not be skipped";
    // The size is that of the unpacked file, although this one is stored compressed.
    EXPECT_EQ(FindDirEntries("Data/both.bin").at(0).size, 9000);
    EXPECT_EQ(FindDirEntries("Data/both.bin").at(0).changedTime.year, 2020);
}

TEST_F(PackedGame, RefusesMoreOpenFilesThanTheLimit) {
    WritePacked({.key = "a key"});
    ASSERT_EQ(PreloadArchiveFile("Data.kelv"), 0);
    std::vector<std::unique_ptr<FileStream>> open;
    while (auto stream = OpenFileStream("Data/BasicData/Game.dat")) open.push_back(std::move(stream));
    EXPECT_EQ(open.size(), 32768u);
    // Closing a single stream has to free its place for a new one.
    open.pop_back();
    EXPECT_TRUE(OpenFileStream("Data/BasicData/Game.dat"));
    ReleasePreloadedArchive("Data.kelv");
}

TEST(ArchiveCodings, GiveBackWhatWentIn) {
    // The samples include nothing at all, one byte, one long run, and mixed data.
    std::vector<std::vector<uint8_t>> samples = {{}, {5}, std::vector<uint8_t>(70000, 0), SampleData(300000)};
    std::vector<uint8_t> all(256 * 40);
    // Each byte value occurs exactly 40 times, so no value is more frequent than another and
    // Huffman coding has nothing to gain.
    for (size_t i = 0; i < all.size(); ++i) all[i] = uint8_t(i);
    samples.push_back(all);
    for (const auto& sample : samples) {
        EXPECT_EQ(ArchiveLzDecode(EncodeLz(sample), sample.size()), sample);
        EXPECT_EQ(ArchiveHuffmanDecode(EncodeHuffman(sample), sample.size()), sample);
        if (!sample.empty()) {
            EXPECT_FALSE(ArchiveLzDecode(EncodeLz(sample), sample.size() - 1))
                << "must not unpack more than the caller allows";
        }
    }
    // The escape byte is 16. Behind it stand: 16 for the byte itself; a code above 16, which copies 9 bytes
    // from 2 back; and a code below 16, which copies 4 bytes from 1 back.
    const std::vector<uint8_t> stream = {16, 0, 0, 0, 19, 0, 0, 0, 16, 'a', 16, 16, 16, 41, 1, 16, 0, 0, 'b'};
    const uint8_t e = 16;
    // The stream begins with its unpacked size 16 and its own length 19. It gives 2 literals, 9
    // copied bytes, 4 copied bytes and 1 literal, 16 in all. Both copies reach into bytes they
    // have just written, so they must proceed byte by byte.
    EXPECT_EQ(ArchiveLzDecode(stream, 100),
              (std::vector<uint8_t>{'a', e, 'a', e, 'a', e, 'a', e, 'a', e, 'a', 'a', 'a', 'a', 'a', 'b'}));
}

TEST(EmbeddedPack, GivesBackWhatWentIn) {
    // The text starts with the length: AgAAAA stands for the bytes 2, 0, 0, 0, and TWE for the two
    // letters.
    EXPECT_EQ(Base64TextToBytes("AgAAAATWE"), Bytes("Ma"));
    for (const size_t size : {0u, 1u, 2u, 3u, 5000u}) {
        const std::string text = BytesToBase64Text(EncodeLz(SampleData(size)));
        EXPECT_EQ(UnpackEmbedded(text), SampleData(size));
        // Text that lacks its last character must be refused, not unpacked in part.
        EXPECT_FALSE(UnpackEmbedded(text.substr(0, text.size() - 1)));
    }
}

// The stored archive was packed by a program that shares no code with the reader or with `MakeArchive`.
TEST(StoredArchive, IsReadToTheLastByte) {
    const std::string path = TestDataFolder() + "/library/files/Packed.kelv";
    std::string repeated;
    for (int i = 0; i < 20; ++i) repeated += "to and fro, ";
    // In Shift-JIS the second byte of 表 equals a backslash and that of ヂ a lower-case letter, so
    // splitting paths or folding case byte by byte would spoil these names. The spelling of the
    // folder varies too.
    const std::pair<std::string_view, std::string> files[] = {
        {"ENDS.BIN", std::string(1024, 'a') + "middle" + std::string(1024, 'z')},
        {"deep/ヂ表/both.txt", repeated},
        {"Deep/ヂ表/Plain", "0123456789"}};
    // Both ways of opening, from the file and through memory, must give the same results.
    for (const bool inMemory : {false, true}) {
        const auto open = [&](std::string_view key) {
            return inMemory ? Archive::OpenIntoMemory(path, key, true) : Archive::OpenFromFile(path, key);
        };
        const auto archive = open("key of a game");
        ASSERT_TRUE(archive);
        for (const auto& [name, text] : files) {
            const ArchiveEntry* entry = archive->Table().FindFile(name);
            ASSERT_TRUE(entry) << name;
            EXPECT_EQ(archive->OpenFile(*entry)->ReadRest(), Bytes(text)) << name;
        }
        EXPECT_TRUE(archive->FinishPendingOpen()) << "reading a file must have completed the open";
        // The view is 15 characters long: 13 of the key, the zero and one more, which must not
        // count.
        EXPECT_TRUE(open(std::string_view("key of a game\0!", 15))) << "a zero byte must end the key";
        EXPECT_FALSE(open("another key"));
    }
}

TEST(ArchiveImage, IsReadWhereItLiesAndStaysAsItIs) {
    const std::vector<uint8_t> original = MakeArchive(SampleFiles());
    std::vector<uint8_t> image = original;
    // Taken before the archive opens, so the comparison below shows that no copy of the image was
    // allocated.
    const size_t tracked = GetTrackedByteCount();
    const auto archive = Archive::OpenImageInPlace(image, "");
    EXPECT_EQ(GetTrackedByteCount(), tracked);
    for (const ArchivedFile& file : SampleFiles())
        EXPECT_EQ(archive->OpenFile(*archive->Table().FindFile(file.path))->ReadRest(), file.bytes);
    // Scrambled bytes have to be decoded outside the image, which must stay unchanged.
    EXPECT_EQ(image, original);
}

TEST(HostileArchive, IsRefusedForNamesAndDepthsWithoutMeasure) {
    const auto opens = [](const std::string& folder, int depth, size_t nameLength) {
        std::string path;
        for (int i = 0; i < depth; ++i) path += folder + "/";
        // Builds a path of the given depth that ends in a name of the given length.
        return Archive::OpenImage(MakeArchive({{path.append(nameLength, 'n'), {1}}}), "") != nullptr;
    };
    // A name may have 1024 bytes and folders may nest 256 deep. The whole path is limited as well:
    // two folders of 1000 letters, their separators and a name of 40 make 2042, and one more is
    // refused.
    EXPECT_TRUE(opens("", 0, 1024));
    EXPECT_FALSE(opens("", 0, 1025));
    EXPECT_TRUE(opens("f", 256, 1));
    EXPECT_FALSE(opens("f", 257, 1));
    EXPECT_TRUE(opens(std::string(1000, 'f'), 2, 40));
    EXPECT_FALSE(opens(std::string(1000, 'f'), 2, 41));
}

// Unscrambling the shared bytes once for every file would take very long, and would garble them.
TEST(HostileArchive, MayHoldFilesThatShareTheirBytes) {
    const ArchiveKey key = ArchiveMakeKey(DefaultArchiveKeyString);
    // The table is left unpacked so that its records can be edited in place.
    std::vector<uint8_t> image = MakeArchive({{"a", SampleData(9000)}, {"b", {1}}}, {.tablePacked = false});
    const ArchiveHeader header = ReadArchiveHeader(image).value();
    const std::span<uint8_t> table = std::span(image).subspan(header.tableStart);
    // XOR with the same key undoes itself, so this call uncovers the table and the same call below
    // covers it again.
    ArchiveXorBytes(table, 0, key);
    constexpr ptrdiff_t RecordSize = 72;
    // The file records end where the folder records begin. The last two are those of the two
    // files, 72 bytes each, and the first is copied over the second.
    const auto end = table.begin() + ptrdiff_t(header.folderRecords);
    // Turns the record of "b" into a second one of "a".
    std::copy(end - 2 * RecordSize, end - RecordSize, end - RecordSize);
    ArchiveXorBytes(table, 0, key);

    const auto archive = Archive::OpenImage(image, "");
    ASSERT_TRUE(archive && !archive->Table().FindFile("b"));
    EXPECT_EQ(archive->OpenFile(*archive->Table().FindFile("a"))->ReadRest(), SampleData(9000));
}

TEST(HostileArchive, UnpacksNoHugeFileFromAFewBytes) {
    const auto unpacks = [](uint32_t repeats) {
        // One literal, then 8195 bytes for each repeat of 4 bytes. The stream takes 10 + 4 *
        // repeats bytes: two sizes of 4, the escape byte and the literal, then the repeats.
        const uint32_t size = 1 + repeats * 8195;
        ByteWriter stream;
        stream.U32(size), stream.U32(10 + 4 * repeats);
        stream.U8(0xFE), stream.U8('a');                               // the escape byte, one literal
        for (uint32_t i = 0; i < repeats; ++i) stream.U32(0x00FFFCFE); // repeats the last byte 8195 times
        ByteWriter image;
        // The stream is stored as if it were plain content. The patches below then make the record
        // declare it as packed, with the large unpacked size.
        image.Bytes(MakeArchive({{"a", stream.Data()}}, {.scrambled = false, .tablePacked = false}));
        const ArchiveHeader header = ReadArchiveHeader(image.Data()).value();
        // The unpacked size of "a" stands here, followed by its packed size.
        const size_t sizes = header.tableStart + header.fileRecords + 48;
        image.Patch(sizes, uint64_t(size));
        image.Patch(sizes + 8, uint64_t(stream.Position()));
        const auto archive = Archive::OpenImage(image.Data(), "");
        return archive->OpenFile(*archive->Table().FindFile("a")) != nullptr;
    };
    // 100 repeats turn 410 bytes into 819'501, which is accepted. 17000 repeats would turn 68'010
    // bytes into 139'315'001, which is refused.
    EXPECT_TRUE(unpacks(100));
    EXPECT_FALSE(unpacks(17000));
}

// Reads everything that an archive claims to hold.
void ReadAll(std::vector<uint8_t> image) {
    const auto archive = Archive::OpenImage(std::move(image), "");
    if (!archive) return;
    for (const ArchiveEntry& entry : archive->Table().Entries()) {
        // The result is not needed; looking up the name must merely succeed in reading whatever
        // the table claims.
        archive->Table().NameOf(entry);
        if (entry.isFolder) continue;
        const auto stream = archive->OpenFile(entry);
        // A stream may be refused, but one that opens must deliver exactly the size that its entry
        // states.
        EXPECT_TRUE(!stream || stream->ReadRest().size() == entry.size);
    }
}

// To make a key for each would hold up the start.
TEST(DamagedArchive, CountlessTinyFilesStayScrambled) {
    std::vector<ArchivedFile> files;
    for (int i = 0; i < 3000; ++i) files.push_back({std::to_string(i), {uint8_t(i)}});
    const auto archive = Archive::OpenImage(MakeArchive(files), "");
    ASSERT_TRUE(archive);
    // The file named 200 holds the byte 200, since its number still fits into one byte.
    const auto stream = archive->OpenFile(*archive->Table().FindFile("200"));
    // There is no direct view of the bytes while they are scrambled, so reading has to decode
    // them.
    EXPECT_TRUE(stream->Memory().empty());
    EXPECT_EQ(stream->ReadRest(), std::vector<uint8_t>{200});
}

TEST(DamagedArchive, NeverDoesHarm) {
    std::vector<ArchivedFile> files = SampleFiles();
    // Every byte of the archive is cut at and changed in turn, so the files are shortened to keep
    // the run time bearable.
    for (ArchivedFile& file : files) file.bytes.resize(std::min<size_t>(file.bytes.size(), 300));
    // In the plain form a changed byte hits a field of the table directly, in the other it passes
    // through scrambling and unpacking first.
    for (const bool plain : {true, false}) {
        const std::vector<uint8_t> whole =
            MakeArchive(files, {.scrambled = !plain, .tablePacked = !plain, .huffmanSpan = 0});
        // The unchanged archive must open, or the refusals below would prove nothing.
        ASSERT_TRUE(Archive::OpenImage(whole, ""));
        for (size_t size = 0; size < whole.size(); ++size) {
            std::vector<uint8_t> cut(whole.begin(), whole.begin() + ptrdiff_t(size));
            EXPECT_FALSE(Archive::OpenImage(cut, "")) << size;
        }
        for (size_t i = 0; i < whole.size(); ++i) {
            // Flips the lowest bit, the highest bit, and all bits of one byte.
            for (const int change : {0x01, 0x80, 0xFF}) {
                std::vector<uint8_t> damaged = whole;
                damaged[i] ^= uint8_t(change);
                // A changed archive may still open. What counts is that reading everything in it
                // ends normally and with consistent sizes.
                ReadAll(std::move(damaged));
            }
        }
    }
}

} // namespace
} // namespace ReRuv

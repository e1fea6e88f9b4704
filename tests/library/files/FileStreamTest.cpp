/*
 * Checks that a file gives the same bytes by every route: opened as a plain file, from an archive
 * on disk or in memory, through a read-ahead stream, or by handle. Each test has its own temporary
 * folder as the current folder, holding one file, "plain", of 200,000 known bytes, which the tests
 * compare, cut short or search for.
 */
#include "library/files/FileStream.h"

#include "authoring/ArchiveWriter.h"
#include "authoring/TemporaryFolder.h"
#include "library/core/HandleTable.h"
#include "library/core/LibThread.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/files/Archives.h"
#include "library/files/FileHandles.h"
#include "library/files/FileSearch.h"
#include "library/files/LibraryFiles.h"
#include "library/files/MemoryStream.h"
#include "library/files/ReadAheadStream.h"
#include "tests/support/LogFolder.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

namespace ReRuv {
namespace {

using namespace Authoring;

// The fixed seed gives the same bytes in each run. Only 40 different values occur, so a Huffman
// code needs fewer than eight bits for a byte and packing has an effect.
std::vector<uint8_t> Noise(size_t size) {
    std::mt19937 random(5);
    std::vector<uint8_t> bytes(size);
    for (uint8_t& byte : bytes) byte = uint8_t(random() % 40);
    return bytes;
}

struct Files : testing::Test {
    TemporaryFolder folder;
    const std::vector<uint8_t> bytes = Noise(200'000);

    // The folder must become current before the file is written, because "plain" is a relative
    // path.
    Files() {
        Platform::SetCurrentFolder(folder.path);
        Platform::WriteWholeFile("plain", bytes);
    }
};

TEST_F(Files, EveryKindOfStreamGivesTheSameBytes) {
    const auto archive = MakeArchive({{"stored", bytes}, {"packed", bytes, Packing::Huffman}});
    Platform::WriteWholeFile("Disk.DIZ", archive);
    Platform::WriteWholeFile("Memory.DIZ", archive);
    ASSERT_EQ(PreloadArchiveFile("Memory.DIZ", true), 0);
    for (const char* path : {"Memory/stored", "Memory/packed", "Disk/stored", "Disk/packed", "plain"}) {
        // These are three of the four combinations of the two flags; the one with both off is left
        // out.
        for (const StreamOptions options : {StreamOptions{true, false}, {false, true}, {true, true}}) {
            const auto stream = OpenFileStream(path, options);
            ASSERT_TRUE(stream) << path;
            EXPECT_EQ(stream->IsInArchive(), path != std::string("plain"));
            // Ten bytes more than the file holds, so the read from 1000 asks for 199,010 bytes and
            // must report 199,000.
            std::vector<uint8_t> read(bytes.size() + 10);
            stream->Seek(1000);
            EXPECT_EQ(stream->Read(std::span(read).subspan(1000)), bytes.size() - 1000);
            EXPECT_TRUE(stream->Eof());
            stream->Seek(0);
            EXPECT_EQ(stream->Read(std::span(read).first(1000)), 1000u);
            while (!stream->IsIdle()) SleepMilliseconds(0);
            // The buffer may be compared only once the stream is idle, as an asynchronous read can
            // return before its bytes have arrived. The tail was read first and the head second,
            // so this covers both seeks.
            EXPECT_EQ(std::memcmp(read.data(), bytes.data(), bytes.size()), 0) << path;
            // The unnamed stream dies at the end of this statement and the buffer soon after it,
            // so a read still running then would write into freed memory.
            OpenFileStream(path, options)->Read(read); // closing must wait for the end of the read
        }
    }
    ReleasePreloadedArchive("Memory.DIZ");
}

TEST_F(Files, ACachedStreamReadsAheadWhileItIsIdle) {
    struct Watched : MemoryStream {
        using MemoryStream::MemoryStream;
        // Atomic, because the read-ahead adds to it while the test's thread polls it.
        std::atomic<size_t> delivered = 0;
        size_t Read(std::span<uint8_t> out) override {
            const size_t count = MemoryStream::Read(out);
            return delivered += count, count;
        }
    };
    auto source = std::make_unique<Watched>(bytes);
    // Ownership moves into the stream below, but the object stays where it is, so this reference
    // holds as long as the stream lives.
    const Watched& watched = *source;
    // Nothing is asked of the stream before 131,072 bytes have left the source; without reading
    // ahead, the loop below would never end.
    const auto stream = WithReadAhead(std::move(source), {.useCache = true});
    while (watched.delivered < 128 << 10) SleepMilliseconds(5);
    std::vector<uint8_t> read(bytes.size());
    stream->Read(std::span(read).first(100));
    stream->Read(std::span(read).subspan(100));
    EXPECT_EQ(read, bytes);
    EXPECT_EQ(watched.delivered, bytes.size()) << "no byte must be read twice";
}

TEST_F(Files, AReadErrorIsAnError) {
    const auto background = OpenFileStream("plain", {.asynchronous = true});
    // The file shrinks after it was opened, so only 500 of the 1000 bytes asked for can arrive.
    // FinishRead must report that, and the position must count just what came.
    std::filesystem::resize_file(folder.path + "/plain", 500);
    std::vector<uint8_t> read(1000);
    background->Read(read);
    EXPECT_FALSE(background->FinishRead());
    EXPECT_EQ(background->Tell(), 500);

    Platform::WriteWholeFile("Cut.DIZ", MakeArchive({{"file", bytes}}));
    // Reading the whole archive first shows that the later failure comes from the cut alone.
    ASSERT_EQ(ReadLibraryFile("Cut/file"), bytes);
    std::filesystem::resize_file(folder.path + "/Cut.DIZ", 500);
    EXPECT_FALSE(ReadLibraryFile("Cut/file"));

    std::filesystem::resize_file(folder.path + "/plain", 200'000'000'000);
    EXPECT_FALSE(ReadLibraryFile("plain") || Platform::ReadWholeFile("plain"))
        << "a file that doesn't fit into memory must be refused";
}

TEST_F(Files, HandlesReadTheSameWithTheModeOnAndOff) {
    InitAsyncLoad();
    StartAsyncLoadThreads(4);
    for (const auto& [mode, ownThread] :
         {std::pair{false, false}, {false, true}, {true, false}, {true, true}}) {
        Platform::SetCurrentFolder(folder.path);
        SetAsyncLoadMode(mode);
        const int handle = OpenFileHandle("plain", ownThread), missing = OpenFileHandle("missing");
        // The relative name must have been resolved at opening, since the reads below run with
        // another current folder. The loop sets the folder back at the start of each round.
        Platform::SetCurrentFolder("/");
        std::vector<uint8_t> read(bytes.size());
        // With the mode on, the call only starts the read and returns 0; with it off, it returns
        // the number of bytes.
        EXPECT_EQ(ReadFileHandle(std::span(read).first(10), handle), mode ? 0 : 10);
        ReadFileHandle(std::span(read).subspan(10), handle);
        EXPECT_EQ(mode ? WaitHandleAsyncLoad(handle) : FinishFileHandleRead(handle), 0);
        EXPECT_EQ(read, bytes);
        // The position is at the end of the file, so no byte is left to read in either mode.
        EXPECT_EQ(ReadFileHandle(read, handle), 0);
        EXPECT_EQ(WaitHandleAsyncLoad(handle), mode ? -1 : 0)
            << "a short read must be an error only in the asynchronous mode";
        EXPECT_EQ(ReadFileHandle(read, missing), -1);
    }
    // The loop closes no handle, so those of "plain" are still listed, each standing at its end.
    DumpHandles();
    EXPECT_NE(TestSupport::LoggedText().find("FileSize:200000 CurrentPos:200000"), std::string::npos);
    SetAsyncLoadMode(false);
    EndFileAccess();
    EndAsyncLoad();
}

TEST_F(Files, SearchesFindWhatOpens) {
    Platform::CreateFolder("Empty");
    // Case, a trailing dot and trailing spaces don't count in a search, but the name comes back as
    // it is stored.
    EXPECT_EQ(FindDirEntries("PLAIN. ").at(0).name, "plain");
    // An empty folder still has two entries, as "." and ".." are in a Windows search, while a
    // pattern that nothing matches gives none.
    EXPECT_EQ(FindDirEntries("Empty/*").size(), 2u);
    EXPECT_EQ(FindDirEntries("*").back().size, 200'000);
    EXPECT_TRUE(FindDirEntries("Missing/*").empty() && FindDirEntries("Empty/*.txt").empty());
}

} // namespace
} // namespace ReRuv

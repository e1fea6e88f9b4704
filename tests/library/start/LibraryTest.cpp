/*
 * Checks the life of the library as a program sees it: start, file reading, waits, log and end,
 * then refused and failed starts, the message step of an inactive window and the line handling of
 * the log. LogWatch returns only what was logged since it was made, so a test can compare whole
 * texts. TestClock replaces the platform's clock, so waiting moves a number instead of taking real
 * time. Screen mode and archive extension outlive a test, so the tests that change them set them
 * again at their end.
 */
#include "library/start/Library.h"

#include "authoring/ArchiveWriter.h"
#include "authoring/TemporaryFolder.h"
#include "library/core/Log.h"
#include "library/core/ScreenLog.h"
#include "library/core/Time.h"
#include "library/files/Archives.h"
#include "library/files/FileHandles.h"
#include "library/files/LibraryFiles.h"
#include "library/graphics/Screen.h"
#include "library/start/LibraryAreas.h"
#include "library/window/WindowProcedure.h"
#include "platform/system/Clock.h"
#include "platform/system/Files.h"
#include "tests/support/LogFolder.h"

#include <gtest/gtest.h>

#include <functional>

namespace ReRuv {
namespace {

using Authoring::TemporaryFolder;

// The marker keeps a file that cannot be read apart from an empty one, which gives an empty
// string.
std::string ReadText(std::string_view path) {
    const auto bytes = ReadLibraryFile(path);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "<missing>";
}

// Collects what is logged while it exists.
class LogWatch {
public:
    // Only the length of the log so far is kept. The log must not become shorter while the watch
    // exists, or substr in Text would throw.
    LogWatch() : start(TestSupport::LoggedText().size()) {}
    // The log without the milliseconds at the start of its lines.
    std::string Text() const {
        std::string text = TestSupport::LoggedText().substr(start);
        // Goes from line start to line start, so "12:a" becomes "<ms>:a", and a line without a
        // leading number stays as it is. The break is needed for a last line without a line feed:
        // find would give npos, npos + 1 is 0, and the loop would begin again at the first line.
        for (size_t line = 0; line < text.size(); line = text.find('\n', line) + 1) {
            const size_t digits = text.find_first_not_of("0123456789", line) - line;
            if (digits > 0) text.replace(line, digits, "<ms>");
            if (text.find('\n', line) == std::string::npos) break;
        }
        return text;
    }

private:
    size_t start;
};

TEST(Library, StartsReadsWaitsLogsAndEnds) {
    const LogWatch log;
    const TemporaryFolder folder;
    Platform::SetCurrentFolder(folder.path);
    Platform::CreateFolder("Plain");
    Platform::WriteWholeFile("Plain/text.txt", "from a folder");
    const std::string packed = "from an archive";
    Platform::WriteWholeFile("Data.kelv",
                             Authoring::MakeArchive({{"text.txt", {packed.begin(), packed.end()}}}));
    SetArchiveExtension("kelv");

    ASSERT_EQ(InitLibrary(), 0);
    ASSERT_EQ(InitLibrary(), 0) << "a second start must do nothing";
    EXPECT_EQ(ReadText("Plain/text.txt"), "from a folder");
    // There is no folder named Data, only Data.kelv, so the folder part of the path must lead into
    // the archive.
    EXPECT_EQ(ReadText("Data/text.txt"), "from an archive");
    EXPECT_EQ(OpenFileHandle("Data/missing"), 0);
    const int handle = OpenFileHandle("Data/text.txt");
    EXPECT_GT(handle, 0);
    EXPECT_EQ(InitScreenLog(true), -1) << "must be refused while the library runs";
    const uint64_t before = GetPerfCount();
    EXPECT_EQ(ProcessWindowMessages(), 0);
    WaitMilliseconds(16);
    EXPECT_GE(GetPerfCount() - before, MillisecondsToPerfCount(16));
    EXPECT_EQ(PerfCountToMicroseconds(MillisecondsToPerfCount(16)), 16'000u);
    LogText("a frame\n");
    // Leaves the folder in which the library was started, so that the check after EndLibrary
    // proves that the end goes back to it.
    Platform::SetCurrentFolder("Plain");

    EXPECT_EQ(EndLibrary(), 0);
    EXPECT_EQ(EndLibrary(), 0);
    EXPECT_EQ(Platform::CurrentFolder(), folder.path);
    std::vector<uint8_t> byte(1);
    EXPECT_EQ(ReadFileHandle(byte, handle), -1) << "the end of the library must close the file";
    EXPECT_TRUE(log.Text().starts_with("<ms>:ReRuvライブラリの初期化処理開始\r\n<ms>:\t")) << log.Text();
    EXPECT_NE(log.Text().find("\n<ms>:a frame\r\n"), std::string::npos) << log.Text();
    SetArchiveExtension("");
}

TEST(Library, RefusesAScreenOf24Bits) {
    SetScreenMode(320, 240, 24, 60);
    EXPECT_EQ(InitLibrary(), -1);
    EXPECT_EQ(GetLastErrorInfo().code, 0x01010001);
    // A refused start must leave neither state set, or a later start could be taken for a second
    // one.
    EXPECT_FALSE(IsLibraryStarting() || IsLibraryInitialised());
    SetScreenMode(320, 240, 32, 60);
}

TEST(Library, AFatalErrorSaysWhyAndEndsTheProgram) {
    // The call runs in a child process, so ending the program does not end the tests. The text is
    // looked for in its error output.
    EXPECT_EXIT(ExitWithFatalErrorFormat("no room for %d bytes", 5), testing::ExitedWithCode(255),
                "no room for 5 bytes");
}

std::string record;

TEST(LibraryAreas, AFailedStartEndsWhatHadStarted) {
    // The comma operator appends to the record and then returns the number. A positive result such
    // as b's 1 counts as started, and only c's -1 stops the start. Then b and a are ended in
    // reverse order, c itself is not ended, and d is never reached: "+a+b+c-b-a".
    static constexpr LibraryArea Areas[] = {
        {.name = "a", .start = [] { return record += "+a", 0; }, .end = [] { record += "-a"; }},
        {.name = "b", .start = [] { return record += "+b", 1; }, .end = [] { record += "-b"; }},
        {.name = "c", .start = [] { return record += "+c", -1; }, .end = [] { record += "-c"; }},
        {.name = "d", .start = [] { return record += "+d", 0; }, .end = [] { record += "-d"; }},
    };
    record.clear();
    EXPECT_EQ(StartAreas(Areas), -1);
    EXPECT_EQ(record, "+a+b+c-b-a");
    record.clear();
    EXPECT_EQ(StartAreas(std::span(Areas).first(2)), 0);
    EndAreas(std::span(Areas).first(2));
    EXPECT_EQ(record, "+a+b-b-a");
}

// A clock on which minutes pass at once. A test can let something happen meanwhile.
struct TestClock : Platform::ClockSource {
    int64_t now = 1'000'000'000;
    std::function<void(int64_t)> whenTimePasses;
    TestClock() { Platform::SetClockSource(this); }
    ~TestClock() override { Platform::SetClockSource(nullptr); }
    int64_t Nanoseconds() override { return now; }
    // Time moves only here. The callback runs after the change and gets the new time, so it can
    // bring about what a waiting loop is waiting for.
    void Sleep(int64_t time) override {
        now += time;
        if (whenTimePasses) whenTimePasses(now);
    }
    int64_t SecondsSince1970() override { return now / 1'000'000'000; }
};

TEST(MessageStep, HoldsTheProgramBackWhileTheWindowIsInactive) {
    ASSERT_EQ(InitLibrary(), 0);
    EXPECT_EQ(ProcessWindowMessages(), 0); // the window's activation may still be queued
    TestClock clock;
    const int64_t start = clock.now;
    // The window becomes active only after more than half a second of test time, so the message
    // step must keep sleeping until then before it returns 0.
    clock.whenTimePasses = [&](int64_t now) { windowState.active = now > start + 500'000'000; };
    windowState.active = false;
    EXPECT_EQ(ProcessWindowMessages(), 0);
    EXPECT_GE(clock.now - start, 500'000'000);

    windowState.active = false;
    windowState.keepRunning = true;
    const int64_t later = clock.now;
    EXPECT_EQ(ProcessWindowMessages(), 0);
    EXPECT_EQ(clock.now, later);

    windowState.keepRunning = false;
    // The quit arrives during the first sleep, while the window is still inactive, and must end
    // the hold with -1.
    clock.whenTimePasses = [&](int64_t) { windowState.quitReceived = true; };
    EXPECT_EQ(ProcessWindowMessages(), -1);
    EXPECT_EQ(ProcessWindowMessages(), -1) << "a quit must be remembered";
    EXPECT_TRUE(IsLibraryEndFlagSet());
    const int64_t quit = clock.now;
    WaitMilliseconds(1000);
    EXPECT_EQ(clock.now, quit) << "a quit must end every wait";
    EndLibrary();
}

TEST(Log, ContinuesLinesIndentsAndKeepsErrors) {
    const LogWatch log;
    LogText("begun ");
    LogIndentIn();
    // This goes on in the line begun before, so it gets neither a time nor the new indent. The
    // line feed after "ended" becomes \r\n, while those after b and c stay bare.
    LogText("and ended\na\r\nb\nc\n");
    LogIndentIn();
    LogText("deep\n");
    // One step out more than there were steps in: the depth must stop at zero, so "flat" has no
    // tab.
    LogIndentOut(), LogIndentOut(), LogIndentOut();
    LogText("flat\n");
    // With the log off the text is not written, but the call must still return -1 and keep code
    // and text as the last error.
    SetLogEnabled(false);
    EXPECT_EQ(LogTextWithCode(5, "unseen\n"), -1);
    EXPECT_EQ(GetLastErrorInfo().code, 5);
    EXPECT_EQ(GetLastErrorInfo().text, "unseen\n");
    SetLogEnabled(true);
    CloseLogFile();
    LogText("late\n");
    EXPECT_EQ(log.Text(), "<ms>:begun and ended\r\na\r\nb\nc\n<ms>:\t\tdeep\r\n<ms>:flat\r\n<ms>:late\r\n")
        << "text after the end must go on in the same log";
}

} // namespace
} // namespace ReRuv

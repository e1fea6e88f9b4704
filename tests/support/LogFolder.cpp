#include "tests/support/LogFolder.h"

#include "authoring/TemporaryFolder.h"
#include "library/core/Log.h"

#include <gtest/gtest.h>

#include <optional>

namespace TestSupport {
namespace {

// The library keeps its log in the folder where it was when the first text was written.
struct LogFolder : testing::Environment {
    std::optional<Authoring::TemporaryFolder> folder;

    void SetUp() override {
        const std::string before = Platform::CurrentFolder();
        folder.emplace();
        Platform::SetCurrentFolder(folder->path);
        ReRuv::OpenLogFile();
        Platform::SetCurrentFolder(before);
    }
    void TearDown() override { folder.reset(); }
};

const auto* const logFolder =
    static_cast<LogFolder*>(testing::AddGlobalTestEnvironment(new LogFolder)); // GoogleTest deletes it

} // namespace

std::string LoggedText() {
    const auto bytes = Platform::ReadWholeFile(logFolder->folder->path + "/Log.txt");
    return bytes ? std::string(bytes->begin(), bytes->end()) : std::string();
}

} // namespace TestSupport

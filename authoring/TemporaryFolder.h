// A folder that is deleted together with its object, which then also restores the current folder.
#pragma once

#include "platform/system/Files.h"

#include <filesystem>
#include <string>

namespace Authoring {

struct TemporaryFolder {
    std::string path; // absolute, ends without a separator

    TemporaryFolder() {
        path = Platform::CreateTemporaryFile("");
        std::filesystem::remove(path);
        std::filesystem::create_directory(path);
        path = std::filesystem::canonical(path).string();
    }
    ~TemporaryFolder() {
        Platform::SetCurrentFolder(before);
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;

private:
    std::string before = Platform::CurrentFolder();
};

} // namespace Authoring

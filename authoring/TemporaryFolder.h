// A folder that lives as long as its object. The current folder is put back with it.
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

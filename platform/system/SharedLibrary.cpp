#include "platform/system/SharedLibrary.h"

#include "platform/system/Files.h"

#include <dlfcn.h>

#include <algorithm>
#include <filesystem>
#include <span>
#include <vector>

namespace Platform {
namespace {

namespace fs = std::filesystem;

// The folders of LD_LIBRARY_PATH are among them; an empty entry there means the process's own.
std::vector<fs::path> SearchedFolders() {
    const std::shared_ptr<void> program(dlopen(nullptr, RTLD_LAZY), dlclose);
    Dl_serinfo sizes{};
    if (dlinfo(program.get(), RTLD_DI_SERINFOSIZE, &sizes) != 0) return {};
    std::vector<Dl_serinfo> block(sizes.dls_size / sizeof sizes + 1, sizes);
    if (dlinfo(program.get(), RTLD_DI_SERINFO, block.data()) != 0) return {};
    std::vector<fs::path> folders;
    for (const Dl_serpath& entry : std::span(&block[0].dls_serpath[0], sizes.dls_cnt))
        folders.emplace_back(entry.dls_name);
    return folders;
}

bool MayBelongToGame(const fs::path& folder) {
    std::error_code ignored;
    const fs::path real = fs::canonical(folder, ignored);
    const auto holds = [&](const fs::path& root) {
        const fs::path realRoot = fs::canonical(root, ignored);
        return !realRoot.empty() && std::ranges::mismatch(realRoot, real).in1 == realRoot.end();
    };
    return folder.is_relative() || holds(CurrentFolder()) ||
           holds(fs::canonical("/proc/self/exe", ignored).parent_path());
}

} // namespace

std::optional<SharedLibrary> SharedLibrary::OpenInstalled(const std::string& name) {
    if (std::ranges::any_of(SearchedFolders(), MayBelongToGame)) return std::nullopt;
    return Open(name);
}

std::optional<SharedLibrary> SharedLibrary::Open(const std::string& path) {
    void* opened = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!opened) return std::nullopt;
    SharedLibrary library;
    library.handle = {opened, dlclose};
    return library;
}

void* SharedLibrary::Find(const std::string& symbol) const { return dlsym(handle.get(), symbol.c_str()); }

} // namespace Platform

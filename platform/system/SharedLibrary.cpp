/*
 * Loads shared libraries with dlopen and keeps a given folder out of the places they come from.
 * `LoadNoLibrariesFrom` shortens LD_LIBRARY_PATH and restarts the process, whereas `OpenInstalled`
 * asks the loader for its search folders and refuses when one may belong to the game. Both judge
 * folders with `MayLieIn`. Copies of a `SharedLibrary` share one handle, and dlclose runs when the
 * last copy goes.
 */
#include "platform/system/SharedLibrary.h"

#include "platform/system/Files.h"
#include "platform/system/Process.h"

#include <dlfcn.h>
#include <link.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <span>
#include <vector>

namespace Platform {
namespace {

namespace fs = std::filesystem;

// The folders in which the system looks for libraries, including those of LD_LIBRARY_PATH. An empty entry
// means the current folder of the process.
std::vector<fs::path> SearchedFolders() {
    const std::shared_ptr<void> program(dlopen(nullptr, RTLD_LAZY), dlclose);
    Dl_serinfo sizes{};
    if (dlinfo(program.get(), RTLD_DI_SERINFOSIZE, &sizes) != 0) return {};
    // The second query needs the size and count from the first in its buffer, so the elements
    // start as copies of `sizes`. The extra element makes up for the division rounding down.
    std::vector<Dl_serinfo> block(sizes.dls_size / sizeof sizes + 1, sizes);
    if (dlinfo(program.get(), RTLD_DI_SERINFO, block.data()) != 0) return {};
    std::vector<fs::path> folders;
    for (const Dl_serpath& entry : std::span(&block[0].dls_serpath[0], sizes.dls_cnt))
        folders.emplace_back(entry.dls_name);
    return folders;
}

// Whether `path` lies in `folder` or would lie there if it existed. A relative path may lie anywhere.
bool MayLieIn(const fs::path& folder, const fs::path& path) {
    std::error_code ignored;
    const fs::path realFolder = fs::canonical(folder, ignored), real = fs::weakly_canonical(path, ignored);
    // Compares name by name, so "/game2" does not lie in "/game". A folder that can't be resolved
    // gives an empty path, which would otherwise match everything.
    return path.is_relative() ||
           (!realFolder.empty() && std::ranges::mismatch(realFolder, real).in1 == realFolder.end());
}

bool MayBelongToGame(const fs::path& folder) {
    return MayLieIn(CurrentFolder(), folder) || MayLieIn(ProgramFolder(), folder);
}

bool HasLibrariesFrom(const std::string& folder) {
    // The iteration stops at the first result that isn't 0 and returns it. The callback must be a
    // plain function pointer, so the folder travels through `wanted`.
    const auto comesFromThere = [](dl_phdr_info* library, size_t, void* wanted) {
        const std::string path = library->dlpi_name; // no "/": the program or the kernel's own library
        return int(path.find('/') != path.npos && MayLieIn(*static_cast<const std::string*>(wanted), path));
    };
    std::string wanted = folder;
    return dl_iterate_phdr(comesFromThere, &wanted) != 0;
}

} // namespace

void LoadNoLibrariesFrom(const std::string& folder) {
    const char* variable = std::getenv("LD_LIBRARY_PATH");
    const std::string searched = variable ? variable : "";
    std::string kept;
    // The "+ 1" lets the loop see an empty entry after a last separator: "/a:" gives "/a" and "".
    // Empty entries are relative and therefore dropped.
    for (size_t start = 0, end = 0; start < searched.size() + 1; start = end + 1) {
        end = std::min(searched.find_first_of(":;", start), searched.size());
        const std::string entry = searched.substr(start, end - start);
        if (!MayLieIn(folder, entry)) kept += (kept.empty() ? "" : ":") + entry;
    }
    // After the restart nothing is left to drop, so `kept` equals `searched` and the program goes
    // on.
    if (kept == searched || HasLibrariesFrom(folder)) return;
    setenv("LD_LIBRARY_PATH", kept.c_str(), 1);
    RestartWithOpenFiles();
}

std::optional<SharedLibrary> SharedLibrary::OpenInstalled(const std::string& name) {
    if (std::ranges::any_of(SearchedFolders(), MayBelongToGame)) return std::nullopt;
    return Open(name);
}

std::optional<SharedLibrary> SharedLibrary::Open(const std::string& path) {
    // With RTLD_NOW a library with unresolved functions fails here and not at a later call.
    // RTLD_LOCAL keeps its symbols from serving libraries loaded afterwards.
    void* opened = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!opened) return std::nullopt;
    SharedLibrary library;
    library.handle = {opened, dlclose};
    return library;
}

void* SharedLibrary::Find(const std::string& symbol) const { return dlsym(handle.get(), symbol.c_str()); }

} // namespace Platform

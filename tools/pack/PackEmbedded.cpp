// PackEmbedded FILE NAME HEADER: writes a header that holds the file as the embedded pack `Packed::NAME`. A
// folder is packed as an archive. The library needs these headers to build, so this program links only a few
// of the library's files.
#include "authoring/ArchiveWriter.h"
#include "library/text/Base64.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <set>

namespace {

namespace fs = std::filesystem;

std::vector<uint8_t> BytesOf(const fs::path& path) {
    std::ifstream source;
    source.exceptions(std::ios::failbit);
    source.open(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(source), {}};
}

std::vector<uint8_t> ArchiveOf(const fs::path& folder) {
    std::vector<Authoring::ArchivedFile> files;
    for (const fs::path& path : std::set<fs::path>(fs::directory_iterator(folder), {}))
        files.push_back({path.filename(), BytesOf(path)});
    return Authoring::MakeArchive(files);
}

} // namespace

int main(int count, char** arguments) {
    if (count != 4) return std::cerr << "usage: PackEmbedded FILE NAME HEADER\n", 2;
    const fs::path source = arguments[1];
    const std::vector<uint8_t> bytes = fs::is_directory(source) ? ArchiveOf(source) : BytesOf(source);

    std::ofstream header(arguments[3]);
    header << "// Made by the build.\n#pragma once\n\nnamespace Packed {\n"
           << "inline constexpr char " << arguments[2] << "[] = \""
           << ReRuv::BytesToBase64Text(Authoring::EncodeLz(bytes)) << "\";\n}\n";
    header.close();
    return header ? 0 : 1;
}

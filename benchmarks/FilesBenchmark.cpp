// Reading from archives next to reading plain files, and the archives' decoder next to zlib's.
#include "benchmarks/Comparison.h"

#include "authoring/ArchiveWriter.h"
#include "authoring/TemporaryFolder.h"
#include "library/files/FileSearch.h"
#include "library/files/LibraryFiles.h"
#include "library/files/archive/LzDecoder.h"

#include <cstdlib>
#include <random>
#include <zlib.h>

namespace {

using Bytes = std::vector<uint8_t>;

// Like the data of a game: rows of tile numbers that repeat with changes, and texts.
Bytes GameLikeData(size_t size) {
    // The fixed seed gives the same bytes in every run, so that results can be compared.
    std::mt19937 random(1);
    Bytes data;
    // The last pass may go past the wanted size, but by less than 100 bytes: at most 12 tiles of 4
    // bytes, one text and a digit. The spare 512 bytes therefore spare the vector a reallocation.
    data.reserve(size + 512);
    while (data.size() < size) {
        const uint32_t tile = random() % 200;
        // Repeats one tile number 1 to 12 times as a 32-bit value with its low byte first. Tile 5
        // drawn twice becomes 5 0 0 0 5 0 0 0.
        for (unsigned i = 0, count = random() % 12 + 1; i < count; ++i)
            for (const uint32_t value : {tile, 0u, 0u, 0u}) data.push_back(uint8_t(value));
        // Three passes in four end here, so a text with a changing digit follows about every
        // fourth run of tiles.
        if (random() % 4) continue;
        const std::string_view texts[] = {"「ようこそ、旅の人よ。」\r\n", "Common event ", "Picture/Window_",
                                          "BGM/field.ogg"};
        for (const char letter : texts[random() % 4]) data.push_back(uint8_t(letter));
        data.push_back(uint8_t('0' + random() % 10));
    }
    data.resize(size);
    return data;
}

Bytes Deflate(const Bytes& data) {
    // zlib takes the room in the buffer through this variable and returns the packed length in it,
    // which is why the vector is cut to it afterwards.
    uLongf length = compressBound(data.size());
    Bytes packed(length);
    if (compress(packed.data(), &length, data.data(), data.size()) != Z_OK) std::abort();
    packed.resize(length);
    return packed;
}

void Inflate(const Bytes& packed, size_t size) {
    // Allocated and zeroed in each call, so the peer's time includes the cost of a new buffer.
    Bytes data(size);
    uLongf length = size;
    if (uncompress(data.data(), &length, packed.data(), packed.size()) != Z_OK) std::abort();
    benchmark::DoNotOptimize(data.data());
}

void Read(std::string_view path, size_t size) {
    const auto bytes = ReRuv::ReadLibraryFile(path);
    // The size check makes sure that a failed or wrong read ends the program instead of showing up
    // as a fast one.
    if (!bytes || bytes->size() != size) std::abort();
    benchmark::DoNotOptimize(bytes->data());
}

// The peer: reads a plain file by its exact name, as a program without archives does.
void ReadPlainly(const std::string& path, size_t size) {
    std::FILE* file = std::fopen(path.c_str(), "rb");
    Bytes bytes(size);
    if (!file || std::fread(bytes.data(), 1, size, file) != size) std::abort();
    std::fclose(file);
    benchmark::DoNotOptimize(bytes.data());
}

} // namespace

int main(int argc, char** argv) {
    // Declared first, so it is destroyed last: the relative paths below stay valid during all
    // measurements, and the files vanish when main returns.
    const Authoring::TemporaryFolder folder;
    Platform::SetCurrentFolder(folder.path);
    constexpr size_t Large = 50 << 20, Small = 4000, Medium = 8 << 20;
    const Bytes large(Large, 7), small(Small, 7), medium = GameLikeData(Medium);
    // Parents come before their subfolders, as Data has to exist when Data/Map is made.
    for (const char* name : {"Plain", "Data", "Data/Map"}) Platform::CreateFolder(name);
    Platform::WriteWholeFile("Plain/large", large);
    Platform::WriteWholeFile("Data/Map/small", small);
    const std::vector<Authoring::ArchivedFile> files = {{"large", large}, {"small", small}};
    // An archive is read below as if it were a folder named like the file without its extension:
    // Scrambled.diz holds what is read as Scrambled/large.
    Platform::WriteWholeFile("Scrambled.diz", Authoring::MakeArchive(files));
    Platform::WriteWholeFile("Open.diz", Authoring::MakeArchive(files, {.scrambled = false}));

    const std::string plainLarge = folder.path + "/Plain/large", plainSmall = folder.path + "/Data/Map/small";
    const Contender largePeer{"plain file", [&] { ReadPlainly(plainLarge, Large); }};
    const Contender smallPeer{"plain file", [&] { ReadPlainly(plainSmall, Small); }};
    Compare("50 MB, archive", [&] { Read("Open/large", Large); }, {largePeer});
    Compare("50 MB, scrambled archive", [&] { Read("Scrambled/large", Large); }, {largePeer});
    Compare("4 KB, folder", [&] { Read("Data/Map/small", Small); }, {smallPeer});
    // Backslashes and different case have to lead to the same file as the line above, or Read
    // aborts.
    Compare("4 KB, folder, other spelling", [&] { Read("data\\map\\SMALL", Small); }, {smallPeer});
    Compare("4 KB, scrambled archive", [&] { Read("Scrambled/small", Small); }, {smallPeer});

    std::vector<Authoring::ArchivedFile> many;
    // Adding 100,000 keeps all names equally long, from picture100000.png to picture119999.png.
    // The search below asks for the last one, which a search from the front would reach only after
    // all others.
    for (int i = 0; i < 20'000; ++i) many.push_back({"picture" + std::to_string(100'000 + i) + ".png", {1}});
    Platform::WriteWholeFile("Many.diz", Authoring::MakeArchive(many));
    const std::string last = "Many/" + many.back().path;
    const auto find = [&] {
        if (ReRuv::FindDirEntries(last).size() != 1) std::abort();
    };
    Compare("find one of 20,000 files in an archive", find, {{"read it", [&] { Read(last, 1); }}});

    // Both are packed once, outside the timed functions, and from the same data, so only the
    // decoding is compared.
    const Bytes lz = Authoring::EncodeLz(medium), deflated = Deflate(medium);
    Compare("LZ decoding of 8 MB", [&] { benchmark::DoNotOptimize(ReRuv::ArchiveLzDecode(lz, Medium)); },
            {{"inflate", [&] { Inflate(deflated, Medium); }}});
    return RunComparisons(argc, argv);
}

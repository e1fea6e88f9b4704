/*
 * Loads the tile sets and brings those of older file versions to the current index layout.
 * LoadTileSetFile reads into a list of its own and moves it over the present one only after
 * ReadTileSets has succeeded, so a failure leaves the old sets in use.
 */
#include "runtime/data/TileSets.h"

#include "platform/desktop/Dialogs.h"
#include "runtime/data/DataFile.h"
#include "runtime/dictionary/MessageText.h"

#include <numeric>

namespace Tarnel {

namespace {

constexpr size_t SmallestTileSet = 46; // bytes in the file

// Pads the list with zeros up to `place` first, since inserting behind the end would be invalid.
// Entries from `place` on move back by `count`.
template <class Value>
void InsertZeros(std::vector<Value>& list, size_t place, size_t count) {
    list.resize(std::max(list.size(), place));
    list.insert(list.begin() + place, count, 0);
}

// Older editors knew fewer auto-tiles.
void MakeRoomForAutoTiles(TileSet& tileSet, size_t place, size_t count) {
    InsertZeros(tileSet.tileTags, place, count);
    InsertZeros(tileSet.tileFlags, place, count);
}

TileSet ReadTileSet(DataReader& reader, int version, bool& doubtful) {
    constexpr size_t fileCounts[] = {8, 8, 16, 32};
    TileSet tileSet;
    tileSet.name = reader.Text();
    for (size_t i = 0; i < fileCounts[version - 1]; ++i) tileSet.fileNames[i] = reader.Text();
    // A wrong mark does not stop the reading; it is only remembered, so that the player gets one
    // message for the whole file rather than one per set.
    if (reader.U8() != 0xFF) doubtful = true;

    const std::span<const uint8_t> tags = reader.Bytes(reader.Count(1));
    tileSet.tileTags.assign(tags.begin(), tags.end());
    reader.Skip(1);
    tileSet.tileFlags.resize(reader.Count(version == 1 ? 1 : 4));
    if (version == 1)
        for (int32_t& flags : tileSet.tileFlags) flags = reader.U8();
    else
        reader.Ints(tileSet.tileFlags);

    // The two steps build on each other and must run in this order. In versions 1 and 2 the first
    // plain tile has index 8: the first step moves it to 16, the second to 32. Version 3 starts at
    // 16 and needs only the second.
    if (version < 3) {
        MakeRoomForAutoTiles(tileSet, 8, 8);
        for (int32_t& flags : tileSet.tileFlags)
            if (flags & 0x110)
                flags |= 0x200; // older editors always let the layer below decide where one can walk
    }
    if (version < 4) MakeRoomForAutoTiles(tileSet, 16, 16);
    return tileSet;
}

bool ReadTileSets(DataReader& reader, std::vector<TileSet>& tileSets) {
    // The first byte holds the version: 0xCF to 0xD2 give 1 to 4, which also index `fileCounts`.
    const int version = reader.U8() - 0xCE;
    if (version < 1 || version > 4) return false;
    bool doubtful = false;
    for (int32_t left = reader.Count(SmallestTileSet); left > 0 && reader.ok(); --left)
        tileSets.push_back(ReadTileSet(reader, version, doubtful));
    if (doubtful) {
        Platform::ShowMessage(
            Platform::DialogKind::Ok, "",
            GetMessageText("タイルセットのロードに失敗しました、ファイル破損の可能性があります"));
    }
    return reader.U8() == 0xCF;
}

} // namespace

// A new set has just the 32 auto-tile slots, each tagged with its own index and with no flags.
TileSet::TileSet() : tileTags(32), tileFlags(32) { std::iota(tileTags.begin(), tileTags.end(), 0); }

bool TileSetList::LoadTileSetFile() {
    std::optional<DataFile> file = DataFile::Load(DataFilePath("BasicData/TileSetData.dat"), DatabaseHeader);
    if (!file) return false;
    std::vector<TileSet> loaded;
    if (!ReadTileSets(file->reader, loaded)) {
        Platform::ShowMessage(Platform::DialogKind::OkCancel, GetMessageText("ファイル読み込みエラー"),
                              GetMessageText("タイルセットデータの読み込みに失敗しました"));
        return false;
    }
    file->Verify();
    tileSets = std::move(loaded);
    return true;
}

} // namespace Tarnel

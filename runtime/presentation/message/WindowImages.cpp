/*
 * Loads a window image by its entry in the system database and cuts it into nine pieces a frame.
 */
#include "runtime/presentation/message/WindowImages.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/Database.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/images/NinePieces.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

// The member is emptied before its graphs are deleted, so a second release finds no old handles.
void WindowImage::Release() { std::exchange(cut, {}).DeleteGraphs(); }

WindowImage LoadWindowImage(WindowImageEntry entry) {
    constexpr int MostFrames = 65536; // more than any image has rows of pixels
    const Database& database = Game().systemDatabase;
    WindowImage image;
    const std::string name = database.ReadDatabaseString(WindowImagesType, entry, 0);
    if (name.empty() || name == "<<ERROR>>") return image;
    if (entry != ChoiceFrame)
        image.frames = std::clamp(database.ReadDatabaseValue(WindowImagesType, entry, 1), 1, MostFrames);
    // Frames lie one below the other: 4 frames mean four times the rows, with unchanged columns.
    const CellGrid pieces{NinePieceGrid.columns, NinePieceGrid.rows * image.frames};
    image.cut = LoadSplitGraphic(name, entry == KeyWaitSign ? CellGrid() : pieces);
    return image;
}

} // namespace Tarnel

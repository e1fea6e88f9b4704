/*
 * Appends a message with the execution trail to the debug text for each watched picture in a range
 * of numbers, and does nothing while the debug text is closed.
 */
#include "runtime/interpreter/DebugTrace.h"

#include "library/text/FormatText.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

void TracePictures(int32_t first, int32_t last, std::string_view operation) {
    if (!Game().debugText.open) return;
    // The watch list is ordered by picture number, so the walk begins at the first watched number
    // that is not below `first`.
    const auto& watched = Game().debugText.pictureWatchList;
    for (auto picture = watched.lower_bound(first); picture != watched.end() && picture->first <= last;
         ++picture)
        Game().debugText.Append(
            ReRuv::FormatText(GetMessageText("# PictureWatch=> %d <%s>"), picture->first, operation) +
            "\r\n    " + ExecutionTrail());
}

} // namespace Tarnel

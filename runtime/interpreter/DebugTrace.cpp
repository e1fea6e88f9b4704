#include "runtime/interpreter/DebugTrace.h"

#include "library/text/FormatText.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

std::string DebugTrail() {
    const ExecutionPoint& point = Game().executionPoint;
    std::string trail = " -->[";
    if (point.mapEventId != -1) trail += ReRuv::FormatText("MapEv%d/", point.mapEventId);
    if (point.commonEventId != -1) trail += ReRuv::FormatText(GetMessageText("ｺﾓﾝ%d/"), point.commonEventId);
    return trail + ReRuv::FormatText(GetMessageText("%d行]"), point.line);
}

void TracePictures(int32_t first, int32_t last, std::string_view operation) {
    if (!Game().debugText.open) return;
    const auto& watched = Game().values.pictureWatchList;
    for (auto picture = watched.lower_bound(first); picture != watched.end() && picture->first <= last;
         ++picture)
        Game().debugText.Append(
            ReRuv::FormatText(GetMessageText("# PictureWatch=> %d <%s>"), picture->first, operation) +
            "\r\n    " + DebugTrail() + "\r\n");
}

} // namespace Tarnel

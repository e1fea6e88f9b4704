/*
 * Converts chip numbers range by range and reports those that fit none.
 */
#include "runtime/base/ChipNumber.h"

#include "library/text/FormatText.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

int ConvertChipNumber(int chipNumber) {
    // 8 becomes 32, the first plain tile. Below, -11 becomes 8 and -34 becomes 31, while -1 to -10
    // are errors.
    if (chipNumber >= 8) return chipNumber + 24;
    if (chipNumber >= 0) return chipNumber;
    if (chipNumber >= -34 && chipNumber <= -11) return -3 - chipNumber; // the other auto-tiles, 8 to 31
    ShowRuntimeError(GetMessageText("チップ番号変換に失敗しました、開発者に連絡してください"),
                     ReRuv::FormatText(GetMessageText("変換しようとしたチップ番号 [%d]"), chipNumber),
                     ExecutionPointText());
    return 0;
}

} // namespace Tarnel

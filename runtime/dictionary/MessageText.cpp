#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

std::string_view GetMessageText(MessageKey key) {
    const MessageRow& row = MessageTable[key.row];
    const int language = languageIndex;
    return language == 0 ? row.japanese : language == 1 ? row.english : "<ERROR STRING>";
}

} // namespace Tarnel

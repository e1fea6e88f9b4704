// Every text that the player shows, by its Japanese wording. A text without a row in the table does not
// compile.
#pragma once

#include "runtime/dictionary/MessageTable.h"

#include <atomic>
#include <string_view>

namespace Tarnel {

// The language of the texts while it lives; English without one. The live game owns it: `Game().language`.
class MessageLanguage {
public:
    MessageLanguage();
    ~MessageLanguage();

    // 0 Japanese, 1 English. The download thread reads it too.
    std::atomic<int> index = 1;
};

// A text of the table, named by its Japanese wording: GetMessageText("エラー").
class MessageKey {
public:
    consteval MessageKey(const char* japanese) : row(FindMessage(japanese)) {}

    int row;
};

// In the language of the game; ends with a zero and lives for ever. Often a format for `FormatText`.
std::string_view GetMessageText(MessageKey key);

} // namespace Tarnel

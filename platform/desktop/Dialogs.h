// Messages that must be seen, also before the main window opens and after it closed. A run without a display
// or with a handler of a test is never blocked.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Platform {

bool HasDisplay(); // somebody can see and answer

enum class DialogKind { Ok, OkCancel, YesNo };
enum class DialogAnswer { Ok, Cancel, Yes, No };

// Blocks until the player answers. The text always goes to the terminal too; the buttons speak the language
// of the caption. A question that nobody answers gives Cancel or No.
DialogAnswer ShowMessage(DialogKind kind, std::string_view caption, std::string_view text);

// Answers in place of the player; an empty function takes it away again.
using DialogHandler =
    std::function<DialogAnswer(DialogKind, const std::string& caption, const std::string& text)>;
void SetDialogHandler(DialogHandler handler);

} // namespace Platform

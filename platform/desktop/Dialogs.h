// Message boxes, which also work before the main window opens and after it has closed. They never block a
// program that runs without a display or with a test's handler.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Platform {

bool HasDisplay(); // false when nobody could see and answer a message

enum class DialogKind { Ok, OkCancel, YesNo };
enum class DialogAnswer { Ok, Cancel, Yes, No };

// Blocks until the player answers. The text always goes to the terminal too; the buttons are in the language
// of the caption. A question that nobody answers gives Cancel or No.
DialogAnswer ShowMessage(DialogKind kind, std::string_view caption, std::string_view text);

// A handler answers in place of the player. An empty one removes it.
using DialogHandler =
    std::function<DialogAnswer(DialogKind, const std::string& caption, const std::string& text)>;
void SetDialogHandler(DialogHandler handler);

} // namespace Platform

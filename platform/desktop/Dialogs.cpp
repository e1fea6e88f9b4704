/*
 * Shows a message and turns the pressed button into an answer. A handler, when set, replaces
 * everything else, even the line on stderr. Otherwise a box opens if there is a display, and its
 * result is an index into the buttons of the kind.
 */
#include "platform/desktop/Dialogs.h"

#include "platform/desktop/MessageBox.h"
#include "platform/system/CodePages.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace Platform {
namespace {

DialogHandler testHandler;

struct Button {
    DialogAnswer answer;
    const char *english, *japanese;
};

// The last button is the answer when none is pressed, so No and Cancel must stay at the end.
std::vector<Button> ButtonsOf(DialogKind kind) {
    using enum DialogAnswer;
    if (kind == DialogKind::YesNo) return {{Yes, "Yes", "はい"}, {No, "No", "いいえ"}};
    if (kind == DialogKind::OkCancel) return {{Ok, "OK", "OK"}, {Cancel, "Cancel", "キャンセル"}};
    return {{Ok, "OK", "OK"}};
}

bool IsJapanese(std::string_view text) {
    // A caption of kanji alone counts too, while one of full-width Latin letters, from 0xFF01 on,
    // doesn't.
    constexpr char16_t firstKana = 0x3040, lastKanji = 0x9FFF;
    return std::ranges::any_of(Utf8ToUtf16(text),
                               [](char16_t unit) { return unit >= firstKana && unit <= lastKanji; });
}

} // namespace

bool HasDisplay() {
    const char* driver = std::getenv("SDL_VIDEODRIVER");
    // These drivers show nothing on a screen, so they decide even when DISPLAY is set.
    if (driver && (std::string_view(driver) == "offscreen" || std::string_view(driver) == "dummy"))
        return false;
    const char *x11 = std::getenv("DISPLAY"), *wayland = std::getenv("WAYLAND_DISPLAY");
    return (x11 && *x11) || (wayland && *wayland);
}

DialogAnswer ShowMessage(DialogKind kind, std::string_view caption, std::string_view text) {
    const std::string title(caption), message(text);
    if (testHandler) return testHandler(kind, title, message);
    std::fprintf(stderr, "[%s] %s\n", title.c_str(), message.c_str());

    const std::vector<Button> buttons = ButtonsOf(kind);
    std::vector<std::string> labels;
    for (const Button& button : buttons)
        labels.push_back(IsJapanese(caption) ? button.japanese : button.english);
    const std::optional<size_t> pressed =
        HasDisplay() ? ShowMessageBox(title, message, labels) : std::nullopt;
    return buttons[pressed.value_or(buttons.size() - 1)].answer;
}

void SetDialogHandler(DialogHandler handler) { testHandler = std::move(handler); }

} // namespace Platform

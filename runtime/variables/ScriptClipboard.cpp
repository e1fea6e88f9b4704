/*
 * Lets scripts use the system clipboard only as far as the game's setting and the player's answer
 * to a single question permit. RememberStart has to run before the first Read, which compares the
 * clipboard with the text kept there. Write also keeps its text, which is what Read returns while
 * the setting is off.
 */
#include "runtime/variables/ScriptClipboard.h"

#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/Clipboard.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

void ScriptClipboard::RememberStart() { startText = Platform::GetClipboardText().value_or(""); }

void ScriptClipboard::AskForConsent() {
    using enum Platform::DialogAnswer;
    const auto answer = Platform::ShowMessage(
        Platform::DialogKind::YesNo, GetMessageText("確認"),
        GetMessageText("ゲーム側がクリップボード情報を要求しています。\r\n\r\n"
                       "クリップボード情報を送信しても問題ありませんか？\r\n"
                       "「いいえ」にするとこのプレイ中はクリップボード情報を渡しません。"));
    consent = answer == Yes ? Consent::Given : Consent::Refused;
}

std::string ScriptClipboard::Read() {
    if (Game().settings.clipBoardUse <= 0) return lastWritten;
    // During test play the question is skipped and consent stays Unasked, which the refusal test
    // lets through.
    if (consent == Consent::Unasked && !Game().values.testPlayFlag) AskForConsent();
    const std::string text = Platform::GetClipboardText().value_or("");
    // Tested before the refusal, so text from the start gives this marker even after a No.
    if (!startText.empty() && text == startText && lastWritten.empty()) return "<<StartClipBoard>>";
    if (consent == Consent::Refused) return "<<AccessDenied>>";
    startText.clear();
    return text;
}

void ScriptClipboard::Write(std::string_view text) {
    lastWritten = text;
    if (Game().settings.clipBoardUse >= 1) SetClipboardText(text);
}

} // namespace Tarnel

#include "runtime/base/ScriptPath.h"

#include "runtime/base/ControlCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {
namespace {

void ReportRefusal(std::string_view name, PathUse use) {
    const std::string_view refusal =
        GetMessageText("エラー：ゲームフォルダ外部にはファイル出力/読込はできません([./]も使えません)");
    if (use == PathUse::Write) {
        ShowRuntimeError(refusal, name, ExecutionPointText());
    } else if (Game().values.testPlayFlag) {
        ShowRuntimeError(
            GetMessageText("[文字列操作] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。"),
            refusal, ExecutionPointText());
    }
}

} // namespace

bool IsSafeRelativePath(std::string_view path, PathUse use) {
    const auto has = [&](std::string_view part) { return path.find(part) != std::string_view::npos; };
    if (path.starts_with('/') || path.starts_with('\\') || has(":") || has("..")) return false;
    return use == PathUse::Read || (!has("%") && !has("./") && !has(".\\"));
}

std::optional<std::string> ScriptPath(std::string_view name, PathUse use) {
    const std::string path =
        ReplaceAll(ReplaceAll(name, ControlSequence(ControlOp::Backslash), "\\"), "\\\\", "\\");
    if (IsSafeRelativePath(path, use)) return Game().values.exeFolder + path;
    ReportRefusal(path, use);
    return std::nullopt;
}

} // namespace Tarnel

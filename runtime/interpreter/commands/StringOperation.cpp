/*
 * Runs the string command: takes a source text, applies one operation and stores the outcome in a
 * string or integer variable. CmdStringOperation first loads the target's old text if the
 * operation builds on it, then reads the source or opens the text entry, and then calls Operate
 * and Store. Operate works on the two strings `text` and `result` and returns false when the
 * target must stay as it is. Cuts also write the remainder back to the source variable, before the
 * target is stored.
 */
#include "library/text/CharCodes.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/interpreter/StringFiles.h"
#include "runtime/interpreter/StringQueries.h"
#include "runtime/interpreter/TextEntry.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

enum Source { WrittenText, Variable, IndirectVariable, Typed };

// The values are the bits that the mask 0x40F00 leaves of the options, so they must not use bits
// outside it. Bit 18 keeps 0x40100 apart from Append.
enum Operation {
    Set = 0x000,
    Append = 0x100,
    CopyFirstLine = 0x200,
    CutFirstLine = 0x300,
    CutFirstCharacter = 0x400,
    Query = 0x500,
    WriteFile = 0x600,
    ListFolder = 0x700,
    Remove = 0x800,
    Replace = 0x900,
    TextBefore = 0xA00,
    TextAfter = 0xB00,
    ReadFileAsBase64 = 0xE00,
    AppendToo = 0xF00,
    StripCodes = 0x40000,
    CutLastCharacter = 0x40100
};

// For the other operations `result` starts empty, so storing replaces the target. WriteFile needs
// the old text as the content of the file.
bool StartsFromTarget(int operation) {
    return operation == Append || operation == WriteFile || operation == AppendToo ||
           (operation >= Remove && operation <= TextAfter);
}

// Bytes of the character or control sequence at the start; -1 for a byte that begins neither.
int CharacterLength(std::string_view text) {
    if (text.empty()) return 0;
    // In a control sequence the second byte counts itself and what follows, but not the leading
    // byte: a 3 there means four bytes in all. A leading byte with nothing after it counts as one.
    const int length = text[0] != '\x01' ? ReRuv::GetCharByteLength(ReRuv::Utf8, text)
                       : text.size() > 1 ? uint8_t(text[1]) + 1
                                         : 1;
    // A sequence that is cut short ends with the text.
    return std::min<int>(length, int(text.size()));
}

size_t LastCharacter(std::string_view text) {
    size_t last = 0;
    // Walks from the front, because the start of a control sequence cannot be recognised from its
    // end. The step of at least 1 gets past bytes that begin no character.
    for (size_t place = 0; place < text.size(); place += std::max(1, CharacterLength(text.substr(place))))
        last = place;
    return last;
}

// Stops when the result is too long to be stored.
std::string ReplaceInEngineText(const std::string& text, const std::string& pattern,
                                const std::string& replacement) {
    std::string result;
    int done = 0;
    // `done` is a place in the old text, so inserted text is not searched again: replacing X by YX
    // in aXbX gives aYXbYX.
    for (int place; result.size() <= LargestText && (place = FindInEngineText(text, pattern, done)) >= 0;
         done = place + int(pattern.size()))
        result.append(text, done, place - done).append(replacement);
    // The rest is added unchanged, also when the loop stopped because of the length.
    return result.append(text, done);
}

// Leaves control sequences alone: they may contain the same byte.
std::string WithoutCarriageReturns(std::string text) {
    if (text.find('\r') == std::string::npos) return text;
    std::string result;
    for (size_t place = 0, length; place < text.size(); place += length) {
        // A control sequence is copied as a whole, so its bytes are not tested one by one.
        length = text[place] == '\x01' ? CharacterLength(std::string_view(text).substr(place)) : 1;
        if (text[place] != '\r') result.append(text, place, length);
    }
    return result;
}

// One run of the command. `text` begins as the source, and `result` as the target's old text where the
// operation needs it. At the end the target gets `result` followed by `text`.
struct StringCommand {
    Game_Interpreter& self;
    const EventCommand& command;
    // Depends on `command` and must stay declared after it. Options of 0x301 mean CutFirstLine
    // from a variable.
    const int32_t options = command.arg(2);
    const int source = options & 15, operation = options & 0x40F00;
    std::string text, result;

    // Bit 4 makes the target indirect: the value of argument 1 then names the variable.
    int32_t Target() const { return options & 16 ? ReadIntOperand(self, command.arg(1)) : command.arg(1); }

    int32_t SourceVariable() const {
        const int32_t named = command.arg(3);
        // A string operand cannot hold the number of a variable, so it is used directly even when
        // the source is indirect.
        return source == IndirectVariable && IsIntOperand(named) ? ReadIntOperand(self, named) : named;
    }

    void ReadSource() {
        if (source == WrittenText) text = CompileText(self, command.text(0));
        if (source == Variable || source == IndirectVariable)
            text = ReadStringOperand(self, SourceVariable());
    }

    // Writes back what a cut leaves of the source.
    void WriteSource(std::string_view rest) const {
        // Written and typed text has no variable behind it, so there is nowhere to put the
        // remainder.
        if (source == Variable || source == IndirectVariable)
            WriteStringVariableTraced(self, SourceVariable(), rest);
    }

    void TakeFirstLine() {
        text = WithoutCarriageReturns(std::move(text));
        const int end = FindInEngineText(text, "\n");
        // From the lines ab and cd the target gets ab and the source keeps cd. Without a line
        // break the whole text is taken and the source becomes empty. The remainder is a view into
        // `text`, so it must be written before `text` is shortened.
        if (operation == CutFirstLine)
            WriteSource(end < 0 ? std::string_view() : std::string_view(text).substr(end + 1));
        if (end >= 0) text.resize(end);
    }

    bool TakeFirstCharacter() {
        int length = CharacterLength(text);
        // Returning false here leaves both the source and the target untouched.
        if (length < 0) {
            ShowRuntimeError(GetMessageText("【文字列操作】処理に失敗しました。ファイル読み込み時の文字コード"
                                            "が違う可能性があります(内部処理はUTF-8)"),
                             text, ExecutionPointText());
            return false;
        }
        // Takes at least one byte of a text that is not empty, so that repeated cuts reach its
        // end.
        if (!text.empty()) length = std::max(length, 1);
        WriteSource(std::string_view(text).substr(length));
        text.resize(length);
        return true;
    }

    void TakeLastCharacter() {
        const size_t last = LastCharacter(text);
        // Cutting abc writes ab to the source and leaves c for the target. The view must be used
        // before the erase.
        WriteSource(std::string_view(text).substr(0, last));
        text.erase(0, last);
    }

    void Split() {
        text = WithoutCarriageReturns(std::move(text));
        // An empty separator counts as not found. Splitting key=value at = gives key before it and
        // value after it.
        const int place = text.empty() ? -1 : FindInEngineText(result, text);
        if (place < 0)
            result = "<<NotFound>>";
        else
            result = operation == TextBefore ? result.substr(0, place) : result.substr(place + text.size());
        // The answer is in `result`, so the separator must not be appended to it by Store.
        text.clear();
    }

    // False when nothing must be stored.
    bool Operate() {
        switch (operation) {
        case CopyFirstLine:
        case CutFirstLine: TakeFirstLine(); return true;
        case CutFirstCharacter: return TakeFirstCharacter();
        case Query: return AnswerQuery(self, command, text);
        // Here `text` is the name of the file and `result` its content. The target is only read,
        // so nothing is stored.
        case WriteFile: WriteScriptFile(command.arg(4) == 1, text, result); return false;
        case ListFolder: return ListScriptFolder(text);
        case ReadFileAsBase64: return ReadScriptFileAsBase64(text);
        case Remove: result = RemoveFromEngineText(std::move(result), text); break;
        case Replace: result = ReplaceInEngineText(result, text, CompileText(self, command.text(1))); break;
        case TextBefore:
        case TextAfter: Split(); return true;
        case StripCodes: text = StripEngineText(text); return true;
        case CutLastCharacter: TakeLastCharacter(); return true;
        default: return true;
        }
        // Remove and Replace end here: `text` was the pattern and must not follow the result into
        // the target.
        text.clear();
        return true;
    }

    void Store() {
        // Only the new part is compiled; the old text of the target is put in front of it as it
        // is.
        result += CompileText(self, text);
        const int32_t target = Target();
        if (IsIntOperand(target))
            WriteIntVariableTraced(self, target, ReRuv::ParseDecimal(result));
        else
            WriteStringVariableTraced(self, target, result);
    }

    void OpenEntry() {
        // Argument 3 is the greatest length here, not a source variable as in the other cases.
        const int32_t length = ReadIntOperand(self, command.arg(3)), target = Target();
        TextEntryRequest request = {
            .target = target, .maximumLength = length, .cancelAllowed = bool(options & 0x1000)};
        // Must be read now, because Store writes to the same target after this.
        if (options & 0x2000) request.existing = ReadStringOperand(self, target);
        OpenTextEntry(self, request);
        // Hands the old text over to the interpreter and leaves `result` empty for the steps that
        // follow.
        self.textEntryText = std::exchange(result, {});
    }
};

} // namespace

bool CmdStringOperation(Game_Interpreter& self, const EventCommand& command) {
    StringCommand run{self, command};
    // One entry at a time: while it is open the command returns before it reads or changes a
    // variable.
    if (run.source == Typed && Scripts().textEntryOpen) return false;
    // Has to come before OpenEntry, which passes this text on, and before Operate, which works on
    // it.
    if (StartsFromTarget(run.operation)) run.result = ReadStringOperand(self, run.Target());
    if (run.source == Typed)
        run.OpenEntry();
    else
        run.ReadSource();
    if (run.Operate()) run.Store();
    return true;
}

} // namespace Tarnel

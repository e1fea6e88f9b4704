/*
 * Replaces escape codes in a text by the values they stand for or by control sequences.
 * MessageTextCompiler prepares the text, lists its codes with MessageTokenizer and hands them to
 * Replace from the last to the first. Replace takes values from ReadValue or CellText and gets
 * sequences with a number from NumberSequence. What a code means stands in the table Codes, which
 * CodeAt searches. Text from database cells can hold codes itself and so lead to one more pass.
 * Variables, databases and settings come from the shared state behind Game().
 */
#include "runtime/presentation/message/MessageCompiler.h"

#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/message/TextPass.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/state/SystemState.h"

#include <climits>
#include <optional>

namespace Tarnel {
namespace {

// The order matters: IsValue takes everything up to Cell for a value, so a new kind of value has
// to stand before Cell and a new code of messages behind it.
enum class Kind : uint8_t {
    // Values, which every mode replaces.
    Variable,   // `detail`: address of number 0
    StringText, // `detail`: address of string 0
    MapSelf,
    CommonSelf,
    Cell, // `detail`: a database; "[type:data:item]", "[type:data]" and "[type]" name its cells and names
    // Codes of messages.
    Picture,
    Format, // `detail`: the control operation that replaces the code
    Number, // `detail`: a control operation that takes the number in the brackets
    Remove
};

// One line of the code tables. Kinds other than Format and Remove need `unclosed`, because Replace
// reads it without a check when the "]" is missing.
struct EscapeCode {
    std::string_view written;
    Kind kind;
    int detail = 0;
    std::optional<MessageKey> unclosed = {}; // what to say when there is no "]"
    // NumberSequence clamps the number in the brackets to this range; the other kinds ignore it.
    int low = INT_MIN, high = INT_MAX;

    bool IsValue() const { return kind <= Kind::Cell; }
};

constexpr int SystemVariables = 9'000'000, SystemStrings = 9'900'000;
constexpr int MapSelves = MapSelfAddress(0, 0), CommonSelves = CommonSelfAddress(0, 0);
// Each reserve block has room for 100,000 numbers: "\v3[5]" reads address 2,000,000 + 3 * 100,000
// + 5 = 2,300,005.
constexpr int Variables = 2'000'000, BlockSize = 100'000, StringVariables = 3'000'000;
// A type adds one million to the address, so the user database has room for types 0 to 99 before
// the addresses of the changeable one begin.
constexpr int UserCells = 1000, ChangeableCells = 1100, SystemCells = 1300; // addresses of cells, in millions
constexpr int FastestTyping = 60000, MostColours = 9999;

constexpr EscapeCode Format(std::string_view written, ControlOp op) {
    return {written, Kind::Format, int(op)};
}
constexpr EscapeCode Number(std::string_view written, ControlOp op, MessageKey unclosed, int low = INT_MIN,
                            int high = INT_MAX) {
    return {written, Kind::Number, int(op), unclosed, low, high};
}
constexpr EscapeCode Value(std::string_view written, Kind kind, int detail, MessageKey unclosed) {
    return {written, kind, detail, unclosed};
}
constexpr EscapeCode Reserve(std::string_view written, int block) {
    return Value(written, Kind::Variable, Variables + block * BlockSize,
                 "エラー：\\v?の「]」が見つかりません");
}

// CodeAt takes the first entry that fits. No entry is the beginning of another, so their order is
// free; a code that begins a longer one would have to stand behind it. Capitals count: "\i[" and
// "\iS[" are different codes.
constexpr EscapeCode Codes[] = {
    Value("\\v[", Kind::Variable, Variables, "エラー：\\v[の「]」が見つかりません"),
    Reserve("\\v1[", 1),
    Reserve("\\v2[", 2),
    Reserve("\\v3[", 3),
    Reserve("\\v4[", 4),
    Reserve("\\v5[", 5),
    Reserve("\\v6[", 6),
    Reserve("\\v7[", 7),
    Reserve("\\v8[", 8),
    Reserve("\\v9[", 9),
    Value("\\s[", Kind::StringText, StringVariables, "エラー：\\sの「]」が見つかりません"),
    Value("\\self[", Kind::MapSelf, 0, "エラー：\\selfの「]」が見つかりません"),
    Value("\\cself[", Kind::CommonSelf, 0, "エラー：\\cselfの「]」が見つかりません"),
    Value("\\sys[", Kind::Variable, SystemVariables, "エラー：\\sysの「]」が見つかりません"),
    Value("\\sysS[", Kind::StringText, SystemStrings, "エラー：\\sysSの「]」が見つかりません"),
    Value("\\udb[", Kind::Cell, UserCells, "エラー：\\?dbの「]」が見つかりません"),
    Value("\\cdb[", Kind::Cell, ChangeableCells, "エラー：\\?dbの「]」が見つかりません"),
    Value("\\sdb[", Kind::Cell, SystemCells, "エラー：\\?dbの「]」が見つかりません"),
    Value("\\pic[", Kind::Picture, 0, "エラー：\\pic[の「]」が見つかりません"),

    Format("\\\\", ControlOp::Backslash),
    Format("\\E", ControlOp::Edge),
    Format("\\N", ControlOp::NoEdge),
    Format("\\>", ControlOp::ShowAtOnce),
    Format("\\<", ControlOp::TypeSlowly),
    Format("\\.", ControlOp::ShortWait),
    Format("\\!", ControlOp::KeyWait),
    Format("\\^", ControlOp::AutoClose),
    Format("\\A+", ControlOp::SmoothGlyphs),
    Format("\\A-", ControlOp::PlainGlyphs),
    Format("\\sh+", ControlOp::Shadow),
    Format("\\sh-", ControlOp::NoShadow),
    Format("\\r[", ControlOp::Ruby),
    Format("\\img[", ControlOp::Image),
    Format("\\imgS[", ControlOp::PlainImage),

    Number("\\c[", ControlOp::Colour, "エラー：\\cの「]」が見つかりません", 0, MostColours),
    Number("\\font[", ControlOp::Font, "エラー：\\fontの「]」が見つかりません", 0, 3),
    Number("\\f[", ControlOp::FontSize, "エラー：\\fの「]」が見つかりません", 2, 999),
    Number("\\m[", ControlOp::LineHeight, "エラー：\\mの「]」が見つかりません", 1),
    Number("\\-[", ControlOp::LetterSpacing, "エラー：\\-の「]」が見つかりません", -100, 100),
    Number("\\sp[", ControlOp::TypingSpeed, "エラー：\\spの「]」が見つかりません", 0, FastestTyping),
    Number("\\space[", ControlOp::LineSpacing, "エラー：\\spaceの「]」が見つかりません", -1000, 1000),
    Number("\\i[", ControlOp::Icon, "エラー：\\iの「]」が見つかりません", 0, 9999),
    Number("\\iS[", ControlOp::PlainIcon, "エラー：\\iの「]」が見つかりません", 0, 9999),
    Number("\\isize[", ControlOp::ImagePercent, "エラー：\\isize[の「]」が見つかりません", 0, 999),
    Number("\\cE[", ControlOp::EdgeColour, "エラー：\\cE[の「]」が見つかりません", -1, MostColours),
    Number("\\cS[", ControlOp::ShadowColour, "エラー：\\cS[の「]」が見つかりません", -1, MostColours),
    Number("\\wE[", ControlOp::EdgeWidth, "エラー：\\wE[の「]」が見つかりません", 1, 5),
    Number("\\mx[", ControlOp::MoveX, "エラー：\\mxの「]」が見つかりません", -5000, 5000),
    Number("\\my[", ControlOp::MoveY, "エラー：\\myの「]」が見つかりません", -5000, 5000),
    Number("\\ax[", ControlOp::PenX, "エラー：\\axの「]」が見つかりません", -5000, 5000),
    Number("\\ay[", ControlOp::PenY, "エラー：\\ayの「]」が見つかりません", -5000, 5000),
    Number("\\bx[", ControlOp::LineStart, "エラー：\\bx[の「]」が見つかりません", -5000, 5000),
    Number("\\f+[", ControlOp::ChangeFontSize, "エラー：\\f+[の「]」が見つかりません", -5000, 5000),
};

// Covers a single character, so the letter behind the backslash stays: "\q" becomes a backslash
// sequence and "q".
constexpr EscapeCode LoneBackslash = Format("\\", ControlOp::Backslash);
constexpr EscapeCode CarriageReturn = {"\r", Kind::Remove};
constexpr EscapeCode AlignmentCodes[] = {Format("<L>", ControlOp::AlignLeft),
                                         Format("<C>", ControlOp::AlignCentre),
                                         Format("<R>", ControlOp::AlignRight)};

// `code` points into the constant tables above. `place` is a byte offset that holds only while the
// text before it is unchanged.
struct Token {
    const EscapeCode* code;
    size_t place;
};

// These codes stay as written when the text ends right behind them, because scripts may append the rest.
bool MayBeUnfinished(const EscapeCode& code) { return code.written == "\\v[" || code.written == "\\pic["; }

// The code at the start of a text that begins with a backslash. Null when some codes begin with the next
// letter but none of them fits: the text then stays as written.
const EscapeCode* CodeAt(std::string_view text) {
    // A backslash at the end of the text has no letter to compare; this also guards the reads of
    // text[1] below.
    if (text.size() < 2) return &LoneBackslash;
    bool startsCodes = false;
    for (const EscapeCode& code : Codes) {
        if (code.written[1] != text[1]) continue;
        startsCodes = true;
        if (text.starts_with(code.written) && !(text == code.written && MayBeUnfinished(code))) return &code;
    }
    // "\vx" gives null, since there are codes with "v"; "\q" gives the lone backslash, since none
    // begins with "q".
    return startsCodes ? nullptr : &LoneBackslash;
}

// Lists the codes in the order of the text, also those inside the brackets of others.
std::vector<Token> MessageTokenizer(std::string_view text, bool valuesOnly) {
    std::vector<Token> tokens;
    // With `valuesOnly` the other codes are still recognised but not listed. A double backslash
    // thus hides a value behind it in this mode, too.
    const auto add = [&](const EscapeCode& code, size_t place) {
        if (code.IsValue() || !valuesOnly) tokens.push_back({&code, place});
    };
    for (size_t place = 0; place < text.size();) {
        const std::string_view rest = text.substr(place);
        size_t step = 1;
        // Jump over a whole sequence, whose bytes could look like codes; the second pass meets
        // those that the first one made. The length byte counts itself and what follows it: 2
        // gives a step of 3.
        if (rest[0] == ControlMark) {
            step = rest.size() < 2 ? 1 : size_t(uint8_t(rest[1])) + 1;
        } else if (rest[0] == '\r') {
            add(CarriageReturn, place);
        } else if (rest[0] == '<') {
            for (const EscapeCode& code : AlignmentCodes)
                if (rest.starts_with(code.written)) {
                    add(code, place);
                    step = code.written.size();
                }
        } else if (rest[0] == '\\') {
            // After most codes the step stays 1, so the text in their brackets is searched too:
            // "\v[\v[3]]" gives tokens at 0 and 3.
            const EscapeCode* code = CodeAt(rest);
            if (code) add(*code, place);
            // Skip both characters: the second backslash of "\\" starts no code, and the "<" of "\<" no
            // alignment.
            if (code && (code->written == "\\\\" || code->written == "\\<")) step = 2;
        } else {
            step = FirstCharacter(rest).size();
        }
        place += step;
    }
    return tokens;
}

// Each owner has a run of `perOwner` numbers: with 100 of them, common event 12 and number 5 give
// `first` + 1205. A negative owner gives an empty text or "0" without reading the store.
std::string SelfVariable(int first, int owner, int perOwner, int number) {
    VariableStore& variables = Game().variables;
    const int address = first + owner * perOwner + number;
    // Self variables of map events are read as numbers; those of common events also have slots for
    // text.
    const bool isText = first == CommonSelves && IsStringSlot(number);
    if (owner < 0) return isText ? "" : "0";
    return isText ? variables.GetStringVariable(address) : std::to_string(variables.GetIntVariable(address));
}

std::string ReadValue(const EscapeCode& code, int number, const MessageContext& context) {
    VariableStore& variables = Game().variables;
    switch (code.kind) {
    case Kind::Variable: return std::to_string(variables.GetIntVariable(code.detail + number));
    case Kind::StringText: return variables.GetStringVariable(code.detail + number);
    case Kind::MapSelf:
        // The address holds the event and the number but no map, so the store has to learn the map
        // before the read. The setting stays afterwards.
        variables.selfVariableMap = context.map;
        return SelfVariable(MapSelves, context.mapEvent, 10, number);
    case Kind::CommonSelf: return SelfVariable(CommonSelves, context.commonEvent, 100, number);
    // Picture is the one kind left: Replace handles Cell, Number, Format and Remove elsewhere.
    default: return PictureFileName(number);
    }
}

// The text that a database code stands for. `isWritten` is set when an author wrote it, because it may then
// hold codes itself.
std::string CellText(int database, std::string_view numbers, bool& isWritten) {
    // At most three numbers are taken and the rest is ignored: "2:3:4" gives {2, 3, 4}. There is
    // at least one, because the first round runs even for an empty text.
    std::vector<int> path;
    for (size_t colon = 0; colon != std::string_view::npos && path.size() < 3;) {
        path.push_back(ReRuv::ParseDecimal(numbers));
        colon = numbers.find(':');
        if (colon != std::string_view::npos) numbers.remove_prefix(colon + 1);
    }
    const GameGlobals& game = Game();
    const Database& source = database == UserCells         ? game.userDatabase
                             : database == ChangeableCells ? game.changeableDatabase
                                                           : game.systemDatabase;
    // This returns before `isWritten` is set, so codes in the name of a type ask for no further
    // pass.
    if (path.size() == 1) return source.GetDatabaseTypeName(path[0]);
    isWritten = true;
    if (path.size() == 2) return source.GetDatabaseDataName(path[0], path[1]);

    // "\cdb[2:3:4]" reads (1100 + 2) * 1,000,000 + 3 * 100 + 4 = 1,102,000,304.
    const int address = (database + path[0]) * 1'000'000 + path[1] * 100 + path[2];
    const std::string text = Game().variables.GetStringVariable(address);
    // This text is taken as the sign that the cell holds no string. The cell is then read as a
    // number, which can't contain codes.
    if (text != "<<ERROR>>") return text;
    isWritten = false;
    return std::to_string(Game().variables.GetIntVariable(address));
}

// Brings the number into the range of its code and packs it into a sequence. Some codes report a
// number outside the range, the others are clamped silently: "\f[1]" becomes size 2.
std::string NumberSequence(const EscapeCode& code, int number) {
    const ControlOp op = ControlOp(code.detail);
    int high = code.high;
    // The table sets no upper limit for the line height, because this one depends on the running
    // game's screen.
    if (op == ControlOp::LineHeight) high = Game().values.screenWidth;
    // 0 and less mean the default speed, so just the upper limit is left for the clamp.
    if (op == ControlOp::TypingSpeed && number <= 0) return ControlSequence(op, DefaultTypingSpeed);
    // The report doesn't stop the code: "\c[12000]" still gives colour 9999. A negative colour
    // becomes 0 without a report.
    if (op == ControlOp::Colour && number > high)
        ShowRuntimeError(GetMessageText("エラー：\\cの[]内は9999以下までしか受け付けません"),
                         ReRuv::FormatText(GetMessageText("指定色 > %d"), number), ExecutionPointText());
    const bool outside = number < code.low || number > high;
    if (op == ControlOp::Font && outside)
        ShowRuntimeError(GetMessageText("エラー：\\fontの[ ]内の値が0～3の範囲を超えています"));
    if (op == ControlOp::LetterSpacing && outside && Game().values.testPlayFlag)
        ShowRuntimeError(GetMessageText("エラー：\\-の数値が-100～100の範囲を超えています"),
                         std::to_string(number), ExecutionPointText());
    return ControlSequence(op, std::clamp(number, code.low, high));
}

// Puts the value or the control sequence in the place of the code. True when the text may have got new codes.
bool Replace(std::string& text, const Token& token, const MessageContext& context) {
    const EscapeCode& code = *token.code;
    // Codes such as "\r[" have just their opening part replaced; their contents and the "]" stay
    // in the text behind the sequence.
    if (code.kind == Kind::Format || code.kind == Kind::Remove) {
        text.replace(token.place, code.written.size(),
                     code.kind == Kind::Remove ? "" : ControlSequence(ControlOp(code.detail)));
        return false;
    }
    // The first "]" closes this code, since values inside its brackets were replaced before,
    // together with theirs: "\v[\v[3]]" is "\v[7]" by now if variable 3 holds 7.
    const size_t bracket = text.find(']', token.place), numberPlace = token.place + code.written.size();
    const bool closed = bracket != std::string::npos;
    if (!closed) ShowRuntimeError(GetMessageText(*code.unclosed), ExecutionPointText());
    // Without the closing bracket only the backslash and its letter are replaced.
    const size_t length = closed ? bracket + 1 - token.place : 2;

    // CellText alone can set this. Text from "\s[" causes no second pass, but codes in it are
    // replaced too when a cell causes one.
    bool hasNewCodes = false;
    std::string replacement;
    if (code.kind == Kind::Cell) {
        // After the report, an unclosed database code stays as written.
        if (!closed) return false;
        const std::string numbers = text.substr(numberPlace, bracket - numberPlace);
        replacement = CellText(code.detail, numbers, hasNewCodes);
    } else {
        // The number counts even without a "]": "\c[5" becomes the sequence for colour 5, followed
        // by "[5".
        const int number = ReRuv::ParseDecimal(std::string_view(text).substr(numberPlace));
        replacement =
            code.kind == Kind::Number ? NumberSequence(code, number) : ReadValue(code, number, context);
    }
    text.replace(token.place, length, replacement);
    return hasNewCodes;
}

// A first line like "@12" gives the message its number, which scripts read in system variable 0.
void TakeHeader(std::string& text) {
    // Nine digits fit an int, which ends at 2,147,483,647. A longer line sets the number to 0 and
    // is removed all the same.
    constexpr size_t LongestHeader = 9;
    if (!text.starts_with("@")) return;
    const size_t end = text.find('\n');
    // Without a line feed the whole text is the header: nothing is left to show, and the variable
    // keeps its value.
    if (end == std::string::npos) return text.clear();
    const std::string header = text.substr(1, end - 1);
    text.erase(0, end + 1);
    const bool tooLong = header.size() > LongestHeader;
    if (tooLong) ShowRuntimeError(GetMessageText("＠後に数字だけでなく、文字が入っている可能性があります"));
    // This happens before the codes are replaced, so "\sys[0]" in the same message already gives
    // the new number.
    Game().variables.SetIntVariable(SystemVariables, tooLong ? 0 : ReRuv::ParseDecimal(header));
}

} // namespace

std::string MessageTextCompiler(std::string text, const MessageContext& context, MessageMode mode) {
    // The header goes first, since "@" counts just at the very start, which the prefix would take.
    // Codes in the prefix and suffix are replaced like those of the text.
    if (mode == MessageMode::Message) {
        TakeHeader(text);
        text = Game().state.messagePrefix + text + Game().state.messageSuffix;
    }
    const bool valuesOnly = mode == MessageMode::ValuesOnly;
    // There are two passes at most. Codes that the second one brings in stay as they are, so cells
    // that name each other can't cause an endless loop.
    int passes = 1;
    for (int pass = 0; pass < passes; ++pass) {
        if (text.find_first_of(valuesOnly ? "\\" : "\\<\r") == std::string::npos) break;
        // The size is checked before each replacement: once the text is longer than LargestText,
        // the codes nearer to its start stay as written. The last replacement may still exceed the
        // limit.
        const std::vector<Token> tokens = MessageTokenizer(text, valuesOnly);
        // From the last to the first: places stay valid, and inner codes are done before the outer ones.
        for (size_t i = tokens.size(); i-- > 0 && text.size() <= LargestText;)
            if (Replace(text, tokens[i], context)) passes = 2;
    }
    return text;
}

} // namespace Tarnel

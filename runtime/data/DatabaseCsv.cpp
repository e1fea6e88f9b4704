/*
 * Turns the entries of one database type into CSV text and back. Export builds the whole text in
 * memory and hands it over in a single write. Import settles the encoding once, then runs a
 * CsvParser over the raw bytes; the parser passes each finished field to a callback, which puts it
 * into the cell at that row and item or drops it when only the rows are wanted. Both directions
 * keep a control sequence together as one unit, so bytes inside it that look like quotes, commas
 * or line ends survive the trip.
 */
#include "runtime/data/DatabaseCsv.h"

#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "platform/system/CodePages.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"

#include <functional>

namespace Tarnel {

namespace {

constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

// The control sequence at `at`. Its bytes are never separators or quotes.
std::string_view ControlSequenceAt(std::string_view text, size_t at) {
    // The length byte counts what follows the mark, itself included: a mark followed by 3 gives a
    // sequence of 4 bytes. A mark at the very end counts as length 0 and yields just itself, and
    // `substr` cuts a length that runs past the end.
    const uint8_t length = at + 1 < text.size() ? uint8_t(text[at + 1]) : 0;
    return text.substr(at, length + size_t(1));
}

std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] == ControlMark) {
            const std::string_view control = ControlSequenceAt(text, at);
            quoted += control;
            // The loop's own `++at` makes the last step.
            at += control.size() - 1;
        } else {
            // Doubling lets TakeQuote tell a quote within the text from the closing one.
            quoted.append(text[at] == '"' ? 2 : 1, text[at]);
        }
    }
    // The last cell of a line gets a comma too. On import the line end then finds the parser in
    // FieldStart, so no extra field is stored.
    return quoted + "\",";
}

using StoreField = std::function<void(int32_t row, int32_t item, const std::string& field)>;

// Splits the rows after the header line into fields.
class CsvParser {
public:
    CsvParser(std::string_view text, int32_t maximumRows, StoreField store)
        : text(text), maximumRows(maximumRows), store(std::move(store)) {}

    int32_t Parse() { // returns the number of rows
        const size_t header = text.find('\n');
        if (header == std::string_view::npos) return 1;
        // Stops at a zero byte or after `maximumRows` rows. Take may move `at` further, past a
        // control sequence or the second quote of a pair.
        for (at = header + 1; at < text.size() && text[at] != 0 && row < maximumRows; ++at) Take(text[at]);
        if (row >= maximumRows) return row;
        // A last line without a line end still counts: "5,6" after the header stores 5 and 6 and
        // gives 1 row. A text that ends with a line end adds none.
        const bool isAtRowStart = state == FieldStart && item == 0;
        if (state == Plain || state == InQuotes) EndField();
        return isAtRowStart ? row : row + 1;
    }

private:
    // AfterQuotes means that the field is already stored and only a comma or a line end matters.
    enum State { FieldStart, Plain, InQuotes, AfterQuotes };

    void Take(char c) {
        // Dropped even within quotes, where each line feed becomes "\r\n" again, so both styles of
        // line end give the same text.
        if (c == '\r') return;
        if (c == ControlMark) {
            const std::string_view control = ControlSequenceAt(text, at);
            Append(control);
            at += control.size() - 1;
        } else if (c == '"') {
            TakeQuote();
        } else if (state == InQuotes) {
            Append(c == '\n' ? "\r\n" : std::string_view(&c, 1));
        } else if (c == ',') {
            // A quoted field was stored at its closing quote; storing again would overwrite it
            // with the emptied buffer.
            if (state != AfterQuotes) EndField();
            ++item;
            state = FieldStart;
        } else if (c == '\n') {
            if (state == Plain) EndField();
            ++row;
            item = 0;
            state = FieldStart;
        } else {
            Append({&c, 1});
        }
    }

    // A quote opens a quoted field only as its first character. Within a plain field, or after the
    // closing quote, it is dropped.
    void TakeQuote() {
        if (state == FieldStart) {
            state = InQuotes;
        } else if (state == InQuotes && text.substr(at + 1, 1) == "\"") {
            Append("\"");
            ++at;
        } else if (state == InQuotes) {
            EndField();
            state = AfterQuotes;
        }
    }

    void Append(std::string_view part) {
        if (state == AfterQuotes) return;
        if (state == FieldStart) state = Plain;
        field += part;
    }

    void EndField() {
        store(row, item, field);
        field.clear();
    }

    std::string_view text;
    int32_t maximumRows;
    StoreField store;
    size_t at = 0;
    State state = FieldStart;
    std::string field;
    int32_t row = 0, item = 0;
};

} // namespace

bool ExportDatabaseCsv(const Database& database, const WritablePath& path, int32_t type, int32_t firstData,
                       int32_t count) {
    const int32_t itemCount = database.GetDatabaseItemCount(type);
    std::string text(Utf8Mark);
    for (int32_t item = 0; item < itemCount; ++item) text += Quoted(database.GetDatabaseItemName(type, item));
    text += "\r\n";
    // Counts in 64 bits, so the end can't overflow near the largest entry number.
    for (int64_t data = firstData; data < int64_t(firstData) + count; ++data) {
        for (int32_t item = 0; item < itemCount; ++item) {
            const int32_t kind = database.GetDatabaseItemKind(type, item);
            if (kind == IntegerItem)
                text += std::to_string(database.ReadDatabaseValue(type, int32_t(data), item)) + ',';
            if (kind == TextItem) text += Quoted(database.ReadDatabaseString(type, int32_t(data), item));
        }
        text += "\r\n";
    }
    return WriteGameFile(path, text);
}

int32_t ImportDatabaseCsv(Database& database, const ReadablePath& path, int32_t type, int32_t firstData,
                          int32_t maximumRows, bool store) {
    const std::optional<std::vector<uint8_t>> file = ReadGameFile(path);
    if (!file) {
        ShowRuntimeError(GetMessageText("読み込みエラー"),
                         ReRuv::FormatText(GetMessageText("データファイル %s がありません"), path.Text()),
                         ExecutionPointText());
        return 0;
    }
    std::string_view text(reinterpret_cast<const char*>(file->data()), file->size());
    // Without the mark, the text must be valid UTF-8 as a whole; otherwise its text cells are
    // converted from the game's code page.
    const bool hasMark = text.starts_with(Utf8Mark);
    if (hasMark) text.remove_prefix(Utf8Mark.size());
    const bool isUtf8 = hasMark || IsValidUtf8(text);

    const auto storeField = [&](int32_t row, int32_t item, const std::string& field) {
        if (!store) return;
        // Rows count from 0 after the header, so with `firstData` 10 the third row goes to entry
        // 12.
        const int32_t data = firstData + row;
        switch (database.GetDatabaseItemKind(type, item)) {
        case IntegerItem: database.WriteDatabaseValue(type, data, item, ReRuv::ParseDecimal(field)); break;
        case TextItem:
            database.WriteDatabaseString(
                type, data, item,
                isUtf8 ? field : Platform::CodePageToUtf8(field, Game().basicData.CodePage()));
            break;
        }
    };
    return CsvParser(text, maximumRows, storeField).Parse();
}

} // namespace Tarnel

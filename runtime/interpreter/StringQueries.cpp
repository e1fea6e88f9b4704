#include "runtime/interpreter/StringQueries.h"
#include "library/files/FileSearch.h"
#include "library/files/LibraryFiles.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundLoopFile.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/MapFile.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/StringFiles.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/pictures/PictureList.h"

#include <algorithm>
#include <ranges>

namespace Tarnel {
namespace {

const std::string NotFound = "<<NotFound>>";

std::string SoundTime(const Game_Interpreter&, const std::string& name) {
    const auto path = ScriptPathToRead(name);
    // The loader also reads the file with the loop points, so the gate judges both.
    if (!path || !PathGate().ToRead(ReRuv::LoopFilePath(*path))) return {};
    const int handle = ReRuv::CreateBgmSoundHandle(*path);
    // A sound that can't be loaded gives an empty text, not "0".
    if (handle == -1) return {};
    const int64_t time = ReRuv::GetSoundHandleTotalTime(handle);
    // The handle exists only for this question and must be deleted before returning, or each query
    // would leave a sound loaded.
    ReRuv::DeleteSoundHandle(handle);
    return std::to_string(time);
}

std::string FileExists(const Game_Interpreter&, const std::string& name) {
    const auto path = ScriptPathToRead(name);
    // A refused path answers "0", just as a missing file does.
    return path && !ReRuv::FindDirEntries(*path).empty() ? "1" : "0";
}

std::string MapEventId(const Game_Interpreter&, const std::string& name) {
    const auto& ids = Game().map.eventIdsByName;
    const auto found = ids.find(name);
    // An unknown name gives "-1".
    return std::to_string(found == ids.end() ? -1 : found->second);
}

// When several events have the same ID, the last one counts.
std::string MapEventName(const Game_Interpreter&, const std::string& id) {
    const auto events = std::views::reverse(Game().map.events);
    const auto event = std::ranges::find(events, ReRuv::ParseDecimal(id), &Game_Event::id);
    // An event without a source has no name to give and counts as not found.
    return event != events.end() && event->source ? event->source->name : NotFound;
}

std::string CommonEventId(const Game_Interpreter&, const std::string& name) {
    const auto& numbers = Game().commonEvents.commonEventNameIndex;
    const auto found = numbers.find(name);
    return std::to_string(found == numbers.end() ? -1 : found->second);
}

std::string PictureFile(const Game_Interpreter&, const std::string& number) {
    return PictureFileName(ReRuv::ParseDecimal(number));
}

std::string TileFile(const Game_Interpreter&, const std::string& number) {
    const auto& files = Game().map.tileFileNames;
    const int32_t index = ReRuv::ParseDecimal(number);
    // The sign is tested before the cast, since -1 as size_t would be a huge number.
    return index >= 0 && size_t(index) < files.size() ? files[index] : NotFound;
}

std::string MapEventFiles(const Game_Interpreter&, const std::string& id) {
    const Game_Event* event = Game().map.FindEvent(ReRuv::ParseDecimal(id));
    if (!event) return NotFound;
    // A tile graphic has no file, so its number is given instead, shifted by AutoTileSlots:
    // shownTile 5 becomes 5 + AutoTileSlots.
    if (event->shownTile >= 0) return "<TILE>" + std::to_string(event->shownTile + AutoTileSlots);
    // The main graphic comes first and each overlay follows on its own line. An empty graphicFile
    // leaves the first line empty.
    std::string files = event->graphicFile;
    for (const std::string& overlay : event->overlayFiles) files += "\n" + overlay;
    return files;
}

std::string WidthCount(const Game_Interpreter& self, const std::string& text) {
    // A backslash, plain or in its compiled form, becomes one X before compiling, so it counts as
    // one column and can't begin a code: "ab\c" is measured as "abXc", width 4.
    const std::string plain = ReplaceAll(ReplaceAll(text, "\\", "X"), "\x01\x02\x01", "X");
    std::string shown = StripEngineText(CompileText(self, plain));
    // Line breaks are taken out, so the widths of all lines add up. "\r\n" goes first, or its "\r"
    // would stay behind.
    return std::to_string(Utf8DisplayWidth(ReplaceAll(ReplaceAll(shown, "\r\n", ""), "\n", "")));
}

struct Question {
    std::string_view token;
    std::string (*answer)(const Game_Interpreter&, const std::string& about);
};

// Each token ends in ">>", so none is the beginning of another and the order of the rows doesn't
// matter.
constexpr Question Questions[] = {
    {"<<GET_SOUNDTIME>>", SoundTime},
    {"<<GET_FILE_EXIST>>", FileExists},
    {"<<GET_MAPEVENT_ID_FROM_NAME>>", MapEventId},
    {"<<GET_MAPEVENT_NAME_FROM_ID>>", MapEventName},
    {"<<GET_COMMONEVENT_ID_FROM_NAME>>", CommonEventId},
    {"<<GET_FILENAME_FROM_PICTURE>>", PictureFile},
    {"<<GET_TILE_FILENAME>>", TileFile},
    {"<<GET_MAPEV_FILENAME>>", MapEventFiles},
    {"<<GET_STRING_WIDTH_COUNT>>", WidthCount},
};

} // namespace

bool AnswerQuery(const Game_Interpreter& self, const EventCommand& command, std::string& text) {
    text = DecompileMessageText(text);
    for (const Question& question : Questions) {
        if (!text.starts_with(question.token)) continue;
        text = question.answer(self, text.substr(question.token.size()));
        return true;
    }
    // Argument 4 is the TextFileCoding for the file.
    return ReadScriptTextFile(command.arg(4), text);
}

} // namespace Tarnel

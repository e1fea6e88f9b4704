/*
 * Puts the whole sample game together in memory and writes it to a folder. WriteGame makes the
 * folders, fills one GameWriter with settings, maps, common events, lists and tables, and then
 * saves it along with the tiles, pictures and sounds. Rows are found by their position, so the
 * order of maps, tables and rows here has to follow the enums in Game.h.
 */
#include "samples/first-steps/Game.h"
#include "runtime/map/MapDefinitions.h"

#include <filesystem>

namespace FirstSteps {

using namespace Authoring;
using Tarnel::MapLoopBoth;

namespace {

enum BasicText { TitleText, StartGraphic = 7 };
constexpr size_t TileSizeByte = 0, LanguageByte = 20, OwnScreenSizeByte = 21;

std::vector<Table::Row> TextColours() {
    constexpr size_t Entry = 10; // first colour of text entry; that of small readings follows
    std::vector<Table::Row> colours = {{"White", {255, 255, 255}}, {"Rose", {255, 168, 176}},
                                       {"Gold", {255, 214, 102}},  {"Mint", {166, 232, 176}},
                                       {"Sky", {158, 214, 255}},   {"Grey", {190, 186, 210}},
                                       {"Ink", {51, 35, 59}}};
    // Copies of White fill rows 7 to 9, so that the entry colours begin at row 10 and Ruby comes
    // to row 13. With more than ten colours above, this line would cut off the rest.
    colours.resize(Entry, colours[0]);
    colours.insert(colours.end(), {{"Entry", {255, 255, 255}},
                                   {"Marked", {90, 120, 190}},
                                   {"Line", {255, 214, 102}},
                                   {"Ruby", {255, 226, 170}}});
    return colours;
}

} // namespace

bool WriteGame(const std::string& folder, int tileSize) {
    const std::string data = folder + "/Data/";
    std::error_code ignored; // if this fails, saving the files fails too
    for (const char* part : {"Tiles", "People", "Faces", "Pictures", "Sprites", "Music", "Sounds"})
        std::filesystem::create_directories(data + part, ignored);

    const TileArt art;
    GameWriter game;
    game.basicData.texts[TitleText] = "First Steps";
    game.basicData.texts[StartGraphic] = std::string("People/") + People[Hero].file + ".png";
    game.basicData.isUtf8 = 1;
    game.basicData.settingBytes[TileSizeByte] = uint8_t(tileSize);
    game.basicData.settingBytes[OwnScreenSizeByte] = 1; // 640 x 480 with tiles of any size
    game.basicData.settingBytes[LanguageByte] = 1;      // English, until the player chooses
    game.tileSets = {art.Set()};
    game.AddMap("Home", Home(art));
    game.AddMap("Village", Village(art));
    // AddMap gives back the row of the new map, and its cells are replaced here to make the sky
    // loop in both directions.
    game.system[Maps].rows[size_t(game.AddMap("Sky", Sky(art)))].cells = {"Map/Sky.map", -2, -2, MapLoopBoth};
    game.StartAt(HomeMap, 4, 6);

    game.commonEvents = CommonEvents();
    game.system[WindowImages].rows = {{"Key wait", {"Pictures/KeySign.png", 4}},
                                      {"Frame", {"Pictures/Window.png"}},
                                      {"Cursor", {"Pictures/Cursor.png", 1}}};
    game.system[Transitions].rows = {{"Iris", {"Pictures/Iris.png"}}};
    game.system[Colours].rows = TextColours();
    game.system[Backgrounds].rows = {{"Stars", {"Pictures/Stars.png"}},
                                     {"Mist", {"Pictures/Mist.png"}},
                                     {"Shadows", {"Pictures/Shadows.png"}}};
    ListSounds(game);
    // The first two columns of Texts and Goods are the languages, so the value of Language serves
    // as the column number. Noon has no cells of its own and takes the 100 of each column.
    game.user = {
        {"Texts", {{"日本語", ""}, {"English", ""}}, AllTexts()},
        {"Goods",
         {{"日本語", ""}, {"English", ""}, {"Price", 0}},
         {{"Lantern", {"ランタン", "Lantern", 30}},
          {"Sardine", {"イワシ", "Sardine", 5}},
          {"Straw hat", {"麦わらぼうし", "Straw hat", 20}},
          {"Honey cake", {"はちみつケーキ", "Honey cake", 8}}}},
        {"Daylight", // percent
         {{"Red", 100}, {"Green", 100}, {"Blue", 100}},
         {{"Morning", {104, 100, 94}},
          {"Noon"},
          {"Afternoon", {102, 99, 94}},
          {"Sunset", {112, 88, 72}},
          {"Dusk", {78, 62, 84}},
          {"Night", {44, 52, 84}},
          {"Midnight", {38, 46, 80}},
          {"Daybreak", {86, 80, 92}}}},
    };
    // Stops at the first step that fails and returns false; files written before that stay in the
    // folder.
    return game.Write(data) && art.Save(data, tileSize) && SavePictures(data, tileSize) && SaveSounds(data);
}

} // namespace FirstSteps

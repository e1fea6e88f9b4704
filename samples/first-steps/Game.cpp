#include "samples/first-steps/Game.h"

#include <filesystem>

namespace FirstSteps {

using namespace TestSupport;

namespace {

enum BasicText { TitleText, StartGraphic = 7 };

std::vector<Table::Row> TextColours() {
    return {{"White", {255, 255, 255}}, {"Rose", {255, 168, 176}}, {"Gold", {255, 214, 102}}, {"Mint", {166, 232, 176}},
            {"Sky", {158, 214, 255}},   {"Grey", {190, 186, 210}}, {"Ink", {51, 35, 59}}};
}

} // namespace

bool WriteGame(const std::string& folder) {
    const std::string data = folder + "/Data/";
    std::error_code ignored; // saving fails then
    for (const char* part : {"Tiles", "People", "Faces", "Pictures", "Music", "Sounds"})
        std::filesystem::create_directories(data + part, ignored);

    const TileArt art;
    GameWriter game;
    game.basicData.texts[TitleText] = "First Steps";
    game.basicData.texts[StartGraphic] = std::string("People/") + People[Hero].file + ".png";
    game.basicData.isUtf8 = 1;
    game.tileSets = {art.Set()};
    game.StartAt(game.AddMap("Village", Village(art)), 10, 8);

    game.commonEvents = CommonEvents();
    game.system[WindowImages].rows = {{"Key wait", {"Pictures/KeySign.png", 4}}, {"Frame", {"Pictures/Window.png"}}, {"Cursor", {"Pictures/Cursor.png", 1}}};
    game.system[TestSupport::Colours].rows = TextColours();
    game.user = {{"Texts", {{"日本語", ""}, {"English", ""}}, AllTexts()}};
    return game.Write(data) && art.Save(data) && SavePictures(data);
}

} // namespace FirstSteps

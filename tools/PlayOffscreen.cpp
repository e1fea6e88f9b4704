// Plays a few seconds of a game without a display and saves the last picture: PlayOffscreen GAME PICTURE
// [WORDS]. The words go to the player.
#include "authoring/GameRun.h"
#include "runtime/base/TextConversion.h"

#include <cstdio>
#include <filesystem>

namespace {

int Play(const std::string& game, const std::string& pictureFile, std::vector<std::string> words) {
    constexpr int Frames = 5 * 60;
    Authoring::GameRun run(game);
    run.arguments = std::move(words);
    run.MarkPicture(Frames);
    const Authoring::GameRecord played = run.Play(Frames + 1);
    for (const std::string& message : played.dialogs) // messages may name the temporary copy of the game
        std::printf("The game said: %s\n", Tarnel::ReplaceAll(message, run.Folder(), game).c_str());
    const auto picture = played.pictures.find(Frames);
    if (picture == played.pictures.end() || !Authoring::WritePicture(pictureFile, picture->second)) {
        std::fprintf(stderr, "The game ended after %d frames.\n", played.frames);
        return 1;
    }
    std::printf("There is no display: played %d frames, the last one is %s\n", Frames, pictureFile.c_str());
    return 0;
}

} // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount < 3) {
        std::fprintf(stderr, "usage: PlayOffscreen GAME PICTURE [WORDS]\n");
        return 2;
    }
    try {
        return Play(arguments[1], arguments[2], {arguments + 3, arguments + argumentCount});
    } catch (const std::filesystem::filesystem_error& error) {
        std::fprintf(stderr, "%s can't be copied: %s\n", arguments[1], error.code().message().c_str());
        return 1;
    }
}

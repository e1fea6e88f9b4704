// Plays a few seconds of a game without a display and saves the last picture: PlayOffscreen GAME PICTURE
// [SECONDS]
#include "authoring/GameRun.h"

#include <cstdio>
#include <cstdlib>

int main(int argumentCount, char** arguments) {
    if (argumentCount < 3) {
        std::fprintf(stderr, "usage: PlayOffscreen GAME PICTURE [SECONDS]\n");
        return 2;
    }
    constexpr int FrameRate = 60;
    const int frames = FrameRate * (argumentCount > 3 ? std::max(std::atoi(arguments[3]), 1) : 5);

    Authoring::GameRun run(arguments[1]);
    run.MarkPicture(frames);
    const Authoring::GameRecord played = run.Play(frames + 1);
    for (const std::string& message : played.dialogs) std::printf("The game said: %s\n", message.c_str());
    const auto picture = played.pictures.find(frames);
    if (picture == played.pictures.end() || !Authoring::WritePicture(arguments[2], picture->second)) {
        std::fprintf(stderr, "The game ended after %d frames.\n", played.frames);
        return 1;
    }
    std::printf("There is no display: played %d frames, the last one is %s\n", frames, arguments[2]);
    return 0;
}

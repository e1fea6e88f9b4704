// Writes the sample game, ready to play: WriteSampleGame FOLDER
#include "samples/first-steps/Game.h"

#include <cstdio>

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fprintf(stderr, "usage: WriteSampleGame FOLDER\n");
        return 2;
    }
    if (FirstSteps::WriteGame(arguments[1])) return 0;
    std::fprintf(stderr, "The game can't be written to %s.\n", arguments[1]);
    return 1;
}

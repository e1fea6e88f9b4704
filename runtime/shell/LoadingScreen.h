// What the player sees while the game starts: the game's own picture with a gauge. Each call shows one frame.
#pragma once

#include <initializer_list>

namespace Tarnel {

void LoadLoadingImages(); // shows the names of missing files
void FreeLoadingImages();

// `progress` is in percent. From -100 to 0 the picture fades in from black, from 100 to 200 it fades out. The
// game's settings can switch off each fade.
void DrawLoadingScreen(int progress);

void MoveLoadingGauge(int progress);                      // does nothing when the game has no gauge
void FadeLoadingScreen(std::initializer_list<int> steps); // does nothing when the game has no picture

} // namespace Tarnel

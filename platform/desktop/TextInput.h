// Text entry with an input method, as needed for Japanese. Finished and unfinished text arrives as events.
// The input method shows its own list of candidates beside the place that is set here.
#pragma once

namespace Platform {

void StartTextInput(); // from now on there are `Text` and `Composition` events
void StopTextInput();
void CancelComposition();                                    // drops the unfinished text
void SetTextInputPlace(int x, int y, int width, int height); // in the client area

} // namespace Platform

// Input methods: how players type Japanese. Text and what is being composed arrive as events; the list of
// candidates is shown by the input method itself, beside the place that we name.
#pragma once

namespace Platform {

void StartTextInput(); // from now on there are `Text` and `Composition` events
void StopTextInput();
void CancelComposition();                                    // drops what is being composed
void SetTextInputPlace(int x, int y, int width, int height); // in the client area

} // namespace Platform

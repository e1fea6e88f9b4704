// The author's window beside the game: the newest lines of the debug text, and a button that saves all of it.
#pragma once

namespace Tarnel {

void OpenDebugWindow(); // begins with an empty text
void CloseDebugWindow();
void RefreshDebugWindow(); // when the text has changed
void AnswerDebugWindow();  // handles its save button and its close box; once a frame

} // namespace Tarnel

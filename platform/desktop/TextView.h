// A small window beside the main one that shows lines of text over a hint and a button. There is one at a
// time. Main thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Platform {

struct TextViewStyle {
    std::string title, hint, button;
    int left = 0, top = 0, width = 220, height = 480; // in desktop coordinates
};

// Opens the window without taking the keyboard focus. False without a display.
bool OpenTextView(const TextViewStyle& style);
void CloseTextView();
uint32_t TextViewId(); // for `SetDialogWindow`: Enter and Space then press the button, Escape closes

// Shows the end of the text, as much as fits. Lines end with "\n"; "\r" is not shown.
void SetTextViewText(std::string_view text);

enum class TextViewAnswer { None, ButtonPressed, CloseAsked };
TextViewAnswer TakeTextViewAnswer(); // since the last call

} // namespace Platform

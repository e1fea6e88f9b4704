#include "runtime/presentation/message/TextBox.h"

namespace Tarnel {

void TextBox::Restart() {}
void TextBox::AdvanceTyping() {}
bool TextBox::IsFullyShown() const { return true; }
bool TextBox::IsAlmostShown() const { return true; }
void TextBox::MeasureText(int& width, int& height) { width = height = 0; }

void TextRenderer(TextBox&, double, double, bool, double) {}

} // namespace Tarnel

// Keys or buttons that went down since a program last looked, so that no press is lost however short it was.
// Each kind of input call sees a press once. At the end of the frame, a press that any of them has seen is
// over for all.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>

namespace ReRuv {

enum class InputCall { State, Detail, PadBits, AnyInput, LastUsed, Count };

class Taps {
public:
    using Bits = std::bitset<256>;

    void Add(int number);
    Bits Take(InputCall call, const Bits& asked = Bits().set());
    uint32_t TakeButtons(InputCall call); // the first 32
    void EndFrame();

private:
    std::array<Bits, size_t(InputCall::Count)> unseen;
    int lastTime = 0; // of the last press, in milliseconds
};

} // namespace ReRuv

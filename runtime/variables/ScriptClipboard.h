// The clipboard as scripts read and write it. A game sees what the player copied only after the player
// agreed.
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

class ScriptClipboard {
public:
    void RememberStart(); // what was copied before the program started is not handed out

    std::string Read();
    void Write(std::string_view text);

private:
    void AskForConsent();

    enum class Consent { Unasked, Given, Refused } consent = Consent::Unasked;
    std::string startText; // what was copied at the start; cleared when a script reads anything else
    std::string lastWritten;
};

} // namespace Tarnel

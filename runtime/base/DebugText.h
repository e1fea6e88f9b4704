// What the author sees in the debug window: error reports, debug texts of scripts, traces of watched values.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace Tarnel {

class DebugText {
public:
    void Append(std::string_view utf8); // lines end with CR LF
    void Clear();
    const std::string& Text() const { return text; }

    bool open = false;    // the window is open. Only then scripts and traces append; error reports always do
    bool changed = false; // the window must show the text again

    // Picture numbers and variable addresses whose changes are written here.
    std::map<int, int> pictureWatchList, valWatchList;

private:
    std::string text;
};

} // namespace Tarnel

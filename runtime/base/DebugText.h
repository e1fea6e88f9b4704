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

    bool open = false;    // the debug window is open. Scripts and traces append only then, reports always
    bool changed = false; // the window must show the text again

    // Picture numbers and variable addresses whose changes are written here.
    std::map<int, int> pictureWatchList, valWatchList;

private:
    std::string text;
};

} // namespace Tarnel

// Which fonts there are: those of the system and files that a game brings along, for this process only.
// Names match in every language of the font and without regard to letter case. Any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

bool AddFontFile(std::string_view path); // every face in it; false when it is no font
bool RemoveFontFile(std::string_view path);

// What a face must be able to write.
enum class Script { Any, Japanese, Korean, TraditionalChinese, SimplifiedChinese, Latin };

// True for faces of the system and of added files, and for well-known names that have a stand-in here.
bool IsFaceInstalled(std::string_view face, Script script);
// The full names of those faces, each once; of all faces for an empty name.
std::vector<std::string> ListFaces(std::string_view face, Script script);

struct FontSource {
    std::string path;
    int index = 0;                     // face in the file
    bool bold = false, italic = false; // the face itself is bold or italic
    bool standsIn = false;             // replaces a face that is not installed
};

// The nearest face; an unknown name gives a substitute. Nothing only on a machine without fonts.
std::optional<FontSource> FindFont(std::string_view face, Script script, int weight, bool italic);

// A face that has this character, for text whose own face lacks it.
std::optional<FontSource> FindFontWith(char32_t character, int weight);

} // namespace Platform

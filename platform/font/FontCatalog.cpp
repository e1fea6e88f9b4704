#include "platform/font/FontCatalog.h"

#include "platform/font/FontFace.h"
#include "platform/font/FontSubstitutes.h"
#include "platform/system/Files.h"

#include <fontconfig/fontconfig.h>

#include <fontconfig/fcfreetype.h> // needs the other one first

#include <algorithm>
#include <climits>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <unordered_map>

namespace Platform {
namespace {

struct PatternDeleter {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, PatternDeleter>;

const char* LanguageOf(Script script) {
    switch (script) {
    case Script::Japanese: return "ja";
    case Script::Korean: return "ko";
    case Script::TraditionalChinese: return "zh-tw";
    case Script::SimplifiedChinese: return "zh-cn";
    case Script::Latin: return "en";
    case Script::Any: break;
    }
    return nullptr;
}

std::string Folded(std::string_view name) {
    FcChar8* lower = FcStrDowncase(reinterpret_cast<const FcChar8*>(std::string(name).c_str()));
    std::string folded = lower ? reinterpret_cast<const char*>(lower) : "";
    FcStrFree(lower);
    return folded;
}

int Number(const FcPattern* pattern, const char* property, int fallback) {
    int value = fallback;
    return FcPatternGetInteger(pattern, property, 0, &value) == FcResultMatch ? value : fallback;
}

bool Writes(const FcPattern* face, Script script) {
    const char* language = LanguageOf(script);
    FcLangSet* languages = nullptr;
    if (!language || FcPatternGetLangSet(face, FC_LANG, 0, &languages) != FcResultMatch) return true;
    return FcLangSetHasLang(languages, reinterpret_cast<const FcChar8*>(language)) != FcLangDifferentLang;
}

std::optional<FontSource> SourceOf(const FcPattern* face) {
    FcChar8* path = nullptr;
    if (!face || FcPatternGetString(face, FC_FILE, 0, &path) != FcResultMatch) return std::nullopt;
    return FontSource{reinterpret_cast<const char*>(path), Number(face, FC_INDEX, 0),
                      Number(face, FC_WEIGHT, FC_WEIGHT_NORMAL) >= FC_WEIGHT_DEMIBOLD,
                      Number(face, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN};
}

// Faces by every name that they have, in lower case.
class NameIndex {
public:
    void Add(FcPattern* face) {
        FcBool variable = FcFalse; // a variable font stands for its instances, which are listed too
        if (FcPatternGetBool(face, FC_VARIABLE, 0, &variable) == FcResultMatch && variable) return;
        FcChar8* name = nullptr;
        for (const char* kind : {FC_FAMILY, FC_FULLNAME})
            for (int i = 0; FcPatternGetString(face, kind, i, &name) == FcResultMatch; ++i)
                faces.emplace(Folded(reinterpret_cast<const char*>(name)), face);
    }

    const FcPattern* Find(const std::string& name, Script script, int weight, bool italic) const {
        const FcPattern* best = nullptr;
        int bestDistance = INT_MAX;
        const auto [first, last] = faces.equal_range(name);
        for (auto face = first; face != last; ++face) {
            if (!Writes(face->second, script)) continue;
            const int faceWeight = FcWeightToOpenType(Number(face->second, FC_WEIGHT, FC_WEIGHT_NORMAL));
            const bool faceItalic = Number(face->second, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
            const int distance = std::abs(faceWeight - weight) + (faceItalic != italic ? 10000 : 0);
            if (distance >= bestDistance) continue;
            best = face->second;
            bestDistance = distance;
        }
        return best;
    }

    void List(const std::string& name, Script script, std::set<std::string>& fullNames) const {
        const auto [first, last] =
            name.empty() ? std::pair(faces.begin(), faces.end()) : faces.equal_range(name);
        for (auto face = first; face != last; ++face) {
            if (!Writes(face->second, script)) continue;
            FcChar8* full = nullptr;
            const bool named = FcPatternGetString(face->second, FC_FULLNAME, 0, &full) == FcResultMatch;
            fullNames.insert(named ? reinterpret_cast<const char*>(full) : face->first);
        }
    }

    const FcPattern* Any() const { return faces.empty() ? nullptr : faces.begin()->second; }

private:
    std::multimap<std::string, FcPattern*> faces;
};

struct AddedFile {
    std::string path;
    std::vector<Pattern> faces;
};

class Catalog {
public:
    std::mutex lock;
    std::vector<AddedFile> added;
    std::unordered_map<std::string, std::optional<FontSource>> found; // answers given before
    std::map<std::pair<std::string, Script>, bool> standsIn;

    const NameIndex& Installed() {
        if (!installedRead) {
            installedRead = true;
            if (FcFontSet* set = FcConfigGetFonts(nullptr, FcSetSystem))
                for (int i = 0; i < set->nfont; ++i) installed.Add(set->fonts[i]);
        }
        return installed;
    }

    void AddedChanged() {
        found.clear();
        addedNames = {};
        for (const AddedFile& file : added)
            for (const Pattern& face : file.faces) addedNames.Add(face.get());
    }

    // The game's own fonts come first.
    const FcPattern* FindNamed(const std::string& name, Script script, int weight, bool italic) {
        const FcPattern* face = addedNames.Find(name, script, weight, italic);
        return face ? face : Installed().Find(name, script, weight, italic);
    }

    std::set<std::string> ListNamed(const std::string& name, Script script) {
        std::set<std::string> fullNames;
        addedNames.List(name, script, fullNames);
        Installed().List(name, script, fullNames);
        return fullNames;
    }

    const FcPattern* AnyAdded() const { return addedNames.Any(); }

private:
    NameIndex addedNames, installed;
    bool installedRead = false;
};

Catalog& TheCatalog() {
    static Catalog* catalog = new Catalog; // lives as long as fontconfig's own data
    return *catalog;
}

// The system's choice for a list of families and a language.
Pattern MatchSystem(const std::string& families, Script script, int weight, bool italic,
                    std::optional<char32_t> character = std::nullopt) {
    const Pattern wanted(FcNameParse(reinterpret_cast<const FcChar8*>(families.c_str())));
    if (!wanted) return nullptr;
    if (const char* language = LanguageOf(script))
        FcPatternAddString(wanted.get(), FC_LANG, reinterpret_cast<const FcChar8*>(language));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
    FcPatternAddInteger(wanted.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    if (character) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, *character);
        FcPatternAddCharSet(wanted.get(), FC_CHARSET, characters);
        FcCharSetDestroy(characters);
    }
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    // FcFontMatch would call a font italic or bold that is only to be drawn so.
    FcResult result = FcResultNoMatch;
    FcFontSet* sorted = FcFontSort(nullptr, wanted.get(), FcTrue, nullptr, &result);
    Pattern best;
    if (sorted && sorted->nfont > 0) {
        FcPatternReference(sorted->fonts[0]);
        best.reset(sorted->fonts[0]);
    }
    if (sorted) FcFontSetDestroy(sorted);
    return best;
}

// A font of symbols counts them as letters, but has none.
bool HasCharacter(const FcPattern* face, char32_t character) {
    FcCharSet* characters = nullptr;
    FcBool symbols = FcFalse;
    return face && FcPatternGetCharSet(face, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character) &&
           !(FcPatternGetBool(face, FC_SYMBOL, 0, &symbols) == FcResultMatch && symbols);
}

std::optional<FontSource> Search(Catalog& catalog, std::string_view face, Script script, int weight,
                                 bool italic) {
    const std::string name = Folded(face);
    if (const FcPattern* named = catalog.FindNamed(name, Script::Any, weight, italic)) return SourceOf(named);
    const FontSubstitute* substitute = FindFontSubstitute(name);
    if (!substitute && (script == Script::Any || script == Script::Japanese))
        substitute = FindFontSubstitute("ms gothic");
    if (substitute) script = substitute->script;
    const Pattern match =
        MatchSystem(substitute ? substitute->families : "sans-serif", script, weight, italic);
    std::optional<FontSource> source = SourceOf(match ? match.get() : catalog.AnyAdded());
    // Latin substitutes have the same measures as the fonts that they replace.
    if (source) source->standsIn = script != Script::Latin;
    return source;
}

bool HasStandIn(Catalog& catalog, const std::string& name, Script script) {
    const FontSubstitute* substitute = FindFontSubstitute(name);
    if (!substitute) return false;
    const auto [answer, isNew] = catalog.standsIn.try_emplace({name, script});
    if (!isNew) return answer->second;
    const Pattern match = MatchSystem(substitute->families, substitute->script, 400, false);
    return answer->second = match && Writes(match.get(), substitute->script) && Writes(match.get(), script);
}

std::optional<FontSource> SearchCharacter(const Catalog& catalog, char32_t character, int weight) {
    for (const AddedFile& file : catalog.added)
        for (const Pattern& face : file.faces)
            if (HasCharacter(face.get(), character)) return SourceOf(face.get());
    const Pattern match = MatchSystem("sans-serif", Script::Japanese, weight, false, character);
    return HasCharacter(match.get(), character) ? SourceOf(match.get()) : std::nullopt;
}

} // namespace

bool AddFontFile(std::string_view path) {
    AddedFile file{ResolvePath(path), {}};
    // Given the name of a file that is no font, FreeType tries others beside it, wherever their links lead.
    if (const auto bytes = ReadWholeFile(file.path); !bytes || !IsWholeFontFile(*bytes)) return false;
    FcFontSet* faces = FcFontSetCreate();
    int count = 0;
    FcFreeTypeQueryAll(reinterpret_cast<const FcChar8*>(file.path.c_str()), unsigned(-1), nullptr, &count,
                       faces);
    for (int i = 0; i < faces->nfont; ++i) {
        FcPatternReference(faces->fonts[i]);
        file.faces.emplace_back(faces->fonts[i]);
    }
    FcFontSetDestroy(faces);
    if (file.faces.empty()) return false;
    Catalog& catalog = TheCatalog();
    std::lock_guard guard(catalog.lock);
    catalog.added.push_back(std::move(file));
    catalog.AddedChanged();
    return true;
}

bool RemoveFontFile(std::string_view path) {
    Catalog& catalog = TheCatalog();
    std::lock_guard guard(catalog.lock);
    const std::string wanted = ResolvePath(path);
    const auto file = std::ranges::find(catalog.added, wanted, &AddedFile::path);
    if (file == catalog.added.end()) return false;
    catalog.added.erase(file);
    catalog.AddedChanged();
    return true;
}

bool IsFaceInstalled(std::string_view face, Script script) {
    return !face.empty() && !ListFaces(face, script).empty();
}

std::vector<std::string> ListFaces(std::string_view face, Script script) {
    Catalog& catalog = TheCatalog();
    std::lock_guard guard(catalog.lock);
    const std::string name = Folded(face);
    const std::set<std::string> fullNames = catalog.ListNamed(name, script);
    if (fullNames.empty() && HasStandIn(catalog, name, script)) return {std::string(face)};
    return {fullNames.begin(), fullNames.end()};
}

std::optional<FontSource> FindFont(std::string_view face, Script script, int weight, bool italic) {
    Catalog& catalog = TheCatalog();
    std::lock_guard guard(catalog.lock);
    const std::string key = std::string(face) + '\n' + std::to_string(int(script)) + '\n' +
                            std::to_string(weight) + (italic ? "i" : "");
    const auto known = catalog.found.find(key);
    if (known != catalog.found.end()) return known->second;
    return catalog.found[key] = Search(catalog, face, script, weight, italic);
}

std::optional<FontSource> FindFontWith(char32_t character, int weight) {
    Catalog& catalog = TheCatalog();
    std::lock_guard guard(catalog.lock);
    const std::string key = '\n' + std::to_string(uint32_t(character)) + '\n' + std::to_string(weight);
    const auto known = catalog.found.find(key);
    if (known != catalog.found.end()) return known->second;
    return catalog.found[key] = SearchCharacter(catalog, character, weight);
}

} // namespace Platform

/*
 * Checks that paths are joined to a folder and tidied, and that names are split, by the rules of
 * both Windows and Unix paths.
 */
#include "library/files/FullPath.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

// Climbing above the root stops there: three steps up from C:\GAME give "C:" with no slash, but
// from /home they give "/". A path that begins with a slash keeps the folder's drive.
TEST(FullPath, ResolvesEveryKindOfStart) {
    const struct {
        const char *folder, *path, *full;
    } cases[] = {
        {"C:\\GAME", "DATA\\..\\IMG\\A.PNG", "C:/GAME/IMG/A.PNG"},
        {"C:\\GAME", "\\X", "C:/X"},
        {"C:\\GAME", "D:Y", "D:/Y"},
        {"C:\\GAME", "..\\..\\..", "C:"},
        {"C:\\GAME\\", "A", "C:/GAME/A"},
        {"C:\\GAME", "C:\\A//B/", "C:/A/B"},
        {"/home/me/game", "Data/./map.mps", "/home/me/game/Data/map.mps"},
        {"/home/me/game", "/tmp/x", "/tmp/x"},
        {"/home", "../../..", "/"},
        {"/home", "", "/home"},
        {"/", "a", "/a"},
    };
    for (const auto& test : cases) EXPECT_EQ(BuildFullPath(test.path, test.folder), test.full) << test.path;
}

TEST(FullPath, SplitsNames) {
    const auto path = SplitFileNameAndDir("C:\\DIR\\MOVIE.DATA.OGV");
    EXPECT_EQ(path.folder, "C:\\DIR");
    EXPECT_EQ(path.name, "MOVIE.DATA.OGV");
    // Only the last dot after the last separator starts the extension, so the dot in DIR.X doesn't
    // count.
    const auto name = SplitFileNameAndExt("C:\\DIR.X/MOVIE.DATA.OGV");
    EXPECT_EQ(name.base, "MOVIE.DATA");
    EXPECT_EQ(name.extension, "OGV");
    EXPECT_EQ(SplitFileNameAndExt("a.b/plain").extension, "");
    EXPECT_EQ(SplitFileNameAndDir("plain").folder, "");
}

} // namespace
} // namespace ReRuv

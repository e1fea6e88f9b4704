/*
 * Checks how the form of a game's data is told from what lies on the disk, and how the archive key
 * is read from a key file. Both tests build their files byte by byte in the folder of `TestGame`
 * and change them in steps, so an expectation may depend on what the steps before left there.
 */
#include "runtime/data/DataForm.h"
#include "library/files/ByteWriter.h"
#include "platform/system/Files.h"
#include "runtime/data/Scramble.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

class DataFormTest : public testing::Test, protected TestGame {};

TEST_F(DataFormTest, TellsArchivesFromFolders) {
    const struct {
        uint16_t mark, version;
        uint32_t flags;
        int form;
    } cases[] = {{0x5844, 8, 3, DataKey10},
                 {0x5844, 8, 300 << 16, DataKey11},
                 {0x5844, 8, 314 << 16 | 1, DataKey12},
                 {0x5844, 8, 1000 << 16, DataKey1000},
                 {0x5844, 8, 313 << 16, DataUnknownKey},
                 {0x5844, 7, 0, DataOldArchive},
                 {0x4B50, 8, 0, DataNoArchive}};
    const std::string path = folder.path + "/Data.old.kelv";
    // The header has 64 bytes: two 16-bit fields and 60 zeros, with the flags patched in at 44.
    // Their upper half picks the key, so `314 << 16 | 1` still gives `DataKey12`.
    for (const auto& archive : cases) {
        ReRuv::ByteWriter header;
        header.U16(archive.mark);
        header.U16(archive.version);
        header.Zeros(60);
        header.Patch(44, archive.flags);
        Platform::WriteWholeFile(path, header.Data());
        EXPECT_EQ(DetectDataForm(path), archive.form);
    }
    Platform::DeleteFile(path);
    EXPECT_EQ(DetectDataForm(path), DataMissing);
    // With the archive gone, the folder of the same name without `.kelv` decides.
    Platform::CreateFolder(folder.path + "/Data.old");
    EXPECT_EQ(DetectDataForm(path), DataFolder);
}

TEST_F(DataFormTest, FindsTheKeyOfTheArchives) {
    const auto writeKeyFile = [this](const std::string& name, const std::string& key, uint8_t extension) {
        FileBytes file(23'736);
        // Spreads the key in equal steps: six letters give 22,705 / 6 = 3784, so "secret" lies at
        // 30, 3814 and so on up to 18,950.
        for (size_t i = 0; i < key.size(); ++i) file[30 + i * (22'705 / key.size())] = key[i];
        // The seed also goes into byte 4, outside the scrambled range, because it is needed to
        // undo the XOR.
        ScrambleRandom random(77);
        for (size_t i = 20; i < 23'735; ++i) file[i] ^= random.Next() >> 12;
        file[2] = extension;
        file[4] = 77;
        file[19] = static_cast<uint8_t>(key.size());
        file[23'735] = 149;
        Platform::WriteWholeFile(folder.path + "/" + name, file);
    };
    std::string extension = ".kelv";
    EXPECT_EQ(FindGameArchiveKey(-1, extension), "");
    writeKeyFile("List.kelv", "later", 0);
    writeKeyFile("Game.res", "secret", 3);
    // Both key files exist now, and `Game.res` goes before `List.kelv`.
    EXPECT_EQ(FindGameArchiveKey(-1, extension), "secret");
    EXPECT_EQ(extension, ".bin");
    EXPECT_EQ(FindGameArchiveKey(0, extension), "") << "the data folder holds no key file";
    writeKeyFile("Game.res", std::string(127, 'k'), 0);
    EXPECT_EQ(FindGameArchiveKey(-1, extension), std::string(63, 'k'));
    writeKeyFile("Game.res", "secret", 8);
    // `List.kelv` still holds "later", yet the result is empty and not that key.
    EXPECT_EQ(FindGameArchiveKey(-1, extension), "");
    std::filesystem::resize_file(folder.path + "/Game.res", 23'735);
    EXPECT_EQ(FindGameArchiveKey(-1, extension), "");
}

} // namespace

/*
 * Checks that a handle table hands out handles that stay distinct when slots are reused, finds
 * each free slot, and deletes objects by rule. The tests use tiny tables, so that filling them and
 * running through the check numbers takes few steps.
 */
#include "library/core/HandleTable.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

struct Thing : HandleRecord {
    bool used = false;
    int owned = -1;
    // Deleting a thing can delete another from inside the table's own deletion. With nothing
    // owned, DeleteHandle gets -1 and merely returns -1.
    ~Thing() override { DeleteHandle(owned); }
};

TEST(HandleTable, NeverMistakesAnOldHandleForANewObject) {
    HandleTable<Thing> things;
    ASSERT_EQ(things.Register({HandleType::File, 3, "File"}), 0);
    EXPECT_EQ(things.Register({HandleType::File, 3, "File"}), -1);

    const int first = things.Create();
    // This is 17 << 26 for the type plus 1 << 18 for check number 1, with slot 0 in the low bits.
    EXPECT_EQ(first, 0x44040000);
    int reset = 0;
    SetHandleResetVariable(first, &reset);
    EXPECT_EQ(DeleteHandle(first), 0);
    EXPECT_EQ(reset, -1);
    EXPECT_EQ(DeleteHandle(first), -1);
    EXPECT_EQ(things.Find(first), nullptr);

    int last = first;
    // Each round reuses slot 0, so only the check number tells the handles apart. Round 254 gives
    // 254 and round 255 gives 0.
    for (int i = 2; i <= 255; ++i) {
        last = things.Create();
        EXPECT_NE(last, first);
        things.Delete(last);
    }
    EXPECT_EQ(last, 17 << 26) << "check numbers begin again at 0 after 254";
    EXPECT_EQ(things.Create({.wantedHandle = first}), first);
    things.Create();
    things.Create();
    EXPECT_EQ(things.Create(), -1);

    things.Unregister();
    ASSERT_EQ(things.Register({HandleType::File, 3, "File"}), 0);
    // Registering again must not restart the check numbers at 1, or a handle from before would fit
    // a new object.
    EXPECT_NE(things.Create(), first);
    for (const int nonsense : {-1, 0, INT32_MIN, INT32_MAX, 31 << 26}) EXPECT_EQ(DeleteHandle(nonsense), -1);
}

TEST(HandleTable, FindsEveryFreeSlotOnceTheLastIsTaken) {
    struct alignas(64) Wide : HandleRecord {};
    HandleTable<Wide> table;
    table.Register({HandleType::File, 6, "File"});
    std::vector<int> handles;
    while (handles.size() < 6) handles.push_back(table.Create());
    // Slots 3 and 5 stay taken, so the free ones lie scattered below the last slot and Create has
    // to go back for them.
    for (const size_t gone : {0, 1, 2, 4}) table.Delete(handles[gone]);
    for (const size_t place : {0, 1, 2, 4}) handles[place] = table.Create();
    EXPECT_EQ(table.Create(), -1);
    for (const int handle : handles) {
        ASSERT_TRUE(table.Find(handle));
        EXPECT_EQ(reinterpret_cast<uintptr_t>(table.Find(handle)) % 64, 0u);
    }
}

TEST(HandleTable, DeletesAllButThoseThatStay) {
    HandleTable<Thing> things;
    things.Register({HandleType::Sound, 100, "Sound"}, [](Thing& thing) { return thing.used; });
    const int kept = things.Create(), busy = things.Create(), owner = things.Create(),
              owned = things.Create();
    things.Find(busy)->used = true;
    things.Find(owner)->owned = owned;

    // The owner's destructor deletes a further handle while DeleteAll is at work. The busy thing
    // stays because of the rule given to Register, which Unregister does not heed.
    things.DeleteAll([&](const Thing& thing) { return thing.handle == kept; });
    EXPECT_TRUE(things.Find(kept));
    EXPECT_TRUE(things.Find(busy));
    EXPECT_EQ(things.Count(), 2);
    things.Unregister();
    EXPECT_EQ(things.Count(), 0);
}

} // namespace
} // namespace ReRuv

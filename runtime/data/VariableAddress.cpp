/*
 * Turns the single number by which a script names a value into a kind, a type, an owner and a
 * slot. The number line is cut into ranges, and the decimal digits within a range give the parts.
 * Ranges that belong to no kind give the default address, whose kind is `Nothing`. The function
 * keeps no state and looks nothing up, so a decoded address may still name an event, entry or
 * variable that doesn't exist; whoever uses the result has to check it against the real tables.
 */
#include "runtime/data/VariableAddress.h"

namespace Tarnel {

// The tests run upwards, and each one relies on those above it having returned, so a test only
// states its upper end. A new range must go in at its sorted place, or an earlier test swallows
// it.
VariableAddress DecodeVariableAddress(int32_t a) {
    using enum AddressKind;
    // Negative numbers end here too, so the remainders and quotients further down are never
    // negative. The number itself is not copied into the result; the caller still has it.
    if (a < 1'000'000) return {Constant};
    // 1,000,123 is slot 3 of event 12. The hundred thousands are dropped, so 1,100,003 gives owner
    // 0 and slot 3, just like 1,000,003; only `IsRunningMapSelf` on the undecoded address tells
    // the two apart.
    if (a < 1'500'000) return {MapSelf, 0, a % 100'000 / 10, a % 10};
    if (a < 1'600'000) return {OldCommonSelf};
    // The owner stays 0 because the running event is not known here. `RebaseCommonSelf` turns such
    // an address into an ordinary `CommonSelf` one beforehand when the event is known.
    if (a < 1'700'000) return {RunningCommonSelf, 0, 0, a % 100};
    if (a < 2'000'000) return {};
    // The hundred thousands digit picks the block: 2,000,045 is variable 45 of block 0, and
    // 2,300,045 is variable 45 of block 3. The owner therefore lies between 0 and 9.
    if (a < 3'000'000) return {Variable, 0, (a - 2'000'000) / 100'000, a % 100'000};
    if (a < 4'000'000) return {StringVariable, 0, 0, a % 1'000'000};
    if (a < 8'000'000) return {};
    // The slot is the upper limit of the random number, not a place: 8,000,006 asks for a number
    // from 0 to 6.
    if (a < 9'000'000) return {Random, 0, 0, a - 8'000'000};
    if (a < 9'100'000) return {SystemVariable, 0, 0, a - 9'000'000};
    // The range ends at 9,179,999, so the owner goes up to 7999. 9,100,123 is value 3 of event 12.
    if (a < 9'180'000) return {EventValue, 0, (a - 9'100'000) / 10, a % 10};
    // 9,180,012 is value 2 of member 1, the first follower.
    if (a < FirstRunningEventValue) return {PartyValue, 0, (a - 9'180'000) / 10, a % 10};
    // Only the last digit counts: 9,190,004 and 9,190,014 both give slot 4.
    if (IsRunningEventValue(a)) return {RunningEventValue, 0, 0, a % 10};
    if (a < 9'900'000) return {};
    if (a < 10'000'000) return {SystemString, 0, 0, a - 9'900'000};
    if (a < 15'000'000) return {};
    // Two digits for the slot and four for the event: 15,001,205 is slot 5 of common event 12.
    // This is the reverse of `CommonSelfAddress` for events 0 to 9999 and slots 0 to 99.
    if (a < 16'000'000) return {CommonSelf, 0, a % 1'000'000 / 100, a % 100};
    if (a < 1'000'000'000) return {};

    // From here on the digits are read from the right: two for the item, four for the data entry,
    // two for the type, and the rest picks the database. 1,102,000,305 gives item 5, data 3, type
    // 2 and a leading 11, hence a cell of the changeable database.
    const int32_t type = a % 100'000'000 / 1'000'000, data = a % 1'000'000 / 100, item = a % 100;
    // The largest 32-bit number gives 21 here, so 12 and 14 to 21 are possible and fall to the
    // default.
    switch (a / 100'000'000) {
    case 10: return {UserCell, type, data, item};
    case 11: return {ChangeableCell, type, data, item};
    case 13: return {SystemCell, type, data, item};
    default: return {};
    }
}

} // namespace Tarnel

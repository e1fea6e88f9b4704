// Scripts name every value of the game by one number. This takes the number apart.
#pragma once

#include <cstdint>

namespace Tarnel {

enum class AddressKind : uint8_t {
    Constant,          // the number itself
    MapSelf,           // self variable `slot` of map event `owner`
    OldCommonSelf,     // no longer allowed
    RunningCommonSelf, // self variable `slot` of the running common event; scripts only
    Variable,          // number `slot` of block `owner`: 0 the normal variables, 1 to 9 the reserve
    StringVariable,    // number `slot`
    Random,            // from 0 to `slot`
    SystemVariable,    // number `slot`
    EventValue,        // value `slot` of map event `owner`
    PartyValue,        // value `slot` of the player (`owner` 0) or a follower (from 1)
    RunningEventValue, // value `slot` of the event that runs the script; scripts only
    SystemString,      // number `slot`
    CommonSelf,        // self variable `slot` of common event `owner`
    UserCell,          // item `slot` of entry `owner` of type `type`
    ChangeableCell,
    SystemCell,
    Nothing
};

struct VariableAddress {
    AddressKind kind = AddressKind::Nothing;
    int32_t type = 0, owner = 0, slot = 0;
};

VariableAddress DecodeVariableAddress(int32_t address);

// Self variables 5 to 9 of a common event are texts.
constexpr int32_t FirstStringSlot = 5, CommonSelfStringCount = 5, CommonSelfIntCount = 100;
constexpr bool IsStringSlot(int32_t slot) {
    return slot >= FirstStringSlot && slot < FirstStringSlot + CommonSelfStringCount;
}

} // namespace Tarnel

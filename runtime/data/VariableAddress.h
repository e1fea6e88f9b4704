// Scripts name every value of the game by one number. This takes the number apart and puts it together.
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

// The slots of an event, of the player and of a follower. A cell is half a tile; `Graphic` is a text.
enum class CharacterSlot { TileX, TileY, CellX, CellY, Height, Shadow, Direction, OffsetX, OffsetY, Graphic };

struct VariableAddress {
    AddressKind kind = AddressKind::Nothing;
    int32_t type = 0, owner = 0, slot = 0;

    bool IsGraphic() const { return CharacterSlot(slot) == CharacterSlot::Graphic; } // a character's image
};

VariableAddress DecodeVariableAddress(int32_t address);

constexpr int32_t FirstAddress = 1'000'000; // operands below are plain numbers

constexpr int32_t MapSelfCount = 10;
constexpr int32_t MapSelfAddress(int32_t event, int32_t slot) {
    return 1'000'000 + event * MapSelfCount + slot;
}
constexpr int32_t CommonSelfAddress(int32_t event, int32_t slot) { return 15'000'000 + event * 100 + slot; }
constexpr int32_t EventValueAddress(int32_t event, int32_t slot) { return 9'100'000 + event * 10 + slot; }
constexpr int32_t PartyValueAddress(int32_t member, int32_t slot) { return 9'180'000 + member * 10 + slot; }

// Scripts may name the values and self variables of whatever event runs them.
constexpr int32_t FirstRunningEventValue = 9'190'000, FirstRunningMapSelf = 1'100'000;
constexpr bool IsRunningEventValue(int32_t address) {
    return address >= FirstRunningEventValue && address < 9'200'000;
}
constexpr bool IsRunningMapSelf(int32_t address) {
    return address >= FirstRunningMapSelf && address < 1'200'000;
}
constexpr bool IsRunningCommonSelf(int32_t address) { return address >= 1'600'000 && address < 1'700'000; }
constexpr int32_t RebaseCommonSelf(int32_t runningEvent, int32_t address) {
    return IsRunningCommonSelf(address) ? CommonSelfAddress(runningEvent, address % 100) : address;
}

// Self variables 5 to 9 of a common event are texts.
constexpr int32_t FirstStringSlot = 5, CommonSelfStringCount = 5, CommonSelfIntCount = 100;
constexpr bool IsStringSlot(int32_t slot) {
    return slot >= FirstStringSlot && slot < FirstStringSlot + CommonSelfStringCount;
}

} // namespace Tarnel

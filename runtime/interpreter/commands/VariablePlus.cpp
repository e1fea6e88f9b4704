/*
 * Reads one value of the running game and combines it with an integer variable. The packed options
 * choose the group, the kind of assignment and whether the target is indirect; ReadValue then asks
 * the function of that group. The target is settled first, then the category is checked, and only
 * then is the value read and stored.
 */
#include "runtime/interpreter/commands/VariablePlus.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/pictures/PictureList.h"

namespace Tarnel {
namespace {

// Starts at 1, so an empty category field matches no group.
enum Category { CharacterCategory = 1, PlaceCategory, SystemCategory, PictureCategory };

constexpr int32_t FirstVariable = 2'000'000;

int32_t ReadValue(const Game_Interpreter& self, const EventCommand& command, uint32_t options) {
    switch (options >> 12 & 15) {
    case CharacterCategory: return CharacterValue(ResolveCharacter(self, command.arg(3)), command.arg(4));
    case PlaceCategory: {
        const int32_t x = ReadIntOperand(self, command.arg(3)), y = ReadIntOperand(self, command.arg(4));
        // Bits 16 to 23 hold the kind of place value, and bit 5 says that x and y are in half
        // tiles.
        return MapPlaceValue(options >> 16 & 255, x, y, options >> 5 & 1);
    }
    case SystemCategory: return SystemValue(self, command.arg(3));
    // Anything but the first three groups lands here, so the caller must have checked the
    // category.
    default: return Game().pictures.QueryPicture(ReadIntOperand(self, command.arg(3)), command.arg(4));
    }
}

} // namespace

bool CmdVariableOperationPlus(Game_Interpreter& self, const EventCommand& command) {
    const uint32_t options = uint32_t(command.arg(2));
    int32_t target = command.arg(1), current = ReadIntOperand(self, target);
    if (options >> 4 & 1) {
        // A small number is taken as a variable's number, a large one as a full address: 15 leads
        // to 2,000,015.
        target = current < FirstAddress ? current + FirstVariable : current;
        current = ReadIntOperand(self, target);
    }
    const int category = options >> 12 & 15, assignment = options >> 8 & 15;
    if (category < CharacterCategory || category > PictureCategory) return true;
    const int32_t value = ReadValue(self, command, options);
    Game().map.refreshRequest = 1;
    if (assignment <= AssignAbsolute)
        WriteIntVariableTraced(self, target,
                               ClampVariableValue(options & 1, Assign(assignment, current, value)));
    return true;
}

} // namespace Tarnel

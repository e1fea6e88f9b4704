// Random scripts of branches, loops, jumps, calls, arithmetic and database access, for comparing two ways to
// run them.
#pragma once

#include "tests/runtime/interpreter/ScriptRunner.h"

#include <random>

namespace TestSupport {

// Draws every list from one seeded generator, so a list depends on the seed and on the calls to
// Make before it. Blocks nest at most three levels below the outermost one, and an event calls
// only events with higher numbers.
class RandomLists {
public:
    static constexpr int EventCount = 4, VariableCount = 6;

    // Without `fastFormDiffers`, the lists hold only commands that give the same results in the fast form.
    RandomLists(uint32_t seed, bool fastFormDiffers) : random(seed), anything(fastFormDiffers) {}

    // The event number must be set before any block is drawn, because AddCall derives its callees
    // from it. It has to be the number the list will run under.
    CommandList Make(int commonEvent) {
        list.clear();
        event = commonEvent;
        AddBlock(0);
        return list;
    }

private:
    // Gives 0 to count - 1. The count must be above zero, as it divides.
    int32_t Below(int32_t count) { return int32_t(random() % count); }
    // Of twelve draws, about eight give a normal variable, three a self variable and one 1'100'000
    // or 1'100'001. With so few targets, commands often read what earlier ones wrote.
    int32_t Variable() {
        return Below(3) ? V(Below(VariableCount)) : Below(4) ? Self(Below(3)) : 1'100'000 + Below(2);
    }
    int32_t Operand() {
        constexpr int32_t RandomNumber = 8'000'005;
        if (anything && Below(12) == 0) return 999'999;
        return Below(2) ? Variable() : Below(10) ? Below(9) - 2 : RandomNumber;
    }

    void AddBlock(uint8_t indent) {
        for (int32_t count = 2 + Below(indent ? 3 : 9); count > 0; --count) {
            // The kinds from 12 up nest another block and are only drawn below indent 3, which
            // ends the recursion.
            const int32_t kind = Below(indent < 3 ? 16 : 12);
            if (kind < 6) AddArithmetic(indent);
            if (kind == 6) AddDatabaseAccess(indent);
            if (kind == 7)
                list.push_back(Command(indent, {std::array{103, 171, 176, 180}[Below(4)], Below(2)}));
            if (kind == 8 && anything)
                list.push_back(Command(indent, {212 + Below(2)}, {std::string(1, char('a' + Below(3)))}));
            if (kind >= 9 && kind < 12) AddCall(indent);
            if (kind == 12 || kind == 13) AddLoop(indent);
            if (kind >= 14) AddBranch(indent);
        }
    }

    void AddArithmetic(uint8_t indent) {
        const int32_t assignment = anything ? Below(12) : std::array{0, 1, 2, 4, 5, 6, 7, 8}[Below(8)];
        const int32_t target = Variable(), left = Operand(), right = Operand(), calculation = Below(7);
        const int32_t flags = Below(5) ? 0 : Below(4);
        list.push_back(
            Command(indent, {121, target, left, right, assignment << 8 | calculation << 12 | flags}));
        // Assignment 5 keeps the rest of a division, so 2500 becomes 500.
        if (!anything) list.push_back(Command(indent, {121, target, 1000, 0, 5 << 8})); // stays small
    }

    void AddDatabaseAccess(uint8_t indent) {
        const int32_t operation = anything ? Below(8) : std::array{0, 4, 6, 7}[Below(4)];
        const int32_t entry = anything && Below(3) == 0 ? V(0) : Below(anything ? 6 : 3);
        list.push_back(
            Command(indent, {250, 0, entry, Below(2), operation << 4 | Below(2) << 12, Variable()}));
    }

    void AddCall(uint8_t indent) {
        if (event + 1 >= EventCount) return;
        // For event 1 this gives 500'002 or 500'003. As callees come later than their callers, no
        // chain of calls can return to an event that is still running.
        const int32_t callee = 500'000 + event + 1 + Below(EventCount - event - 1);
        list.push_back(Command(indent, {210, callee, Below(2) << 24 | 2, Operand(), Operand(), Variable()}));
    }

    void AddLoop(uint8_t indent) {
        const bool endless = Below(4) == 0;
        list.push_back(Command(indent, {endless ? 170 : 179, Below(5) ? Below(4) : 8'000'003}));
        if (endless) list.push_back(Command(indent + 1, {180, 1}));
        AddBlock(indent + 1);
        if (endless) list.push_back(Command(indent + 1, {171}));
        list.push_back(Command(indent, {498}));
    }

    void AddBranch(uint8_t indent) {
        const int32_t count = 1 + Below(3);
        std::vector<int32_t> args = {111, count};
        for (int32_t k = 0; k < count; ++k) args.insert(args.end(), {Variable(), Operand(), Below(7)});
        list.push_back(Command(indent, args));
        // One 401 follows for each condition, and in half the cases a 420 after them. With count 2
        // and last 3 that makes 401 1, 401 2 and 420, each with its own block.
        for (int32_t k = 1, last = count + Below(2); k <= last; ++k) {
            list.push_back(k > count ? Command(indent, {420, 0}) : Command(indent, {401, k}));
            AddBlock(indent + 1);
        }
        list.push_back(Command(indent, {499}));
    }

    std::mt19937 random;
    const bool anything;
    int event = 0;
    CommandList list;
};

} // namespace TestSupport

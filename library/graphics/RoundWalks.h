// Walks along a part of the outline of a circle or an oval, pixel by pixel. The rest is its mirror image.
#pragma once

#include <cstdint>

namespace ReRuv {

constexpr int LongestRadius = 1 << 24; // a longer walk would freeze the game

// An eighth of a circle, from an axis to the diagonal.
struct CircleWalk {
    int64_t along, aside = 0; // distances from the middle

    explicit CircleWalk(int64_t radius) : along(radius), decision(3 - 2 * radius) {}

    bool IsOver() const { return along < aside; }
    bool MovesAlongNext() const { return decision >= 0; }

    void Step() {
        if (MovesAlongNext())
            decision += 4 * (aside - along--) + 10;
        else
            decision += 4 * aside + 6;
        ++aside;
    }

private:
    int64_t decision;
};

// A quarter of an oval, from the end of its long radius to that of its short one.
struct OvalWalk {
    int64_t along, aside = 0; // distances from the middle
    bool movedAside = false, movedAlong = false;

    OvalWalk(int64_t longRadius, int64_t shortRadius)
        : along(longRadius), shortRadius(shortRadius), threshold(longRadius * longRadius / shortRadius),
          decision(3 - 2 * longRadius), secondDecision(3 - 4 * longRadius) {}

    bool MovesAlongNext() const { return decision >= 0; }

    void Step() {
        movedAside = false;
        movedAlong = MovesAlongNext();
        if (!movedAlong) {
            MoveAside();
            decision += 4 * aside + 2;
            secondDecision += 4 * aside;
            return;
        }
        --along;
        if (secondDecision >= 0) {
            decision -= 4 * along;
            secondDecision += 2 - 4 * along;
            return;
        }
        MoveAside();
        decision += 4 * (aside - along) + 2;
        secondDecision += 4 * (aside - along) + 2;
    }

private:
    void MoveAside() {
        collected += shortRadius;
        if (collected < threshold) return;
        collected -= threshold;
        ++aside;
        movedAside = true;
    }

    int64_t shortRadius, threshold, collected = 0, decision, secondDecision;
};

} // namespace ReRuv

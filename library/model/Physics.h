// The bodies and joints of a model, in a world of their own. Only Physics.cpp knows the library behind them.
#pragma once

#include "library/core/Matrix.h"
#include "library/core/memory/TrackedMemory.h"

#include <memory>

namespace ReRuv {

struct PhysicsDescription {
    struct RigidBody { // a ball
        Vec3F position;
        float radius = 1, mass = 1;
    };
    struct Joint {
        size_t first = 0, second = 0; // bodies
    };

    TrackedVector<RigidBody> bodies;
    TrackedVector<Joint> joints;
};

// It brings its own way to end, so a program that makes no model doesn't even load that library.
struct PhysicsWorld;
using ModelPhysics = std::shared_ptr<PhysicsWorld>;

ModelPhysics Model_CreatePhysics(const PhysicsDescription& description); // null without bodies

} // namespace ReRuv

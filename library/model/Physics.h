// The rigid bodies and joints of a model. Each model has its own physics world. Only Physics.cpp uses the
// physics library.
#pragma once

#include "library/core/Matrix.h"
#include "library/core/memory/TrackedMemory.h"

#include <memory>

namespace ReRuv {

struct PhysicsDescription {
    struct RigidBody { // a sphere
        Vec3F position;
        float radius = 1, mass = 1;
    };
    struct Joint {
        size_t first = 0, second = 0; // indices into `bodies`
    };

    TrackedVector<RigidBody> bodies;
    TrackedVector<Joint> joints;
};

// The pointer carries its own deleter, so a program that makes no model doesn't even load the physics
// library.
struct PhysicsWorld;
using ModelPhysics = std::shared_ptr<PhysicsWorld>;

ModelPhysics Model_CreatePhysics(const PhysicsDescription& description); // null without bodies

} // namespace ReRuv

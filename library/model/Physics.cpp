/*
 * Builds a Bullet world of spheres, linked in pairs by point-to-point joints, from a model's
 * description. The bodies are made first because joints find them by index, and the destructor
 * takes everything out of the world in the opposite order. The world only holds plain pointers to
 * bodies and joints, so both live in deques, which don't move their elements as they grow.
 */
#include "library/model/Physics.h"

#include <btBulletDynamicsCommon.h>
#include <deque>
#include <ranges>

namespace ReRuv {
namespace {

btVector3 ToBullet(const Vec3F& vector) { return {vector.x, vector.y, vector.z}; }

btVector3 InertiaOf(const btCollisionShape& shape, float mass) {
    btVector3 inertia(0, 0, 0);
    shape.calculateLocalInertia(mass, inertia);
    return inertia;
}

struct Body {
    explicit Body(const PhysicsDescription::RigidBody& wanted)
        : shape(wanted.radius), motion(btTransform(btQuaternion::getIdentity(), ToBullet(wanted.position))),
          body(wanted.mass, &motion, &shape, InertiaOf(shape, wanted.mass)) {}

    // The order matters: the body is built with pointers to the shape and the motion state, and
    // its inertia is computed from the finished shape.
    btSphereShape shape;
    btDefaultMotionState motion;
    btRigidBody body;
};

} // namespace

// Keep the order of the members: each needs those before it, and is destroyed before them.
struct PhysicsWorld {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    std::deque<Body, TrackedAllocator<Body>> bodies;
    std::deque<btPoint2PointConstraint, TrackedAllocator<btPoint2PointConstraint>> joints;

    ~PhysicsWorld() {
        // Joints refer to their bodies, so they leave the world first.
        for (btPoint2PointConstraint& joint : joints | std::views::reverse) world.removeConstraint(&joint);
        for (Body& body : bodies | std::views::reverse) world.removeRigidBody(&body.body);
    }

    // The bodies turn about the point halfway between them.
    void Join(btRigidBody& first, btRigidBody& second) {
        // For centres at x = 0 and x = 4, half is 2: the pivots are +2 from the first and -2 from
        // the second, both at x = 2. The bodies start without rotation, so these offsets also hold
        // in their own axes.
        const btVector3 half = (second.getCenterOfMassPosition() - first.getCenterOfMassPosition()) / 2;
        world.addConstraint(&joints.emplace_back(first, second, half, -half));
    }
};

ModelPhysics Model_CreatePhysics(const PhysicsDescription& description) {
    if (description.bodies.empty()) return nullptr;
    // This has to come before the world is built, so that Bullet frees its memory with the partner
    // of the function that allocated it.
    btAlignedAllocSetCustom([](size_t size) { return TrackedAlloc(size); }, TrackedFree);
    auto physics = std::allocate_shared<PhysicsWorld>(TrackedAllocator<PhysicsWorld>());
    auto& bodies = physics->bodies;
    for (const auto& body : description.bodies) physics->world.addRigidBody(&bodies.emplace_back(body).body);
    for (const auto& [first, second] : description.joints)
        physics->Join(bodies[first].body, bodies[second].body);
    return physics;
}

} // namespace ReRuv

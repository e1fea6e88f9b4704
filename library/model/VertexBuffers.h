// Puts the triangles of models on the card. Lists whose vertices have one layout share their buffers; a
// list's `place` says where it lies. Calls give 0 or -1, and in software do nothing. `asynchronous`: the
// caller is a loading thread, and the main thread talks to the card for it.
#pragma once

#include <cstddef>

namespace ReRuv {

struct ModelBaseHandleData;
struct ModelTriangleListBase;

// All or nothing. The older back end gives no place to free skins, and without shaders only to rigid lists
// without a normal map. Also sees to the base's models.
int Model_SetupBaseVertexBuffers(int base, bool requested = true, bool asynchronous = false);

// A mesh with shapes looks different in each model, so each gets vertices of its own, which the next refresh
// of the shapes fills.
int Model_SetupModelShapeVertexBuffers(int model, bool asynchronous = false);

int Model_ReleaseBaseVertexBuffers(int base); // and those of its models
int Model_ReleaseModelVertexBuffers(int model);

// How often the buffers hold the list, and of one that has a place how many bytes those vertices take.
int CopiesInBuffer(const ModelBaseHandleData& base, const ModelTriangleListBase& list);
size_t BytesInBuffer(const ModelBaseHandleData& base, const ModelTriangleListBase& list);

} // namespace ReRuv

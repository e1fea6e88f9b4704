// Copies the triangles of models to vertex and index buffers on the card. Lists with the same vertex layout
// share buffers, and `place` is a list's position in them. Calls return 0 or -1, and do nothing in software.
// With `asynchronous`, the caller is a loading thread, and the main thread uses the card on its behalf.
#pragma once

#include <cstddef>

namespace ReRuv {

struct ModelBaseHandleData;
struct ModelTriangleListBase;

// Makes all buffers of a base and its models, or none. The older back end has no buffers for free skins, and
// without shaders only for rigid lists without a normal map.
int Model_SetupBaseVertexBuffers(int base, bool requested = true, bool asynchronous = false);

// Meshes with shapes look different in each model, so each model needs its own vertices for them. The next
// refresh of the shapes fills these buffers.
int Model_SetupModelShapeVertexBuffers(int model, bool asynchronous = false);

int Model_ReleaseBaseVertexBuffers(int base); // also releases the buffers of its models
int Model_ReleaseModelVertexBuffers(int model);

// The number of copies of the list in its buffer, and the size of their vertices. The second needs a list
// with a place in a buffer.
int CopiesInBuffer(const ModelBaseHandleData& base, const ModelTriangleListBase& list);
size_t BytesInBuffer(const ModelBaseHandleData& base, const ModelTriangleListBase& list);

} // namespace ReRuv

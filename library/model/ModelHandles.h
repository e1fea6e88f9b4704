// The handles of bases and models. They exist only when the library starts on a graphics card, and are used
// on the main thread. Calls give 0, -1 or a handle. `DeleteHandle` deletes either kind; a base stays until
// its maker and all its models have let go of it. A change of the screen mode deletes every model.
//
//     const int base = Model_CreateBase();
//     Fill(*FindModelBase(base));
//     Model_SetupBaseVertexBuffers(base);
//     const int model = Model_CreateFromBase(base);
#pragma once

namespace ReRuv {

struct ModelBaseHandleData;
struct ModelHandleData;

int Model_Start(); // 0 also in software, where it does nothing
int Model_End();

int Model_CreateBase();             // empty
int Model_CreateFromBase(int base); // from now on the base's frames, meshes and lists stay as they are
int Model_CreateHandle(int base);   // the first step of that: it holds its base, and has nothing yet

// Null when there is none. `asynchronous`: for a loading thread, which doesn't wait for its own load.
ModelBaseHandleData* FindModelBase(int base, bool asynchronous = false);
ModelHandleData* FindModel(int model, bool asynchronous = false);

int DeleteAllModelHandles();
int DeleteAllModelBaseHandles(); // but those that still have models

// Around the loss of the device.
int Model_ReleaseAllVertexBuffers();
int Model_SetupAllVertexBuffers(bool asynchronous = false);

int Model_DetachAnimation(int model, int slot);

// Of the model, or with a frame of that, or with a mesh of that: counted in its frame, or without one in the
// model. A mesh has one buffer for each `a`, the others one for each `a` and `b`.
int Model_ReleaseReferenceBuffer(int model, int frame, bool a, bool b, int mesh);
int Model_ReleaseBlockChain(int model, int frame, int mesh);

} // namespace ReRuv

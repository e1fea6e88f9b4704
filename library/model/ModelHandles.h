// The handles of bases and models. They only exist when the library starts on a graphics card, and belong to
// the main thread. Calls return 0, -1 or a handle. `DeleteHandle` deletes either kind, but a base stays alive
// until its models are deleted too. A change of the screen mode deletes all models.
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

int Model_CreateBase();             // makes an empty base
int Model_CreateFromBase(int base); // afterwards the base's frames, meshes and lists must not change
int Model_CreateHandle(int base);   // makes an empty model that only refers to its base

// Null for a handle that is gone. `asynchronous` is for loading threads: it also finds what is still being
// loaded.
ModelBaseHandleData* FindModelBase(int base, bool asynchronous = false);
ModelHandleData* FindModel(int model, bool asynchronous = false);

int DeleteAllModelHandles();
int DeleteAllModelBaseHandles(); // bases with models stay until the models are deleted

// Called before and after the device is lost and restored.
int Model_ReleaseAllVertexBuffers();
int Model_SetupAllVertexBuffers(bool asynchronous = false);

int Model_DetachAnimation(int model, int slot);

// Free the reference data of a mesh, a frame or the whole model; -1 stands for no mesh and no frame. A mesh
// is counted in the frame, or in the model without a frame. `a` and `b` select the buffer; a mesh only uses
// `a`.
int Model_ReleaseReferenceBuffer(int model, int frame, bool a, bool b, int mesh);
int Model_ReleaseBlockChain(int model, int frame, int mesh);

} // namespace ReRuv

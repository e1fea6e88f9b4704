// Handles of what lives on a graphics card besides graphs: shaders, buffers and shadow maps. Calls give 0, -1
// or a handle, always -1 while the software renderer draws. `DeleteHandle` deletes each of them.
#pragma once

#include "library/core/Matrix.h"
#include "library/graphics/GraphRecords.h"
#include "platform/gpu/DeviceResources.h"

#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

// Keeps all that is needed to make it again on another device.
struct DeviceObject : HandleRecord {};

enum ShaderKind { VertexShaderKind = 0, PixelShaderKind = 1 };

struct ShaderRecord : DeviceObject {
    int kind = PixelShaderKind;
    std::string code;
    std::vector<Platform::ShaderSource::Constant> constants;
    Platform::SharedShader object;
};

// The code is GLSL, as platform/gpu/shaders/Prelude.glsl describes it. -1 also when it doesn't compile; if it
// is made asynchronously, the handle comes first and is deleted then.
int Graphics_Shader_CreateHandle(int kind, std::string_view code,
                                 std::span<const Platform::ShaderSource::Constant> constants = {},
                                 bool asynchronous = false);
int LoadPixelShaderFromMemory(std::string_view code); // asynchronously while that mode is on
ShaderRecord* GetShaderRecord(int shader);

struct BufferRecord : DeviceObject {
    Platform::BufferUse use = Platform::BufferUse::Vertices;
    int type = 0, elementSize = 0, count = 0;
    std::vector<std::byte> copy;
    Platform::SharedBuffer object; // null on a device without shaders, which draws from the copy
};

enum VertexType { SpaceVertexType = 0, ShaderVertexType = 1 }; // of 48 and of 88 bytes
enum IndexType { Index16Type = 0, Index32Type = 1 };

int CreateVertexBuffer(int count, int type); // with bytes of 0
int CreateIndexBuffer(int count, int type);
// -1 when the elements don't all lie inside.
int SetVertexBufferData(int first, const void* vertices, int count, int buffer);
int SetIndexBufferData(int first, const void* indices, int count, int buffer);
BufferRecord* GetVertexBufferRecord(int buffer);
BufferRecord* GetIndexBufferRecord(int buffer);

// How far a light sees in each direction. It can be the draw target, and a texture of shaders.
struct ShadowMapRecord : HandleRecord {
    std::shared_ptr<GraphOriginalImage> image;
    float depthTolerance = 0.002f, softness = 0.0007f;
    float blurStrength = 0;
    Mat4F viewProjection = Mat4F::Identity();
};

int MakeShadowMap(int width, int height, int bitDepth = 16, bool floatFormat = false); // 16 or 32 bits
int SetShadowMapMatrix(int shadowMap, const Mat4F& viewProjection);
ShadowMapRecord* GetShadowMapRecord(int shadowMap);
int DeleteAllShadowMaps();

GraphOriginalImage* FindGraphOrShadowMap(int handle); // the image behind either; null for other handles

} // namespace ReRuv

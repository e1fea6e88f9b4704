// Handles of shaders, vertex and index buffers, and shadow maps. Calls return 0, -1 or a handle, and always
// -1 while the software renderer draws. `DeleteHandle` deletes any of these objects.
#pragma once

#include "library/core/Matrix.h"
#include "library/graphics/GraphRecords.h"
#include "platform/gpu/DeviceResources.h"

#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

// Holds everything that is needed to create the object again on another device.
struct DeviceObject : HandleRecord {};

enum ShaderKind { VertexShaderKind = 0, PixelShaderKind = 1 };

struct ShaderRecord : DeviceObject {
    int kind = PixelShaderKind;
    std::string code;
    std::vector<Platform::ShaderSource::Constant> constants;
    Platform::SharedShader object;
};

// The code is GLSL, as platform/gpu/shaders/Prelude.glsl describes it. Returns -1 when it doesn't compile; an
// asynchronous call has already returned a handle by then, which is deleted.
int Graphics_Shader_CreateHandle(int kind, std::string_view code,
                                 std::span<const Platform::ShaderSource::Constant> constants = {},
                                 bool asynchronous = false);
int LoadPixelShaderFromMemory(std::string_view code); // asynchronous while the library's mode for that is on
ShaderRecord* GetShaderRecord(int shader);

struct BufferRecord : DeviceObject {
    Platform::BufferUse use = Platform::BufferUse::Vertices;
    int type = 0, elementSize = 0, count = 0;
    std::vector<std::byte> copy;
    Platform::SharedBuffer object; // null on a device without shaders, which draws from the copy
};

enum VertexType { SpaceVertexType = 0, ShaderVertexType = 1 }; // 48 and 88 bytes per vertex
enum IndexType { Index16Type = 0, Index32Type = 1 };

int CreateVertexBuffer(int count, int type); // filled with 0
int CreateIndexBuffer(int count, int type);
// Return -1 when the elements don't all fit into the buffer.
int SetVertexBufferData(int first, const void* vertices, int count, int buffer);
int SetIndexBufferData(int first, const void* indices, int count, int buffer);
BufferRecord* GetVertexBufferRecord(int buffer);
BufferRecord* GetIndexBufferRecord(int buffer);

// The distances from a light to the nearest surfaces. A shadow map can be the draw target, and a texture for
// shaders.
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

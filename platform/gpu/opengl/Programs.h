// Compiles and keeps the OpenGL programs: for each state the caller's shaders or the fixed function, with the
// alpha test and fog.
#pragma once

#include "platform/gpu/opengl/Objects.h"
#include "platform/gpu/opengl/State.h"

#include <bitset>

namespace Platform::Gl {

// Where the uniform blocks are bound.
enum Binding : GLuint {
    DeviceValuesBinding,
    SpaceValuesBinding,
    VertexRegistersBinding,
    PixelRegistersBinding,
    FirstConstantBufferBinding, // the vertex stage's, then the pixel stage's
    BindingCount = FirstConstantBufferBinding + 2 * ConstantBufferSlots,
};

struct Program {
    GLuint name = 0;                            // 0: it didn't compile
    std::array<GLint, VertexInputCount> inputs; // -1: not read
    uint64_t bindings = 0;                      // a bit for each block that it reads
    std::array<GLint, BindingCount> blockSizes{};
    std::bitset<MaxRenderTargets> targets = 1;  // the render targets that it writes
    std::vector<std::weak_ptr<Shader>> shaders; // the program is deleted after any of them is gone

    bool Reads(GLuint binding) const { return bindings >> binding & 1; }
};

// 0 for none; else 1 + its `TextureShape`.
uint8_t SamplerKind(const SharedTexture& texture);

class Programs {
public:
    explicit Programs(const Context& context) : context(context) {}

    static SharedShader CreateShader(const ShaderSource& source);
    bool Compiles(const Shader& shader) const;

    const Program& For(const State& state); // valid until the next call

    // What tells two programs apart. Fields that don't matter for a state's program keep their defaults.
    struct Key {
        std::array<uint64_t, 2> shaders{}; // serial numbers by stage; 0: the fixed function
        Compare alphaTest = Compare::Always;
        FogMode fog = FogMode::None;
        bool flat = false, onScreen = false, untextured = false, lit = false, specular = false;
        uint8_t stageCount = 0;
        std::array<TextureStage, StageCount> stages{};
        std::array<uint8_t, StageCount> samplerKinds{};

        auto operator<=>(const Key&) const = default;
    };

private:
    GLuint Compile(ShaderStage stage, const Shader* shader, const Key& key) const;
    Program Link(const State& state, const Key& key) const;

    const Context& context;
    std::map<Key, Program> programs; // deleted with the context
};

} // namespace Platform::Gl

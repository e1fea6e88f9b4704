// Tells OpenGL before a draw what has changed in the state.
#pragma once

#include "platform/gpu/opengl/Programs.h"

namespace Platform::Gl {

class Pipeline {
public:
    Pipeline(const Context& context, const DeviceCaps& caps);

    // False when nothing can be drawn with this state: without a target, with a shader that is refused, or
    // without a constant buffer that it reads.
    bool Prepare(State& state, GLuint vertexBuffer, int stride);

    Programs programs;

private:
    struct BoundSampler {
        GLenum target = 0; // of its texture
        std::optional<SamplerState> state;
    };

    bool SendTargets(const State& state);
    bool IsDrawnInto(const State& state, const SharedTexture& texture) const;
    void SendSampler(const State& state, int number);
    void SendLayout(const VertexLayout& layout, int stride);
    bool SendUniforms(State& state);
    GLuint SamplerObject(const SamplerState& wanted);

    const DeviceCaps& caps;
    const Program* program = nullptr;
    std::bitset<MaxRenderTargets> writtenTargets; // targets that `program` writes
    std::array<BoundSampler, SamplerCount> boundSamplers;
    GLuint boundVertices = 0;
    int boundStride = 0;
    unsigned enabledInputs = 0; // a bit for each location

    // Deleted with the context.
    GLuint framebuffer = 0, vertexArray = 0;
    std::array<GLuint, FirstConstantBufferBinding> blocks{};
    std::map<SamplerState, GLuint> samplerObjects;
};

} // namespace Platform::Gl

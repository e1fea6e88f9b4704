/*
 * Brings OpenGL in line with the drawing state before a draw, sending only what is marked as
 * changed or differs from what was last bound. The program comes first, because it decides which
 * targets, vertex inputs and uniform blocks matter and so marks further parts as changed. Targets
 * come before samplers, since a texture being drawn into must not be bound for reading. Marks are
 * cleared once their part is sent, so a draw refused halfway leaves the rest for the next attempt.
 * The remembered bindings are right only while no other code changes them in OpenGL.
 */
#include "platform/gpu/opengl/Pipeline.h"

#include "platform/gpu/opengl/Uniforms.h"

#include <algorithm>
#include <bit>

namespace Platform::Gl {
namespace {

void Switch(GLenum feature, bool on) { on ? glEnable(feature) : glDisable(feature); }

// Our enumerations count from 1, in the order of their tables.
template <class Enumeration>
GLenum Pick(Enumeration value, std::initializer_list<GLenum> table) {
    // For a value of 0 the subtraction wraps to the largest size_t, so both 0 and values beyond
    // the table pick the last entry. A value of 1 picks the first.
    return table.begin()[std::min(size_t(value) - 1, table.size() - 1)];
}

// A target without alpha counts as opaque, whatever OpenGL stores in its place.
GLenum FactorOf(BlendFactor factor, bool targetHasAlpha) {
    using enum BlendFactor;
    if (!targetHasAlpha && factor == TargetAlpha) return GL_ONE;
    // The saturated factor is the smaller of source alpha and 1 - target alpha, which is 0 once
    // target alpha counts as 1.
    if (!targetHasAlpha && (factor == InverseTargetAlpha || factor == SourceAlphaSaturated)) return GL_ZERO;
    return Pick(factor, {GL_ZERO, GL_ONE, GL_SRC_COLOR, GL_ONE_MINUS_SRC_COLOR, GL_SRC_ALPHA,
                         GL_ONE_MINUS_SRC_ALPHA, GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_DST_COLOR,
                         GL_ONE_MINUS_DST_COLOR, GL_SRC_ALPHA_SATURATE});
}

GLenum OperationOf(BlendOperation operation) {
    return Pick(operation, {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX});
}

void SendBlend(const BlendState& blend, PixelFormat target) {
    Switch(GL_BLEND, blend.enabled);
    if (!blend.enabled) return;
    // Without a separate rule, alpha is blended by the colour rule.
    const BlendRule &color = blend.color, &alpha = blend.separateAlpha ? blend.alpha : blend.color;
    const auto factor = [&](BlendFactor which) { return FactorOf(which, HasAlpha(target)); };
    glBlendFuncSeparate(factor(color.source), factor(color.target), factor(alpha.source),
                        factor(alpha.target));
    glBlendEquationSeparate(OperationOf(color.operation), OperationOf(alpha.operation));
}

void SendDepth(const DepthState& depth) {
    Switch(GL_DEPTH_TEST, depth.test);
    glDepthMask(depth.write);
    glDepthFunc(Pick(depth.compare, {GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL,
                                     GL_GEQUAL, GL_ALWAYS}));
}

// Our rows count downwards, so what the viewer sees clockwise is OpenGL's front.
void SendRaster(const RasterState& raster) {
    Switch(GL_CULL_FACE, raster.culling != Culling::None);
    // Without culling this picks GL_BACK, which has no effect while the feature is off.
    glCullFace(raster.culling == Culling::Clockwise ? GL_FRONT : GL_BACK);
    glPolygonMode(GL_FRONT_AND_BACK, Pick(raster.fill, {GL_POINT, GL_LINE, GL_FILL}));
}

// A smaller depth surface isn't used: OpenGL would clip the draw to it.
bool Covers(const SharedTexture& depth, const Surface& target) {
    if (!depth) return false;
    const TextureDescription& own = depth->description;
    // Sample counts of 0 and 1 both mean a plain surface, so they are made equal before comparing.
    // A depth surface of 1024 by 1024 covers a target of 800 by 600; one of 640 by 480 doesn't.
    // The target must have a texture, which SendTargets checks beforehand.
    return IsDepth(own.format) && own.width >= target.Width() && own.height >= target.Height() &&
           std::max(own.samples, 1) == std::max(target.texture->description.samples, 1);
}

GLint MinifyFilterOf(const SamplerState& sampler) {
    // Anything from Linear upwards is smooth, including Anisotropic, whose extra samples
    // SamplerObject sets up.
    const bool smooth = sampler.minify >= Filter::Linear;
    // Mip levels are left out entirely here, even if the texture has them.
    if (sampler.levels == Filter::None) return smooth ? GL_LINEAR : GL_NEAREST;
    if (sampler.levels == Filter::Point) return smooth ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
    return smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR;
}

GLint WrapOf(Address address) {
    return GLint(Pick(address, {GL_REPEAT, GL_MIRRORED_REPEAT, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_BORDER}));
}

void PointAt(GLuint location, VertexLayout::Element element, int stride) {
    // OpenGL takes a byte offset into the bound vertex buffer in the form of a pointer.
    const auto* offset = reinterpret_cast<const void*>(uintptr_t(element.offset));
    // The float types are numbered by their count of components, so the type itself serves as the
    // size.
    if (element.type <= InputType::Float4)
        glVertexAttribPointer(location, int(element.type), GL_FLOAT, GL_FALSE, stride, offset);
    else
        glVertexAttribPointer(location, element.type == InputType::Argb ? GL_BGRA : 4, GL_UNSIGNED_BYTE,
                              element.type != InputType::Bytes4, stride, offset);
}

Float4 MissingValue(VertexInput input) {
    // A vertex without a colour is white, so it leaves whatever it is multiplied with unchanged.
    // Specular is all zero and adds nothing; other inputs get a last component of 1.
    if (input == VertexInput::Diffuse) return {1, 1, 1, 1};
    return {0, 0, 0, input == VertexInput::Specular ? 0.0f : 1.0f};
}

} // namespace

Pipeline::Pipeline(const Context& context, const DeviceCaps& caps) : programs(context), caps(caps) {
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // Nothing is read back through this framebuffer. With a read buffer selected, some drivers
    // would call it incomplete when the first colour slot is left empty.
    glReadBuffer(GL_NONE);
    glGenVertexArrays(1, &vertexArray);
    // Stays bound from here on, as it holds the vertex inputs that SendLayout sets.
    glBindVertexArray(vertexArray);
    glGenBuffers(GLsizei(blocks.size()), blocks.data());

    // Stays on because SendTargets limits drawing to the viewport's area with the scissor.
    glEnable(GL_SCISSOR_TEST);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glDisable(GL_DITHER);
    // Flat shading takes its values from the first vertex of a primitive; OpenGL's default is the
    // last.
    glProvokingVertex(GL_FIRST_VERTEX_CONVENTION);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // Rows in the caller's memory follow each other without padding to 4 bytes, which is the
    // default. WritePixels depends on this.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
}

// Returns false without undoing what was already sent. The marks of the unsent parts remain, so
// the next call takes them up again.
bool Pipeline::Prepare(State& state, GLuint vertexBuffer, int stride) {
    if (state.changed & ChangedProgram) {
        program = &programs.For(state);
        glUseProgram(program->name);
        // Input locations and uniform blocks belong to the program, so the layout and constant
        // buffers must be sent again for a new one.
        state.changed = (state.changed & ~ChangedProgram) | ChangedLayout | ChangedConstantBuffers;
        // Targets are attached again only if the new program writes a different set of them.
        if (std::exchange(writtenTargets, program->targets) != program->targets)
            state.changed |= ChangedTargets;
    }
    if (state.changed & ChangedTargets) {
        if (!SendTargets(state)) return false;
        state.changed &= ~ChangedTargets;
        // Marks every sampler with a texture as changed: the texture may have become a target, or stopped
        // being one.
        for (int number = 0; number < SamplerCount; ++number)
            if (state.textures[size_t(number)]) state.changedSamplers |= 1u << number;
    }
    // A refused shader has the name 0. Its mark is already cleared, but `program` still points to
    // it, so later draws stop here too until the program changes.
    if (!program->name || !SendUniforms(state)) return false;

    if (state.changed & ChangedBlend) SendBlend(state.blend, state.targets[0].texture->description.format);
    if (state.changed & ChangedDepth) SendDepth(state.depth);
    if (state.changed & ChangedRaster) SendRaster(state.raster);
    // An attribute pointer remembers the buffer bound when it was set, so another buffer or stride
    // needs the whole layout again, even if the layout itself is the same.
    if (state.changed & ChangedLayout || vertexBuffer != boundVertices || stride != boundStride) {
        glBindBuffer(GL_ARRAY_BUFFER, boundVertices = vertexBuffer);
        SendLayout(state.layout, boundStride = stride);
    }
    state.changed &= ~(ChangedBlend | ChangedDepth | ChangedRaster | ChangedLayout);
    // Removes the lowest set bit each time round: with bits 1 and 3 set, sampler 1 is sent, then
    // sampler 3.
    for (; state.changedSamplers; state.changedSamplers &= state.changedSamplers - 1)
        SendSampler(state, std::countr_zero(state.changedSamplers));
    return true;
}

// Leaves out targets that the program doesn't write: OpenGL would fill them with undefined values.
bool Pipeline::SendTargets(const State& state) {
    const Surface& first = state.targets[0];
    // The first target gives the size for the viewport and the depth check, so it must exist even
    // when the program doesn't write it.
    if (!Contains(first, WholeOf(first))) return false;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    // Zero is GL_NONE, so a slot that isn't filled in below discards its output.
    std::array<GLenum, MaxRenderTargets> drawn{};
    for (int slot = 0; slot < caps.renderTargets; ++slot) {
        const Surface& target = state.targets[size_t(slot)];
        const bool used = writtenTargets[size_t(slot)] && Contains(target, WholeOf(target));
        // Unused slots are detached explicitly, as the framebuffer would otherwise keep the target
        // of an earlier draw.
        Attach(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0 + slot, used ? target : Surface());
        if (used) drawn[size_t(slot)] = GL_COLOR_ATTACHMENT0 + slot;
    }
    glDrawBuffers(caps.renderTargets, drawn.data());
    Attach(GL_DRAW_FRAMEBUFFER, GL_DEPTH_ATTACHMENT,
           Covers(state.depthSurface, first) ? Surface{state.depthSurface} : Surface());

    // The shaders scale vertices into the viewport; here it only clips.
    const PixelRect& area = state.viewport.area;
    glViewport(0, 0, first.Width(), first.Height());
    // OpenGL rejects a negative size and would keep the old scissor; a size of zero draws nothing.
    glScissor(area.left, area.top, std::max(area.Width(), 0), std::max(area.Height(), 0));
    glDepthRange(state.viewport.nearDepth, state.viewport.farDepth);
    return glCheckFramebufferStatus(GL_DRAW_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

GLuint Pipeline::SamplerObject(const SamplerState& wanted) {
    // Looking up a new state inserts a zero, which marks it as not made yet. glGenSamplers then
    // fills the map's own entry through the reference, so equal states share one object.
    GLuint& name = samplerObjects[wanted];
    if (name) return name;
    glGenSamplers(1, &name);
    glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER,
                        wanted.magnify >= Filter::Linear ? GL_LINEAR : GL_NEAREST);
    glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, MinifyFilterOf(wanted));
    glSamplerParameteri(name, GL_TEXTURE_WRAP_S, WrapOf(wanted.u));
    glSamplerParameteri(name, GL_TEXTURE_WRAP_T, WrapOf(wanted.v));
    glSamplerParameteri(name, GL_TEXTURE_WRAP_R, WrapOf(wanted.w));
    // The requested value is limited to what the device offers: 32 becomes 16 where the limit is
    // 16, and 0 becomes 1.
    if (wanted.minify == Filter::Anisotropic && caps.anisotropy > 1)
        glSamplerParameteri(name, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                            std::clamp(int(wanted.anisotropy), 1, caps.anisotropy));
    return name;
}

// Whether the draw writes this texture. It isn't bound for reading then, as the result would be undefined.
bool Pipeline::IsDrawnInto(const State& state, const SharedTexture& texture) const {
    // Compares whole textures, so a texture counts as written even if the draw goes to another of
    // its levels or faces.
    for (size_t slot = 0; slot < state.targets.size(); ++slot)
        if (writtenTargets[slot] && state.targets[slot].texture == texture) return true;
    // The depth surface counts only when SendTargets would attach it.
    return state.depthSurface == texture && Covers(texture, state.targets[0]);
}

void Pipeline::SendSampler(const State& state, int number) {
    const SharedTexture& texture = state.textures[size_t(number)];
    const OwnTexture* own =
        SamplerKind(texture) && !IsDrawnInto(state, texture) ? Own(texture.get()) : nullptr;
    BoundSampler& bound = boundSamplers[size_t(number)];
    glActiveTexture(GL_TEXTURE0 + GLenum(number));
    // A unit keeps a separate binding for each kind of texture. When a cube replaces a flat
    // texture, the flat one would stay bound unless it is removed here.
    if (bound.target && (!own || own->target != bound.target)) glBindTexture(bound.target, 0);
    bound.target = own ? own->target : 0;
    if (!own) return;
    glBindTexture(own->target, own->name);
    // The sampler object belongs to the unit, not to the texture, so it survives a change of
    // texture and is bound again only for different settings.
    if (bound.state == state.samplers[size_t(number)]) return;
    bound.state = state.samplers[size_t(number)];
    glBindSampler(GLuint(number), SamplerObject(*bound.state));
}

void Pipeline::SendLayout(const VertexLayout& layout, int stride) {
    unsigned enabled = 0;
    for (size_t input = 0; input < VertexInputCount; ++input) {
        // A negative location means that the program has no such input.
        if (program->inputs[input] < 0) continue;
        const auto location = GLuint(program->inputs[input]);
        if (layout.elements[input].type == InputType::None) {
            // The input's array is turned off below, so every vertex reads this one value instead.
            glVertexAttrib4fv(location, MissingValue(VertexInput(input)).data());
        } else {
            PointAt(location, layout.elements[input], stride);
            enabled |= 1u << location;
        }
    }
    // Exclusive or leaves only the locations that differ from the last layout. If 1 and 2 were on
    // and now 0 and 1 should be, the loop turns 0 on and 2 off and skips 1.
    for (unsigned others = enabled ^ std::exchange(enabledInputs, enabled); others; others &= others - 1) {
        const auto location = GLuint(std::countr_zero(others));
        enabled >> location & 1 ? glEnableVertexAttribArray(location) : glDisableVertexAttribArray(location);
    }
}

// A uniform block that this program doesn't read stays marked as changed until a program reads it.
bool Pipeline::SendUniforms(State& state) {
    // The values come from a function so that they are worked out only when they are sent. The
    // lambdas for the registers return references, which avoids copying the whole arrays.
    const auto send = [&](Binding binding, Changed group, auto values) {
        if (!(state.changed & group) || !program->Reads(binding)) return;
        const auto& block = values();
        glBindBuffer(GL_UNIFORM_BUFFER, blocks[binding]);
        // New storage for each change lets draws already issued keep the old values.
        glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
        glBindBufferBase(GL_UNIFORM_BUFFER, binding, blocks[binding]); // binds the block's present size
        state.changed &= ~group;
    };
    send(DeviceValuesBinding, ChangedDeviceValues, [&] { return DeviceValuesOf(state); });
    send(SpaceValuesBinding, ChangedSpaceValues, [&] { return SpaceValuesOf(state); });
    send(
        VertexRegistersBinding, ChangedVertexRegisters, [&]() -> auto& { return state.registers[0]; });
    send(
        PixelRegistersBinding, ChangedPixelRegisters, [&]() -> auto& { return state.registers[1]; });

    if (!(state.changed & ChangedConstantBuffers)) return true;
    for (GLuint binding = FirstConstantBufferBinding; binding < BindingCount; ++binding) {
        if (!program->Reads(binding)) continue;
        const size_t slot = binding - FirstConstantBufferBinding;
        const OwnBuffer* buffer =
            Own(state.constantBuffers[slot / ConstantBufferSlots][slot % ConstantBufferSlots].get());
        // A buffer shorter than the block would leave part of it undefined, so the draw is
        // refused. The mark stays set, and the buffers are checked again at the next draw.
        if (!buffer || buffer->size < size_t(program->blockSizes[binding])) return false;
        glBindBufferBase(GL_UNIFORM_BUFFER, binding, buffer->name);
    }
    state.changed &= ~ChangedConstantBuffers;
    return true;
}

} // namespace Platform::Gl

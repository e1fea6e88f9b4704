/*
 * Turns a device state into a linked OpenGL program. For() reduces the state to a Key and looks it
 * up among the programs it holds; on a miss, Link() compiles both stages from assembled GLSL text
 * and BindByNames() connects inputs, blocks and samplers. A stage without a caller's shader gets
 * the fixed function, configured by macros written from the same Key. Whatever makes the generated
 * text differ therefore has to be in the Key as well, or two states would share one program
 * wrongly.
 */
#include "platform/gpu/opengl/Programs.h"

#include "platform/gpu/shaders/FixedPixel.glsl.h"
#include "platform/gpu/shaders/FixedVertex.glsl.h"
#include "platform/gpu/shaders/Main.glsl.h"
#include "platform/gpu/shaders/Prelude.glsl.h"

#include <algorithm>

namespace Platform::Gl {
namespace {

using Key = Programs::Key;

// SerialOf() and WholeText() downcast to this type without a check, so a shader in the state has
// to come from CreateShader().
struct OwnShader : Shader {
    uint64_t serial = 0;
    std::string text;

    using Shader::Shader;
};

// In the order of `VertexInput`.
constexpr const char* InputNames[VertexInputCount] = {
    "position",      "position1",     "normal",        "tangent",       "binormal",  "diffuse",   "specular",
    "blendIndices0", "blendIndices1", "blendWeights0", "blendWeights1", "texCoord0", "texCoord1", "texCoord2",
    "texCoord3",     "texCoord4",     "texCoord5",     "texCoord6",     "texCoord7"};

uint64_t SerialOf(const SharedShader& shader) { return shader ? static_cast<OwnShader&>(*shader).serial : 0; }

Key KeyOf(const State& state) {
    Key key{.shaders = {SerialOf(state.shaders[0]), SerialOf(state.shaders[1])}, .flat = state.raster.flat};
    // A disabled test and an enabled one that compares with Always give the same key and share a
    // program.
    if (state.alphaTest.enabled) key.alphaTest = state.alphaTest.compare;

    const bool fixedVertices = !state.shaders[size_t(ShaderStage::Vertex)];
    if (fixedVertices && state.layout.IsOnScreen()) {
        key.onScreen = true;
        key.untextured = state.layout.TypeOf(VertexInput::TexCoord0) == InputType::None;
    } else if (fixedVertices) {
        key.lit = state.lighting.enabled;
        if (state.fog.enabled) key.fog = state.fog.mode;
    }

    // A caller's pixel shader replaces the stages, so their settings stay out of the key and
    // changing them compiles nothing. stageCount stays 0, by which FixedVertexText() gives each
    // coordinate set its own number.
    if (state.shaders[size_t(ShaderStage::Pixel)]) return key;
    key.specular = state.lighting.specular;
    // The first disabled stage ends the chain: with stages 0 and 1 enabled, 2 disabled and 3
    // enabled, stageCount is 2 and stage 3 is ignored.
    for (size_t i = 0; i < StageCount && state.stages[i].color.operation != StageOperation::Disable; ++i) {
        key.stages[i] = state.stages[i];
        key.samplerKinds[i] = SamplerKind(state.textures[i]);
        ++key.stageCount;
    }
    return key;
}

std::string Define(std::string_view name, std::string_view text) {
    return "#define " + std::string(name) + " " + std::string(text) + "\n";
}
std::string Define(std::string_view name, int value) { return Define(name, std::to_string(value)); }

std::string FixedVertexText(const Key& key) {
    std::string text = Define("UNTEXTURED", key.untextured) + Define("LIT", key.lit);
    for (int i = 0; i < StageCount; ++i) {
        // Stages in use choose their coordinate set, the others take the one with their own
        // number. With two stages whose coordinates are 1 and 0, SET_0 becomes texCoord1, SET_1
        // texCoord0 and SET_2 texCoord2.
        const int set = i < key.stageCount ? key.stages[size_t(i)].coordinates % StageCount : i;
        text += Define("SET_" + std::to_string(i), InputNames[size_t(TexCoord(set))]);
    }
    return text + std::string(Glsl::FixedVertex);
}

std::string RuleText(const StageRule& rule) {
    return "ivec3(" + std::to_string(int(rule.operation)) + ", " + std::to_string(int(rule.first)) + ", " +
           std::to_string(int(rule.second)) + ")";
}

std::string FixedPixelText(const Key& key) {
    constexpr const char* Types[] = {"", "sampler2D", "samplerCube", "sampler3D"}; // indexed by `SamplerKind`
    std::string samplers, stages;
    for (size_t i = 0; i < key.stageCount; ++i) {
        const std::string number = std::to_string(i);
        const TextureStage& stage = key.stages[i];
        std::string texel = "vec4(1.0)";
        if (const uint8_t kind = key.samplerKinds[i]) {
            samplers += "uniform " + std::string(Types[kind]) + " sampler" + number + "; ";
            texel = "texture(sampler" + number + ", coordinates" + number + (kind == 1 ? ".xy)" : ".xyz)");
        }
        stages += "Stage(" + texel + ", " + RuleText(stage.color) + ", " + RuleText(stage.alpha) +
                  (stage.toTemporary ? ", true); " : ", false); ");
    }
    return Define("SAMPLERS", samplers) + Define("STAGES", stages) + Define("SPECULAR", key.specular) +
           std::string(Glsl::FixedPixel);
}

std::string WholeText(ShaderStage stage, const Shader* shader, const Key& key) {
    const bool vertex = stage == ShaderStage::Vertex;
    const std::string own = shader   ? static_cast<const OwnShader*>(shader)->text
                            : vertex ? FixedVertexText(key)
                                     : FixedPixelText(key);
    // GLSL wants #version before anything else, and the macros must be defined ahead of the texts
    // that use them.
    return "#version 330 core\n" + Define("VERTEX_STAGE", vertex) + Define("FLAT_SHADING", key.flat) +
           Define("ON_SCREEN", vertex && key.onScreen) + Define("FOG", int(key.fog)) +
           Define("ALPHA_TEST", int(vertex ? Compare::Always : key.alphaTest)) + std::string(Glsl::Prelude) +
           own + std::string(Glsl::Main);
}

template <class GetLog>
std::string LogOf(GLuint object, GetLog getLog) {
    // The buffer also takes the terminating zero, which `length` leaves out, so a log is cut after
    // 4095 characters.
    std::string log(4096, '\0');
    GLsizei length = 0;
    getLog(object, GLsizei(log.size()), &length, log.data());
    log.resize(size_t(length));
    return log;
}

// Bindings 0 to 3 are named in the order of `Binding`; later ones are numbered by stage, so 4 is
// VertexConstants0 and 4 + ConstantBufferSlots is PixelConstants0.
std::string BlockName(GLuint binding) {
    constexpr const char* Names[] = {"DeviceValues", "SpaceValues", "VertexRegisters", "PixelRegisters"};
    if (binding < FirstConstantBufferBinding) return Names[binding];
    const GLuint slot = binding - FirstConstantBufferBinding;
    return (slot < ConstantBufferSlots ? "VertexConstants" : "PixelConstants") +
           std::to_string(slot % ConstantBufferSlots);
}

// GLSL 3.30 can't say where a block or a sampler is bound, so the numbers in their names do.
void BindByNames(Program& program) {
    for (size_t i = 0; i < VertexInputCount; ++i)
        program.inputs[i] = glGetAttribLocation(program.name, InputNames[i]);
    for (GLuint binding = 0; binding < BindingCount; ++binding) {
        const GLuint block = glGetUniformBlockIndex(program.name, BlockName(binding).c_str());
        if (block == GL_INVALID_INDEX) continue;
        glUniformBlockBinding(program.name, block, binding);
        glGetActiveUniformBlockiv(program.name, block, GL_UNIFORM_BLOCK_DATA_SIZE,
                                  &program.blockSizes[binding]);
        // One bit for each binding, so BindingCount may not exceed 64.
        program.bindings |= uint64_t(1) << binding;
    }
    for (size_t slot = 1; slot < MaxRenderTargets; ++slot)
        program.targets[slot] =
            glGetFragDataLocation(program.name, ("target" + std::to_string(slot)).c_str()) >= 0;
    // glUniform1i sets the program in use, so this one must be current first, and it stays current
    // after For() returns. A sampler that the program lacks has location -1, which is ignored.
    glUseProgram(program.name);
    for (int i = 0; i < SamplerCount; ++i)
        glUniform1i(glGetUniformLocation(program.name, ("sampler" + std::to_string(i)).c_str()), i);
}

} // namespace

// A multisampled texture counts as none too, because the sampler types in FixedPixelText() can't
// read it.
uint8_t SamplerKind(const SharedTexture& texture) {
    const bool sampled = Own(texture.get()) && texture->description.samples <= 1;
    return sampled ? uint8_t(texture->description.shape) + 1 : 0;
}

SharedShader Programs::CreateShader(const ShaderSource& source) {
    // Never starts again: a shader is only text and can be used on the next device too.
    static uint64_t lastSerial = 0;
    const auto shader = std::make_shared<OwnShader>(source.stage);
    // Serials start at 1, which leaves 0 free for the fixed function. Two shaders with equal text
    // still differ here and get separate programs.
    shader->serial = ++lastSerial;
    for (const auto& [name, value] : source.constants) shader->text += Define(name, value);
    for (const std::string_view text : source.texts) (shader->text += text) += '\n';
    return shader;
}

// Tries the shader with a default key, so without alpha test, fog or flat shading, and keeps
// nothing of the result.
bool Programs::Compiles(const Shader& shader) const {
    const GLuint name = Compile(shader.stage, &shader, {});
    glDeleteShader(name);
    return name != 0;
}

GLuint Programs::Compile(ShaderStage stage, const Shader* shader, const Key& key) const {
    const std::string text = WholeText(stage, shader, key);
    const GLuint name = glCreateShader(stage == ShaderStage::Vertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER);
    const char* characters = text.c_str();
    glShaderSource(name, 1, &characters, nullptr);
    glCompileShader(name);
    GLint compiled = GL_FALSE;
    glGetShaderiv(name, GL_COMPILE_STATUS, &compiled);
    if (compiled && context.wish.watchShader) context.wish.watchShader(stage, text);
    if (compiled) return name;
    context.Report(LogOf(name, glGetShaderInfoLog));
    glDeleteShader(name);
    return 0;
}

Program Programs::Link(const State& state, const Key& key) const {
    Program program{.name = glCreateProgram()};
    bool compiled = true;
    // The second stage is compiled even when the first fails, so that the logs of both are
    // reported.
    for (const ShaderStage stage : {ShaderStage::Vertex, ShaderStage::Pixel}) {
        const SharedShader& shader = state.shaders[size_t(stage)];
        if (shader) program.shaders.push_back(shader);
        const GLuint name = Compile(stage, shader.get(), key);
        compiled = compiled && name;
        if (name) glAttachShader(program.name, name);
        glDeleteShader(name); // freed when the program is deleted
    }
    GLint linked = GL_FALSE;
    if (compiled) {
        // Some drivers draw nothing unless input 0 comes from a buffer, and every vertex has a position.
        glBindAttribLocation(program.name, 0, InputNames[size_t(VertexInput::Position)]);
        // Linking settles the attribute locations, so the one for the position has to be bound
        // before it.
        glLinkProgram(program.name);
        glGetProgramiv(program.name, GL_LINK_STATUS, &linked);
        if (!linked) context.Report(LogOf(program.name, glGetProgramInfoLog));
    }
    // A failed program ends up with name 0, and For() stores it all the same, so that its key
    // isn't compiled again at each use.
    if (linked)
        BindByNames(program);
    else
        glDeleteProgram(std::exchange(program.name, 0));
    return program;
}

const Program& Programs::For(const State& state) {
    const Key key = KeyOf(state);
    if (const auto found = programs.find(key); found != programs.end()) return found->second;

    // Stale programs are cleared out on a miss. Until then they can't be found by mistake, because
    // serials aren't reused. A program made wholly of the fixed function lists no shaders, so it
    // is never an orphan.
    std::erase_if(programs, [](const auto& entry) {
        const bool orphan =
            std::ranges::any_of(entry.second.shaders, [](auto& shader) { return shader.expired(); });
        if (orphan) glDeleteProgram(entry.second.name);
        return orphan;
    });
    return programs.emplace(key, Link(state, key)).first->second;
}

} // namespace Platform::Gl

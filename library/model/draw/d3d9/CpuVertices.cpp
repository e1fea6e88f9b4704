/*
 * Prepares vertices on the processor: skins them, computes toon lighting and builds the enlarged
 * outline. The vertices live in the list's draw data, and each step works on what the one before
 * left there. They must be created first and then placed, because both the lighting and the
 * outline read the placed positions and normals. The lighting writes its results into the vertex
 * as packed colours and texture coordinates, in a different way for each of the two toon types.
 */
#include "library/model/draw/d3d9/CpuVertices.h"

#include "library/image/ColorValue.h"
#include "library/model/VertexFormats.h"
#include "library/model/draw/MeshLists.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace ReRuv {
namespace {

using Platform::Float4;
using Platform::LightKind;

Vec3F Rgb(const Float4& color) { return {color[0], color[1], color[2]}; }
Vec3F Times(const Vec3F& a, const Vec3F& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
float Largest(const Vec3F& color) { return std::max({color.x, color.y, color.z}); }

// The small offset makes sure that a colour that was converted from bytes gives the same bytes again.
uint32_t Packed(const Vec3F& color, float alpha) {
    // Negative values become 0 and those above 1 become 255. A byte of 7 may come back as
    // 6.9999995, which would be cut to 6 without the offset.
    const auto level = [](float value) { return value > 0 ? int(std::min(value * 255 + 1e-3f, 255.0f)) : 0; };
    return PackColorARGB(level(color.x), level(color.y), level(color.z), level(alpha));
}

// The direction from a point to a light, and the light's strength at the point.
struct Arrival {
    // Of length 1, in world coordinates.
    Vec3F towards;
    float strength = 1;
};

// One light with everything that doesn't depend on the vertex worked out in advance. It refers to
// the light in the cached state, which must outlive it.
class ToonLight {
public:
    // Just the ambient colour is multiplied by the material here. The diffuse and specular colours
    // of the material can be replaced by a vertex's own, so they are applied later.
    ToonLight(const Platform::Light& light, const Platform::Material& material)
        : diffuse(Rgb(light.diffuse)), specular(Rgb(light.specular)),
          ambient(Times(Rgb(light.ambient), Rgb(material.ambient))), light(light),
          direction(std::bit_cast<Vec3F>(light.direction).Normalize()),
          innerCosine(std::cos(light.innerAngle / 2)), outerCosine(std::cos(light.outerAngle / 2)) {}

    Arrival At(const Vec3F& point) const {
        // A directional light has no position, so its strength stays 1 everywhere.
        if (light.kind == LightKind::Directional) return {direction * -1};
        const Vec3F way = std::bit_cast<Vec3F>(light.position) - point, towards = way.Normalize();
        const float distance = way.Length();
        // The constant, linear and quadratic factors: 1, 0.1 and 0 at a distance of 10 give a
        // damping of 2, and so half the strength.
        const float damping = std::bit_cast<Vec3F>(light.attenuation).Dot({1, distance, distance * distance});
        // Goes from 0 at the outer edge of the cone to 1 at the inner one. With cosines of 0.7 and
        // 0.9 at the edges, a point at 0.8 gets 0.5. The lower limit avoids a division by zero
        // when both angles are equal.
        const float inside =
            (-towards.Dot(direction) - outerCosine) / std::max(innerCosine - outerCosine, 1e-7f);
        const float cone = light.kind == LightKind::Spot ? std::clamp(inside, 0.0f, 1.0f) : 1;
        return {towards, cone / std::max(damping, 1e-6f)};
    }

    const Vec3F diffuse, specular, ambient;

private:
    const Platform::Light& light;
    const Vec3F direction;
    const float innerCosine, outerCosine;
};

// The sums over all lights at one vertex.
struct ToonSums {
    Vec3F diffuse, specular, ambient; // weakened by distance and angle
    Vec3F fullDiffuse, fullAmbient;   // the unchanged colours of the lights
    // The sum of the cosines times the strengths, without colours. Several lights can raise it
    // above 1.
    float incidence = 0;
};

// Lights single points from one cached state, which it refers to and which must stay alive and
// unchanged meanwhile. Points and normals come in world coordinates; highlights are computed in
// view coordinates.
class ToonLighting {
public:
    explicit ToonLighting(const D3D9::CachedState& state) : state(state) {
        const Platform::Material& material = state.material;
        const Vec3F ambient = Rgb(Platform::ColorOfArgb(state.lighting.ambient));
        // The light that a vertex gets without any lamp. Both ambient sums start from it.
        unlit = Times(ambient, Rgb(material.ambient)) + Rgb(material.emissive);
        for (size_t slot = 0; slot <= size_t(state.maxEnabledLightIndex); ++slot)
            if (state.lightEnabled[slot]) lights.emplace_back(state.lights[slot], material);
    }

    ToonSums At(const Vec3F& point, const Vec3F& normal) const {
        // The eye is at the origin of view coordinates, so the direction to it is the negated
        // position.
        const Vec3F toEye = point.Transform(state.view).Normalize() * -1, facing = InView(normal);
        ToonSums sums{.ambient = unlit, .fullAmbient = unlit};
        for (const ToonLight& light : lights) {
            const auto [towards, strength] = light.At(point);
            const float incidence = std::max(towards.Dot(normal), 0.0f) * strength;
            // The cosine between the normal and the direction halfway between eye and light.
            // Values of 0 or less are left out before the power, which has no real result for a
            // negative base and a fractional exponent.
            const float mirrored = facing.Dot((toEye + InView(towards)).Normalize());
            const float highlight = mirrored > 0 ? std::pow(mirrored, state.material.power) * strength : 0;
            // The new sums are complete before they are assigned, so each one on the right still
            // has its old value.
            sums = {.diffuse = sums.diffuse + light.diffuse * incidence,
                    .specular = sums.specular + light.specular * highlight,
                    .ambient = sums.ambient + light.ambient * strength,
                    .fullDiffuse = sums.fullDiffuse + light.diffuse,
                    .fullAmbient = sums.fullAmbient + light.ambient,
                    .incidence = sums.incidence + incidence};
        }
        return sums;
    }

    Vec3F InView(const Vec3F& direction) const { return direction.TransformNoTranslate(state.view); }

private:
    const D3D9::CachedState& state;
    Vec3F unlit;
    std::vector<ToonLight> lights;
};

Float4 Level(float level) { return {level, level, 1, 1}; }

// Separates hue from brightness: the vertex colour gets the light's hue at full brightness, and
// the texture coordinate gets the level. A diffuse sum of 0.5, 0.25, 0 gives the hue 1, 0.5, 0
// and, without ambient light, the level 0.5.
void ColorToon1(CpuVertex& vertex, const ToonSums& sums, const Float4& diffuse, const Float4& specular) {
    vertex.diffuse = Packed(Times(Rgb(diffuse), RgbToMaxBrightness(sums.diffuse)), diffuse[3]);
    vertex.specular = Packed(Times(Rgb(specular), RgbToMaxBrightness(sums.specular)), specular[3]);
    vertex.uv[CpuVertex::DiffuseLevel] = Level(Largest(sums.diffuse + sums.ambient));
    vertex.uv[CpuVertex::SpecularLevel] = Level(Largest(sums.specular));
}

// Takes the lights' full colours for the diffuse part, so distance and angle show only in the
// level.
void ColorToon2(CpuVertex& vertex, const ToonSums& sums, const Float4& diffuse, const Float4& specular,
                const Vec3F& facing) {
    vertex.diffuse = Packed(Times(Rgb(diffuse), sums.fullDiffuse) + sums.fullAmbient, diffuse[3]);
    vertex.specular = Packed(Times(Rgb(specular), sums.specular), specular[3]);
    vertex.uv[CpuVertex::DiffuseLevel] = Level(sums.incidence);
    // Maps the normal as seen by the viewer from -1..1 to 0..1, with y reversed: a normal that
    // points straight up gets 0.5, 0.
    vertex.uv[CpuVertex::SpherePlace] = {0.5f + facing.x / 2, 0.5f - facing.y / 2, 1, 1};
}

} // namespace

// Vertices that exist are kept. A new array gets all its fields here, since later steps rewrite
// just some of them.
bool Model_D3D9_CreateCpuVertices(ModelTriangleListBase& list) {
    auto& vertices = list.drawData.cpuVertices;
    if (!vertices.empty()) return true;
    if (!TryResize(vertices, list.vertices.size())) return false;
    Model_WriteVertices(std::as_writable_bytes(std::span(vertices)),
                        D3D9::ModelDeclaration(false, 0, CpuVertex::UvSets), sizeof(CpuVertex), list);
    return true;
}

// Makes room only; PlaceCpuOutlineVertices fills it.
bool Model_D3D9_CreateCpuOutlineVertices(ModelTriangleListBase& list) {
    return TryResize(list.drawData.outlineVertices, list.vertices.size());
}

// Does the work once per turn, so a second pass over the list reuses the result. Texture
// coordinates and colours are left alone.
void PlaceCpuVertices(const ModelFrame& frame, const ModelTriangleList& list) {
    if (!TakeSkinningTurn(*list.base)) return;
    for (size_t number = 0; CpuVertex & vertex : list.base->drawData.cpuVertices) {
        const PlacedVertex placed = SkinVertex(frame, list, number++);
        vertex.position = placed.position;
        vertex.normal = placed.normal;
    }
}

void PlaceCpuOutlineVertices(ModelTriangleListBase& list, float width, const Float4& color) {
    const uint32_t packed = Packed(Rgb(color), 1);
    ListDrawData& data = list.drawData;
    // Writes one outline vertex for each placed one without checking the room, so the outline
    // array must already have the full size. The vertex moves by `width` along its normal, which
    // assumes normals of length 1.
    std::ranges::transform(data.cpuVertices, data.outlineVertices.begin(), [&](const CpuVertex& vertex) {
        return CpuOutlineVertex{vertex.position + vertex.normal * width, packed};
    });
}

void Model_D3D9_ComputeToonLighting(const D3D9::Renderer& renderer, const ModelMesh& mesh,
                                    ModelTriangleListBase& list, const Mat4F& world) {
    const ToonLighting lighting(renderer.cache.State());
    const Platform::Material& material = renderer.cache.State().material;
    for (size_t number = 0; CpuVertex & vertex : list.drawData.cpuVertices) {
        // A list has its own numbering, and the colours belong to the mesh's vertices, so the
        // index goes through `meshVertex`.
        const MeshVertex& own = mesh.base->vertices[size_t(list.vertices[number++].meshVertex)];
        const Float4 diffuse =
            mesh.base->useVertexDiffuse ? Platform::ColorOfArgb(own.diffuse) : material.diffuse;
        const Float4 specular =
            mesh.base->useVertexSpecular ? Platform::ColorOfArgb(own.specular) : material.specular;
        // The matrix may scale, so the normal is brought back to length 1. `world` must take the
        // placed positions to world coordinates.
        const Vec3F normal = vertex.normal.TransformNoTranslate(world).Normalize();
        const ToonSums sums = lighting.At(vertex.position.Transform(world), normal);
        if (mesh.material->base->type == ToonMaterial1)
            ColorToon1(vertex, sums, diffuse, specular);
        else
            ColorToon2(vertex, sums, diffuse, specular, lighting.InView(normal));
    }
}

// Scales a colour so that its largest part is 1: 0.2, 0.1, 0.05 becomes 1, 0.5, 0.25.
Vec3F RgbToMaxBrightness(const Vec3F& color) {
    constexpr float Nothing = 1e-5f;
    const float largest = Largest(color), smallest = std::min({color.x, color.y, color.z});
    // Black has no hue and would divide by zero; it gives white, as does any grey.
    if (color.x + color.y + color.z < Nothing || largest - smallest < Nothing) return {1, 1, 1};
    return {color.x / largest, color.y / largest, color.z / largest};
}

} // namespace ReRuv

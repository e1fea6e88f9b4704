// There are too many model shaders to compile them all in every run. Each number of a shader has digits, one
// for each feature. The test compiles and links a sample in which each digit takes each of its values. Run
// the disabled test, which takes all shaders, after changes to their source.
#include "library/graphics/d3d11/Backend.h"
#include "library/model/VertexFormats.h"
#include "library/model/draw/d3d11/ShaderChoice.h"
#include "tests/library/model/draw/Stage.h"

#include <numeric>

namespace {

using Platform::ShaderSource;
using Radices = std::vector<int>; // how many values each digit of a number has, the highest digit first

// The families of shaders of the newer back end.
const Radices Families[] = {
    {2},       {2, 3, 2, 4}, {2, 2, 2, 2, 6, 2},  {2, 3, 6, 2},     {2, 5, 2, 6, 2}, {9, 2}, {3, 2},
    {3, 2, 4}, {3, 2},       {3, 2, 4},           {2, 3, 2, 4, 20}, {2, 3, 2, 2},    {2},    {2, 2},
    {2, 2},    {5, 2},       {2, 2, 2, 2, 10, 2}, {2, 3, 10, 2},    {2, 5, 2, 10, 2}};

// The shader tables of the older back end, in the order of `ModelShaderTable`.
const Radices Tables[] = {{3, 4, 3, 2, 4, 20, 2},
                          {9, 3, 4, 5, 2, 2, 3, 2, 2, 2, 2, 10, 2},
                          {2, 3, 2, 4},
                          {2, 2, 5, 2, 3, 2, 2, 2, 2, 84, 2}};

int CountOf(const Radices& radices) {
    return std::reduce(radices.begin(), radices.end(), 1, std::multiplies());
}

// In each number of the sample, every digit is one value ahead of its neighbour.
std::vector<int> Sample(const Radices& radices) {
    std::vector<int> numbers;
    for (int round = 0; round < std::ranges::max(radices); ++round) {
        int number = 0;
        for (int place = 0; const int radix : radices) number = number * radix + (round + place++) % radix;
        numbers.push_back(number);
    }
    return numbers;
}

std::vector<int> All(const Radices& radices) {
    std::vector<int> numbers(size_t(CountOf(radices)));
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

using Choose = std::vector<int> (*)(const Radices&);

// Compiles each shader text once, and links each vertex shader and each pixel shader with one of the others.
class Linker {
public:
    void Add(ShaderSource source) {
        std::vector<int> values;
        for (const auto& constant : source.constants) values.push_back(constant.value);
        const bool isVertex = source.stage == Platform::ShaderStage::Vertex;
        if (known.insert(values).second) (isVertex ? vertex : pixel).push_back(std::move(source));
    }

    void AddNewer(Choose choose) {
        int first = 0;
        for (const Radices& family : Families) {
            for (const int number : choose(family)) Add(D3D11::ModelShaderSource(first + number));
            first += CountOf(family);
        }
        EXPECT_EQ(first, D3D11::ModelShaderEntryCount());
    }

    void AddOlder(D3D9::ModelShaderTable table, Choose choose) {
        for (const int number : choose(Tables[table]))
            Add(D3D9::LibraryModelShaderCode(table, number).value());
    }

    // When the stage ends, every shader that the driver or the validator has refused fails the test.
    void LinkAll() const {
        const Stage stage(Way::Newer);
        D3D11::Backend& backend = *D3D11::ActiveBackend();
        ASSERT_TRUE(backend.stateCache.Apply(backend.renderer)); // drawing needs constant buffers
        const D3D9::Device& device = backend.renderer.device;
        const Platform::VertexLayout& layout = Model_D3D11_VertexLayout(true, VertexKind::EightWeights);
        const std::vector<std::byte> triangle(size_t(3 * layout.size));
        device->SetVertexLayout(layout);
        for (size_t i = 0; i < std::max(vertex.size(), pixel.size()); ++i) {
            for (const ShaderSource& source : {vertex[i % vertex.size()], pixel[i % pixel.size()]})
                device->SetShader(source.stage, device->CreateShader(source));
            EXPECT_TRUE(device->Draw(Platform::Primitive::Triangles, triangle, layout.size)) << i;
        }
    }

private:
    std::set<std::vector<int>> known;
    std::vector<ShaderSource> vertex, pixel;
};

} // namespace

TEST(ModelShaderEntries, LinkWithEachValueOfEachDigit) {
    Linker linker;
    linker.AddNewer(Sample);
    for (const auto table : {D3D9::Vertex20, D3D9::Pixel20, D3D9::Vertex30, D3D9::Pixel30})
        linker.AddOlder(table, Sample);
    linker.LinkAll();
}

TEST(ModelShaderEntries, DISABLED_AllOfTheNewerBackEndLink) {
    Linker linker;
    linker.AddNewer(All);
    linker.LinkAll();
}

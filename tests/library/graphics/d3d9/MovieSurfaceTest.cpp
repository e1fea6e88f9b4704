// A movie whose decoder leaves its frames on the card.
#include "library/graphics/GraphMovies.h"
#include "library/graphics/MovieImages.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/movie/MovieHandles.h"
#include "tests/library/graphics/d3d9/TestImages.h"
#include "tests/support/MovieFiles.h"

TEST(MovieSurface, IsStretchedOverTheGraphByTheOlderBackEnd) {
    for (const int api : {Direct3D9Api, Direct3D11Api}) {
        const CardScreen screen(api, ScreenSize);
        Movie_Initialize();
        const int graph = LoadImageFileToGraph(TestSupport::MovieFilePath("colors.ogv"));
        ASSERT_TRUE(GraphHasMovie(graph));
        const GraphOriginalImage& image = *FindGraph(graph)->image;
        const auto lastPixel = [&] {
            DrawGraphAt(1 - image.size.width, 1 - image.size.height, graph, false);
            return ShownAt(0, 0);
        };
        const uint32_t decoded = lastPixel();

        const int frame = GraphOf({}, {2, 2}, Motley);
        Movie_GetRecord(image.movie->handle)->frameSurface = D3D9::TextureOfHandle(frame);
        EXPECT_EQ(lastPixel(), api == Direct3D9Api ? Motley(1, 1) : decoded);
        DeleteGraphHandle(graph);
        Movie_Terminate();
    }
}

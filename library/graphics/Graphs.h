// Graphs: images that can be drawn, named by handles. Calls give 0, -1 or a handle; a handle that is gone
// gives -1 and nothing happens.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

struct BaseImage;

// From files. Pixels of the transparent colour (black at first) of an image without alpha are holes when it
// is drawn with transparency.
int LoadImageFileToGraph(std::string_view path);
int CreateGraphFromFileImage(std::span<const uint8_t> file);
// One graph for each of `cells`, cut row by row from a grid. All or none.
int CreateDivGraphsFromMemoryImage(std::span<const uint8_t> file, int across, int down, int cellWidth,
                                   int cellHeight, std::span<int> cells);
int CreateGraphFromBaseImage(const BaseImage& image);
int LoadBlendGraphFile(std::string_view path); // its red channel drives DrawBlendedGraphAt

// The same handle, and all graphs derived from it, show the new picture. A failure leaves the old one.
int ReloadGraphFile(std::string_view path, int graph);
int RecreateGraphFromFileImage(std::span<const uint8_t> file, int graph);

// Empty graphs. Black is no hole in them.
int MakeGraphOfSize(int width, int height, bool alpha); // for captures
// For SetDrawTarget; the software renderer refuses alpha.
int MakeRenderTargetGraph(int width, int height, bool alpha);

// Shows a part of another graph and shares its pixels, also after that graph was deleted. Cheap.
int CreateDerivedGraph(int x, int y, int width, int height, int source);

int DeleteGraphHandle(int graph);
int DeleteAllGraphHandles(); // keeps those made while SetNewGraphsDeletableFlag was false
int QueryGraphSize(int graph, int* width, int* height); // untouched for a handle that is gone
int QueryGraphTextureSize(int graphOrShadowMap, int* width, int* height); // may be larger than its image
bool IsGraphMultiSampled(int graph);
int GetGraphHandleCount();

} // namespace ReRuv

// Graphs: images that can be drawn, named by handles. Calls return 0, -1 or a handle. For a handle that is
// gone they return -1 and do nothing.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

struct BaseImage;

// Load image files. In an image without alpha, pixels of the transparent colour (black by default) are left
// out when it is drawn with transparency.
int LoadImageFileToGraph(std::string_view path);
int CreateGraphFromFileImage(std::span<const uint8_t> file);
// Cuts an image into a grid and makes a graph of each cell, row by row. Fills all of `cells`, or none.
int CreateDivGraphsFromMemoryImage(std::span<const uint8_t> file, int across, int down, int cellWidth,
                                   int cellHeight, std::span<int> cells);
int CreateGraphFromBaseImage(const BaseImage& image);
int LoadBlendGraphFile(std::string_view path); // its red channel is the mask of DrawBlendedGraphAt

// Replace the picture of a graph and of all graphs derived from it. A failure leaves the old one.
int ReloadGraphFile(std::string_view path, int graph);
int RecreateGraphFromFileImage(std::span<const uint8_t> file, int graph);

// Make empty graphs. Black isn't transparent in them.
int MakeGraphOfSize(int width, int height, bool alpha); // to capture the screen into
// For SetDrawTarget; the software renderer refuses alpha.
int MakeRenderTargetGraph(int width, int height, bool alpha);

// Makes a graph that shows a part of another one and shares its pixels, even after that one is deleted.
int CreateDerivedGraph(int x, int y, int width, int height, int source);

int DeleteGraphHandle(int graph);
int DeleteAllGraphHandles(); // keeps those made while SetNewGraphsDeletableFlag was false
int QueryGraphSize(int graph, int* width, int* height); // untouched for a handle that is gone
int QueryGraphTextureSize(int graphOrShadowMap, int* width, int* height); // may be larger than its image
bool IsGraphMultiSampled(int graph);
int GetGraphHandleCount();

} // namespace ReRuv

// Writes and reads the pixels of graphs and screens. Also soft images: pictures in plain memory.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace ReRuv {

struct BaseImage;
struct ColorFormat;

// Writes a part of an image at (x, y) of the graph; what doesn't fit is cut off. The alpha image may be null.
int UploadBaseImageToGraph(const BaseImage& image, const BaseImage* alphaImage, const IntRect& source, int x,
                           int y, int graph);

// Reads from a graph, or for a `DrawTarget` constant from the current draw target. The rectangle must lie
// inside.
int ReadGraphPixels(int graph, const IntRect& rect, BaseImage& out);

// Copies a rectangle of the draw target into a graph of exactly that size.
int CaptureScreenToGraph(int x1, int y1, int x2, int y2, int graph);

// Copies a rectangle of a render target to (x, y) in another graph. -1 unless it lies inside both.
int CopyDrawTargetRectToGraph(int source, const IntRect& rect, int x, int y, int graph);

int FillGraph(int graph, uint32_t argb);

// The format that uploads without conversion.
ColorFormat GetTextureColorFormat();

// Save a rectangle, cut to the graph or target. -1 when nothing is left or the file can't be written.
int SaveGraphAsPng(int graph, int x1, int y1, int x2, int y2, std::string_view path, int compression);
int SaveDrawTargetAsJpeg(int x1, int y1, int x2, int y2, std::string_view path, int quality);

// The same files in memory; empty where those calls would give -1.
std::vector<uint8_t> EncodeGraphAsPng(int graph, const IntRect& rect, int compression);
std::vector<uint8_t> EncodeDrawTargetAsJpeg(const IntRect& rect, int quality);

int InitializeSoftImages();
int TerminateSoftImages();
int MakeSoftImage(int width, int height);
int DeleteSoftImage(int softImage);
int DeleteAllSoftImages();
int CaptureDrawTargetToSoftImage(int x1, int y1, int x2, int y2, int softImage); // cut to the soft image
int CreateGraphFromSoftImage(int softImage);

} // namespace ReRuv

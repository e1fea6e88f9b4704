// The media graph: filters that are connected by pins. A stream flows from a reader through a decoder to
// renderers. The graph plays the movies that the platform's reader opens, and decodes unusual MP3 files.
//
//     auto renderer = CreateMovieRenderer(false);   // declared first, so that it outlives the graph
//     Ref<D_IGraphBuilder> graph = CreateFilterGraph();
//     graph->AddFilter(*renderer, "MovieRenderer");
//     graph->RenderFile(path);
//     Query<D_IMediaControl>(*graph)->Run();
//
// interfaces/ holds the interfaces between all parts, base/ the base classes of filters and pins, source/,
// transform/ and render/ the filters, and manager/ the graph itself.
#pragma once

#include "library/mediagraph/interfaces/Graph.h"
#include "library/mediagraph/interfaces/Seeking.h"
#include "library/mediagraph/source/DecodedStreams.h"

namespace ReRuv {

// The graph also offers `D_IFilterGraph2`, `D_IMediaControl`, `D_IMediaFilter`, `D_IMediaSeeking`,
// `D_IMediaEvent` and `D_IBasicAudio`. Use it from one thread at a time. Releasing its last reference stops,
// disconnects and releases its filters.
Ref<D_IGraphBuilder> CreateFilterGraph(PictureForm form = PictureForm::RGB32);

} // namespace ReRuv

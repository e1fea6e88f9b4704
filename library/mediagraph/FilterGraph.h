// The media graph: filters that are connected pin to pin, through which a stream flows from a reader over a
// decoder to renderers. It plays the movies that the platform's reader refuses, and decodes unusual MP3
// files.
//
//     auto renderer = CreateMovieRenderer(false);   // ours: declared first, so that it outlives the graph
//     Ref<D_IGraphBuilder> graph = CreateFilterGraph();
//     graph->AddFilter(*renderer, "MovieRenderer");
//     graph->RenderFile(path);
//     Query<D_IMediaControl>(*graph)->Run();
//
// interfaces/ says how the pieces speak to each other, base/ is what a filter is made of; source/, transform/
// and render/ hold the filters, manager/ what the graph itself does.
#pragma once

#include "library/mediagraph/interfaces/Graph.h"
#include "library/mediagraph/interfaces/Seeking.h"
#include "library/mediagraph/source/DecodedStreams.h"

namespace ReRuv {

// It also offers `D_IFilterGraph2`, `D_IMediaControl`, `D_IMediaFilter`, `D_IMediaSeeking`, `D_IMediaEvent`
// and `D_IBasicAudio`, all for one thread at a time. Its last reference stops its filters, disconnects and
// releases them.
Ref<D_IGraphBuilder> CreateFilterGraph(PictureForm form = PictureForm::RGB32);

} // namespace ReRuv

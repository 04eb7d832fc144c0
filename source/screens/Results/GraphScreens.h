// The graphs of a result: small ones in a section, each of which opens a screen that shows it at full size with its numbers. The
// runtime is that of the finished run, and has to outlive them.
#pragma once
#include "Routing/Router.h"
#include "Running/Runtime.h"

namespace Vantrel::Routes {

using Runtimes::IResultRuntime;

Routing::RouteSection MakeGraphSection(const Handle<Routing::Router>& router, const IResultRuntime& runtime);

Handle<Routing::Route> JudgmentGraph(const IResultRuntime& runtime);
Handle<Routing::Route> AccuracyGraph(const IResultRuntime& runtime);
// The graph of one bucket's values. The texture shows their density.
Handle<Routing::Route> BucketGraph(const IResultRuntime& runtime, int index, Handle<Draw::Texture> texture);

}  // namespace Vantrel::Routes

// module.h: the parts of quandel_desktop.so.
#pragma once
#include "platform/desktop/cairo_canvas.h"
#include "platform/window_server.h"

namespace quandel::desktop {

// Returns null when there is no display to open and puts the cause into `reason`, which success
// leaves unchanged.
std::unique_ptr<WindowServer> openX11Server(std::string& reason);
std::unique_ptr<PageFile> newPageFile(const std::string& path, std::string_view title,
                                      const Paper& paper);

}  // namespace quandel::desktop

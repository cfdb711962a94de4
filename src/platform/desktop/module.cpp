/*
 * Gathers the makers of canvases, window server and page files in a constant table, which one
 * unmangled, exported function hands out.
 */
#include "platform/desktop/module.h"

namespace quandel::desktop {

namespace {

std::unique_ptr<Canvas> newCanvas(int width, int height) {
  return std::make_unique<CairoCanvas>(width, height);
}

constexpr DesktopModule module{newCanvas, openX11Server, newPageFile};

}  // namespace

extern "C" __attribute__((visibility("default"))) const DesktopModule* quandelDesktop() {
  return &module;
}

}  // namespace quandel::desktop

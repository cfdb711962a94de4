/*
 * Loads a shared library from the program's own folder on first demand and keeps the outcome. A
 * failure is kept like a success: later calls return the same null without trying again, and the
 * reason stays readable.
 */
#include <dlfcn.h>
#include <unistd.h>

#include <string>

#include "platform/processes.h"
#include "platform/window_server.h"

namespace quandel {

namespace {

struct LoadedModule {
  bool isTried = false;
  const DesktopModule* module = nullptr;
  std::string problem;
};
LoadedModule loaded;

}  // namespace

const DesktopModule* desktopModule() {
  if (loaded.isTried) return loaded.module;
  loaded.isTried = true;
  const std::string path = executableFolder() + "quandel_desktop.so";
  if (access(path.c_str(), F_OK) != 0) {
    loaded.problem =
        "quandel_desktop.so, which windows and printing need, is not beside the program. QUANDEL "
        "builds it where cairo and Xlib are.";
    return nullptr;
  }
  void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  void* entry = library ? dlsym(library, "quandelDesktop") : nullptr;
  if (!entry) {
    // Explains whichever of dlopen and dlsym failed; it is null when the symbol exists but its
    // value is null.
    const char* reason = dlerror();
    loaded.problem = reason ? reason : "quandel_desktop.so has no entry";
    return nullptr;
  }
  loaded.module = reinterpret_cast<const DesktopModule* (*)()>(entry)();
  return loaded.module;
}

std::string desktopModuleProblem() { return loaded.problem; }

}  // namespace quandel

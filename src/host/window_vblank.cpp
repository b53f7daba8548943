/*
 * Finds a way to wait for the next vertical blank through GLX and tries it out before handing it
 * over. The search gives up on windows outside X11, displays without GLX and nested servers, then
 * goes through the table of counters in order and returns the first that passes its trial.
 * Counting and waiting use the GLX context current on the calling thread, so one must be current
 * during the search and again whenever the returned wait runs.
 */
#include "host/window_vblank.hpp"

#include <SDL.h>
#include <SDL_syswm.h>
#include <epoxy/glx.h>

#include <chrono>
#include <thread>

namespace host {
namespace {

using Seconds = std::chrono::duration<double>;

// Under a nested server such a wait may never return.
bool nested(Display* display) {
  void* x11 = SDL_LoadObject("libX11.so.6");
  auto* query = reinterpret_cast<decltype(&XQueryExtension)>(x11 ? SDL_LoadFunction(x11, "XQueryExtension") : nullptr);
  int code = 0, event = 0, error = 0;
  // A library or function that cannot be loaded counts as nested too: going without a wait is
  // better than risking one that hangs.
  return !query || query(display, "XWAYLAND", &code, &event, &error);
}

bool omlWait() {
  Display* display = glXGetCurrentDisplay();
  GLXDrawable window = glXGetCurrentDrawable();
  int64_t time = 0, blanks = 0, swaps = 0;
  return display && window && glXGetSyncValuesOML(display, window, &time, &blanks, &swaps) &&
         glXWaitForMscOML(display, window, blanks + 1, 0, 0, &time, &blanks, &swaps);
}
std::optional<int64_t> omlCount() {
  int64_t time = 0, blanks = 0, swaps = 0;
  if (!glXGetSyncValuesOML(glXGetCurrentDisplay(), glXGetCurrentDrawable(), &time, &blanks, &swaps)) return {};
  return blanks;
}

std::optional<int64_t> sgiCount() {
  unsigned count = 0;
  if (glXGetVideoSyncSGI(&count)) return {};
  return count;
}
bool sgiWait() {
  unsigned count = 0;
  // Both calls return 0 on success. The wait ends at a count with the given remainder by 2: at 7
  // it asks for remainder 0 and so ends at 8.
  return glXGetVideoSyncSGI(&count) == 0 && glXWaitVideoSyncSGI(2, int((count + 1) % 2), &count) == 0;
}

struct Counter {
  const char *extension, *source;
  std::optional<int64_t> (*count)();
  bool (*wait)();
};
constexpr Counter COUNTERS[] = {
    {"GLX_OML_sync_control", "oml", omlCount, omlWait},
    {"GLX_SGI_video_sync", "sgi", sgiCount, sgiWait},
};

// Some drivers offer a counter that stands still, or a wait that returns at once.
bool works(const Counter& counter) {
  // At 60 Hz about three blanks fall into these 50 ms, so equal counts mean that the counter
  // stands still.
  auto before = counter.count();
  std::this_thread::sleep_for(Seconds(0.05));
  auto after = counter.count();
  if (!before || !after || before == after) return false;
  auto start = std::chrono::steady_clock::now();
  return counter.wait() && std::chrono::steady_clock::now() - start >= std::chrono::milliseconds(1);
}

}  // namespace

VblankWait findVblankWait(SDL_Window* window) {
  SDL_SysWMinfo system;
  // SDL reads this version to know the layout of the struct, so it must be set before the query.
  SDL_VERSION(&system.version);
  if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return {};
  Display* display = system.info.x11.display;
  if (!epoxy_has_glx(display) || !glXGetCurrentContext() || nested(display)) return {};
  for (const Counter& counter : COUNTERS)
    if (epoxy_has_glx_extension(display, 0, counter.extension) && works(counter)) return {counter.source, counter.wait};
  return {};
}

}  // namespace host

/*
 * Opens the program's window with an OpenGL ES 3 context, changes it and reports on it through
 * SDL. `open` starts SDL's video part and makes window, context and graphics in that order;
 * `close` takes them down in reverse, and the destructor then stops the video part. Without a
 * window or context the methods still answer, with stored or neutral values. `Impl::mode` holds
 * what was asked for last, while `mode()` reads size, place and fullscreen from the window itself.
 */
#include "host/window.hpp"

#include <SDL.h>
#if __has_include(<link.h>)  // ELF systems
#include <dlfcn.h>
#include <link.h>
#endif

#include "host/graphics_impl.hpp"
#include "host/window_vblank.hpp"

namespace host {
namespace {

// Keeps graphics drivers loaded: they leave memory and thread data behind that need their code after SDL has unloaded them.
void keepLibraries() {
#if __has_include(<link.h>)
  dl_iterate_phdr(
      [](dl_phdr_info* library, size_t, void*) {
        // RTLD_NOLOAD finds only what is loaded already, and RTLD_NODELETE pins it for the rest of
        // the process, so the handle is not needed. Returning 0 goes on to the next library.
        if (library->dlpi_name && *library->dlpi_name) dlopen(library->dlpi_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
        return 0;
      },
      nullptr);
#endif
}

constexpr int TITLE_BAR = 40;

// The display on which the title bar of a window with a set position can be reached.
std::optional<SDL_Rect> displayOf(const WindowMode& mode) {
  // For a window at y 50 this is the strip from 50 to 90; the first display that shows some part
  // of it is taken.
  const SDL_Rect bar{mode.x.value_or(0), mode.y.value_or(0), mode.width, TITLE_BAR};
  SDL_Rect display;
  for (int i = 0; mode.x && mode.y && i < SDL_GetNumVideoDisplays(); ++i)
    if (!SDL_GetDisplayBounds(i, &display) && SDL_HasIntersection(&display, &bar)) return display;
  return {};
}

// Shrinks a window until a small screen shows all of it, with its title bar. One with a set position stood there before, and may fill the
// screen.
void fitToDesktop(WindowMode& mode) {
  if (mode.fullscreen || mode.borderless || !mode.resizable) return;
  SDL_Rect room;
  if (const auto known = displayOf(mode)) {
    room = *known;
  } else {
    // A position that no display shows is dropped, so that `create` centres the window.
    mode.x.reset();
    mode.y.reset();
    if (SDL_GetDisplayUsableBounds(mode.display, &room)) return;
    room.h -= TITLE_BAR;
  }
  // A room of 1280 × 720 and a window of 1600 × 1440 give 0.8 and 0.5. The smaller one keeps the
  // shape: 800 × 720. The minimum size wins even where it does not fit.
  double scale = std::min(double(room.w) / mode.width, double(room.h) / mode.height);
  if (scale >= 1) return;
  mode.width = std::max(int(mode.width * scale), mode.minWidth);
  mode.height = std::max(int(mode.height * scale), mode.minHeight);
}

}  // namespace

bool showMessage(const std::string& title, const std::string& text) {
  return SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr) == 0;
}

// A null `window` means closed. A window without `context` cannot be drawn on, and `problem` says
// why.
struct Window::Impl {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::unique_ptr<Graphics> graphics;
  WindowMode mode;
  std::string title, vblankSource, problem;

  bool offscreen() const { return std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen"; }
  SDL_Window* create(bool drawing) const;
  bool has(uint32_t flag) const { return window && SDL_GetWindowFlags(window) & flag; }
  // Drivers without a desktop know nothing of focus and the like.
  std::optional<bool> state(uint32_t flag) const {
    // Having no window counts as such a driver: the answer is unknown, not false.
    std::string_view driver = window ? SDL_GetCurrentVideoDriver() : "dummy";
    return driver == "offscreen" || driver == "dummy" ? std::nullopt : std::optional(has(flag));
  }
  void applyFullscreen();
  void keepInSight(int display) const;
  // SDL refuses a minimum below 1.
  void applyMinimum() const { SDL_SetWindowMinimumSize(window, std::max(mode.minWidth, 1), std::max(mode.minHeight, 1)); }
};

SDL_Window* Window::Impl::create(bool drawing) const {
  uint32_t flags = drawing ? SDL_WINDOW_OPENGL : 0;
  if (mode.resizable) flags |= SDL_WINDOW_RESIZABLE;
  if (mode.borderless) flags |= SDL_WINDOW_BORDERLESS;
  if (mode.highDensity) flags |= SDL_WINDOW_ALLOW_HIGHDPI;
  // Each missing coordinate is centred on the display that the mode names. Fullscreen is not among
  // the flags; `applyFullscreen` sees to it once the window exists.
  int anywhere = int(SDL_WINDOWPOS_CENTERED_DISPLAY(uint32_t(mode.display)));
  return SDL_CreateWindow(title.c_str(), mode.x.value_or(anywhere), mode.y.value_or(anywhere), std::max(mode.width, 1),
                          std::max(mode.height, 1), flags);
}

void Window::Impl::applyFullscreen() {
  uint32_t wanted = !mode.fullscreen ? 0 : mode.exclusive ? SDL_WINDOW_FULLSCREEN : SDL_WINDOW_FULLSCREEN_DESKTOP;
  if (mode.fullscreen && mode.exclusive) {
    // The zeros leave pixel format and refresh rate open. SDL looks for the closest mode that is
    // at least this large; if there is none, the window keeps the mode it had.
    SDL_DisplayMode size{0, mode.width, mode.height, 0, nullptr}, closest;
    if (SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window), &size, &closest)) SDL_SetWindowDisplayMode(window, &closest);
  }
  // The desktop flag contains the bit of the exclusive one, so this mask tells windowed, exclusive
  // and desktop fullscreen apart, and a change between the last two is noticed.
  if ((SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP) != wanted) SDL_SetWindowFullscreen(window, wanted);
}

// Moves a window that has grown, so that its frame is visible as far as there is room.
void Window::Impl::keepInSight(int display) const {
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(std::max(display, 0), &room)) return;
  int x, y, width, height, top = 0, left = 0, bottom = 0, right = 0;
  SDL_GetWindowPosition(window, &x, &y);
  SDL_GetWindowSize(window, &width, &height);
  SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
  // In a room from 0 to 1920, without borders, a window 1000 wide at 1500 moves to 920. One 2000
  // wide would land at -80, and the outer max makes that 0: if it cannot fit, the left and top
  // edges stay visible.
  const int inX = std::max(std::min(x, room.x + room.w - right - width), room.x + left);
  const int inY = std::max(std::min(y, room.y + room.h - bottom - height), room.y + top);
  if (inX != x || inY != y) SDL_SetWindowPosition(window, inX, inY);
}

Window::Window() : impl_(std::make_unique<Impl>()) {}

Result<std::unique_ptr<Window>> Window::open(const std::string& title, const WindowMode& mode, Driver driver) {
  // The hint is in force only while SDL picks its driver, and it outranks the environment.
  if (driver == Driver::Offscreen) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  int failed = SDL_InitSubSystem(SDL_INIT_VIDEO);
  if (driver == Driver::Offscreen) SDL_ResetHint(SDL_HINT_VIDEODRIVER);
  // No `Window` exists yet, so no destructor stops a video part that did not start. From here on
  // the destructor cleans up after a failure.
  if (failed) return fail(std::string("no display: ") + SDL_GetError());

  std::unique_ptr<Window> window(new Window);
  Impl& impl = *window->impl_;
  impl.mode = mode;
  if (driver == Driver::Any) fitToDesktop(impl.mode);
  impl.title = title;
  // SDL uses these when it makes the window and the context, so they come before both.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  impl.window = impl.create(true);
  if (impl.window) impl.context = SDL_GL_CreateContext(impl.window);
  if (impl.context) {
    SDL_GL_SetSwapInterval(mode.swapInterval);
    if (auto drawing = Graphics::Impl::make(impl.window)) impl.graphics.reset(new Graphics(std::move(drawing)));
  } else {
    // Without drawing the program still runs; the shell decides whether it has to stop, and says why.
    impl.problem = SDL_GetError();
    // A window made for OpenGL is of no use here; a plain one takes its place.
    if (impl.window) SDL_DestroyWindow(impl.window);
    impl.window = impl.create(false);
  }
  if (!impl.window) return fail(std::string("no window: ") + SDL_GetError());
  impl.applyMinimum();
  if (mode.fullscreen) impl.applyFullscreen();
  if (impl.mode.x && impl.mode.y) {  // some desktops have put the frame at that position, not the contents
    SDL_PumpEvents();
    SDL_SetWindowPosition(impl.window, *impl.mode.x, *impl.mode.y);
  }
  return window;
}

Window::~Window() {
  close();
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::close() {
  if (!impl_->window) return;
  // The drivers must still be loaded at this point. After that the resources go while their
  // context exists, and the context goes before its window. The `graphics` object stays, but
  // `graphics()` no longer hands it out.
  keepLibraries();
  if (impl_->graphics) impl_->graphics->impl_->resources->close();
  if (impl_->context) SDL_GL_DeleteContext(std::exchange(impl_->context, nullptr));
  SDL_DestroyWindow(std::exchange(impl_->window, nullptr));
}

bool Window::isOpen() const { return impl_->window != nullptr; }
std::string Window::problem() const { return impl_->problem; }
Graphics* Window::graphics() { return impl_->window ? impl_->graphics.get() : nullptr; }

WindowMode Window::mode() const {
  WindowMode mode = impl_->mode;
  if (!impl_->window) return mode;
  SDL_GetWindowSize(impl_->window, &mode.width, &mode.height);
  int x = 0, y = 0;
  SDL_GetWindowPosition(impl_->window, &x, &y);
  // Both coordinates are filled in, so a mode read here and later given to `open` counts as one
  // with a set position.
  mode.x = x;
  mode.y = y;
  mode.display = std::max(SDL_GetWindowDisplayIndex(impl_->window), 0);
  mode.fullscreen = impl_->has(SDL_WINDOW_FULLSCREEN);
  mode.swapInterval = swapInterval();
  return mode;
}

bool Window::setMode(const WindowMode& mode) {
  Impl& impl = *impl_;
  if (!impl.window) return false;
  bool resized = size() != std::pair(mode.width, mode.height);
  impl.mode = mode;
  if (impl.offscreen() && impl.context && resized) {
    // This driver's drawing surface never changes its size: the context moves to a new window.
    if (impl.graphics) impl.graphics->impl_->resources->flushQuads();
    // The old window goes only after the context has moved. If the move fails, the new window is
    // destroyed and the old one kept.
    SDL_Window* next = impl.create(true);
    if (!next || SDL_GL_MakeCurrent(next, impl.context)) {
      if (next) SDL_DestroyWindow(next);
      return false;
    }
    SDL_DestroyWindow(std::exchange(impl.window, next));
    if (impl.graphics) impl.graphics->impl_->moveTo(next);
  } else if (!mode.fullscreen) {
    // Fullscreen and maximised end first, so that the size below applies to the ordinary window.
    SDL_SetWindowFullscreen(impl.window, 0);
    if (impl.has(SDL_WINDOW_MAXIMIZED)) SDL_RestoreWindow(impl.window);
    impl.applyMinimum();  // the old minimum would prevent a smaller size
    // Asked before resizing: SDL goes by the window's centre, which growth can push onto a
    // neighbouring display.
    const int display = SDL_GetWindowDisplayIndex(impl.window);
    SDL_SetWindowSize(impl.window, std::max(mode.width, 1), std::max(mode.height, 1));
    if (mode.x || mode.y)
      SDL_SetWindowPosition(impl.window, mode.x.value_or(SDL_WINDOWPOS_CENTERED), mode.y.value_or(SDL_WINDOWPOS_CENTERED));
    // A mere move is not corrected, so a caller may place the window partly out of sight.
    if (resized) impl.keepInSight(display);
  }
  // The fullscreen path and a new offscreen window have not had their minimum set yet.
  impl.applyMinimum();
  SDL_SetWindowResizable(impl.window, mode.resizable ? SDL_TRUE : SDL_FALSE);
  SDL_SetWindowBordered(impl.window, mode.borderless ? SDL_FALSE : SDL_TRUE);
  impl.applyFullscreen();
  setSwapInterval(mode.swapInterval);
  if (impl.graphics) impl.graphics->impl_->moveTo(impl.window);
  return true;
}

bool Window::setFullscreen(bool on) {
  if (!impl_->window) return false;
  impl_->mode.fullscreen = on;
  impl_->mode.exclusive = false;
  impl_->applyFullscreen();
  if (impl_->graphics) impl_->graphics->impl_->moveTo(impl_->window);
  // The window itself is asked, so a switch that did not happen gives false. The flag is set in
  // both kinds of fullscreen.
  return impl_->has(SDL_WINDOW_FULLSCREEN) == on;
}

std::pair<int, int> Window::size() const {
  std::pair<int, int> size;
  if (impl_->window) SDL_GetWindowSize(impl_->window, &size.first, &size.second);
  return size;
}

std::pair<int, int> Window::pixelSize() const {
  std::pair<int, int> size = this->size();
  // On a dense display a window of 800 × 600 units may have 1600 × 1200 pixels; `dpiScale` is then
  // 1200 / 600 = 2.
  if (impl_->context) SDL_GL_GetDrawableSize(impl_->window, &size.first, &size.second);
  return size;
}

double Window::dpiScale() const {
  int height = size().second;
  return height > 0 ? double(pixelSize().second) / height : 1;
}

std::optional<std::pair<int, int>> Window::desktopSize() const {
  SDL_DisplayMode desktop;
  int display = impl_->window ? std::max(SDL_GetWindowDisplayIndex(impl_->window), 0) : 0;
  if (SDL_GetDesktopDisplayMode(display, &desktop)) return {};
  return std::pair(desktop.w, desktop.h);
}

// On a desktop nothing covers a part of the window.
std::optional<Rect> Window::safeArea() const {
  auto [width, height] = size();
  return Rect{0, 0, float(width), float(height)};
}

void Window::setTitle(const std::string& title) {
  impl_->title = title;
  if (impl_->window) SDL_SetWindowTitle(impl_->window, title.c_str());
}
std::string Window::title() const { return impl_->title; }

std::optional<bool> Window::isVisible() const {
  auto shown = impl_->state(SDL_WINDOW_SHOWN);
  return shown ? std::optional(*shown && !impl_->has(SDL_WINDOW_MINIMIZED)) : std::nullopt;  // some systems call a minimised window shown
}
std::optional<bool> Window::hasFocus() const { return impl_->state(SDL_WINDOW_INPUT_FOCUS); }
std::optional<bool> Window::isMinimized() const { return impl_->state(SDL_WINDOW_MINIMIZED); }

int Window::swapInterval() const { return impl_->context ? SDL_GL_GetSwapInterval() : 0; }
bool Window::setSwapInterval(int interval) {
  // The wish is stored even when there is no context or the driver refuses it; `mode()` reports
  // the real interval while the window is open.
  impl_->mode.swapInterval = interval;
  return impl_->context && SDL_GL_SetSwapInterval(interval) == 0;
}

std::optional<int> Window::refreshRate() const {
  SDL_DisplayMode mode;
  // SDL gives a rate of 0 where it does not know one; that becomes none.
  if (!impl_->window || SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(impl_->window), 0), &mode) || mode.refresh_rate <= 0)
    return {};
  return mode.refresh_rate;
}

std::string Window::videoDriver() const {
  const char* driver = SDL_GetCurrentVideoDriver();
  return driver ? driver : "";
}

std::function<bool()> Window::vblankWait() const {
  VblankWait wait;
  // A wait is looked for only under X11 and with a context. Its source is stored on each call, so
  // `vblankSource` describes the latest one.
  if (impl_->context && videoDriver() == "x11") wait = findVblankWait(impl_->window);
  impl_->vblankSource = wait.source;
  return wait.wait;
}
std::string Window::vblankSource() const { return impl_->vblankSource; }

}  // namespace host

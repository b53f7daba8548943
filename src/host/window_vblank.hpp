// `VblankWait`: the display's own counter of vertical blanks, where X11 offers one.
#pragma once

#include <functional>
#include <string>

struct SDL_Window;

namespace host {

struct VblankWait {
  std::string source;
  std::function<bool()> wait;  // false: it failed
};
VblankWait findVblankWait(SDL_Window* window);

}  // namespace host

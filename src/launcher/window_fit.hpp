// Adapts launcher and drawer to the window's size.
#pragma once

#include "launcher/launcher_links.hpp"
#include "launcher/paint.hpp"

namespace launcher {

Layout fitToWindow(const LauncherServices& services, Paint& paint);

}  // namespace launcher

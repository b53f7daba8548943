// `CachedPage`: caches a page's picture, so that unchanged frames draw only one image.
#pragma once

#include "base/function_ref.hpp"
#include "launcher/paint.hpp"

namespace launcher {

class CachedPage {
 public:
  bool stale = true;
  void draw(host::Graphics& graphics, const Layout& layout, const Paint& paint, base::FunctionRef<void()> page);

 private:
  Ref<host::Canvas> kept_;
};

}  // namespace launcher

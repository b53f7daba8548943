// `Keeping`: what a game saved last, so that nobody is warned of a loss who leaves right afterwards.
#pragma once

#include <string>

namespace owner {

struct Keeping {
  virtual ~Keeping() = default;
  virtual bool unsaved() = 0;  // something that was played would get lost
  std::string savedAs;         // its digest
};

}  // namespace owner

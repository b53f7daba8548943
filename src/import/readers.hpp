// `Readers`: turns rows of an import manifest and the bytes of an image into the files of a ROM cache. Every place and length is checked
// before it is read; what a hostile manifest can make it produce is bounded.
#pragma once

#include <string>
#include <vector>

#include "import/manifest.hpp"

namespace import {

struct CacheFile {
  std::string path;
  std::vector<Value> rows;  // its rows in the manifest, in order
};

// The files that a manifest describes, in order; or what is wrong with it.
Result<std::vector<CacheFile>> filesOf(const Manifest& manifest);

class Readers {  // one for all files of an import: their costs are added up
 public:
  Readers(const Manifest& manifest, const Manifest::Revision& revision, std::string_view image)
      : manifest_(manifest), revision_(revision), image_(image) {}

  Result<std::string> make(const CacheFile& file);  // its bytes

 private:
  friend struct Reading;
  const Manifest& manifest_;
  const Manifest::Revision& revision_;
  std::string_view image_;
  size_t values_ = 0, bytes_ = 0;  // what it has made so far
};

}  // namespace import

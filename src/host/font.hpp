// `Font`: a scalable typeface for launcher and overlays. Measures without graphics too.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "base/ref.hpp"
#include "base/result.hpp"

namespace host {

class Font {
 public:
  struct Options {
    float size = 12;    // units
    float density = 1;  // window px per unit: glyphs are made sharp for it
    bool mono = false;  // hard edges, for small bitmap-like type
    bool linear = true;
  };
  // The bytes of a font file; empty: the typeface that ships with the program.
  static Result<Ref<Font>> make(std::string_view file, Options options);
  ~Font();

  float width(std::string_view text) const;  // width of the widest line
  float height() const;                      // distance from one line to the next
  std::vector<std::string> wrap(std::string_view text, float width) const;

  struct Glyphs;  // what `Graphics` draws from
  Glyphs& glyphs() { return *glyphs_; }

  uint32_t refs = 0;

 private:
  Font();
  std::unique_ptr<Glyphs> glyphs_;
};

}  // namespace host

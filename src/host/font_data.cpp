// The typeface travels inside the program. The assembler searches the include folders, `src` among them.
#include "host/font_glyphs.hpp"

asm(R"(
  .section .rodata
  .balign 16
  tarnwick_typeface: .incbin "../assets/fonts/DejaVuSans.ttf"
  tarnwick_typeface_end: .byte 0
  .global tarnwick_typeface, tarnwick_typeface_end
  .text
)");

extern "C" const char tarnwick_typeface[], tarnwick_typeface_end[];

namespace host {

std::string_view shippedTypeface() { return {tarnwick_typeface, size_t(tarnwick_typeface_end - tarnwick_typeface)}; }

}  // namespace host

// Extracts the JPEG that a PDF wraps. It searches the bytes and understands no PDF: true vector art gives nothing.
#pragma once

#include <string>

#include "base/result.hpp"

namespace touch {

struct PdfImage {
  std::string data, ext = "jpg";
  double width = 0, height = 0;  // as the file declares it; 0: it declares none

  static Result<PdfImage> extract(std::string_view bytes);
};

}  // namespace touch

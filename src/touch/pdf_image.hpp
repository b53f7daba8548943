// The JPEG that a PDF wraps. A search through its bytes, no reader of PDF: true vector art has none.
#pragma once

#include <string>

#include "base/result.hpp"

namespace touch {

struct PdfImage {
  std::string data, ext = "jpg";
  double width = 0, height = 0;  // as the file declares it; 0: it does not

  static Result<PdfImage> extract(std::string_view bytes);
};

}  // namespace touch

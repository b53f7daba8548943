// `ImageData`: a picture in plain memory: RGBA, 8 bits each, straight alpha, row 0 on top. Needs no graphics; any thread.
#pragma once

#include <cstdint>
#include <vector>

#include "base/result.hpp"

namespace host {

struct Pixel {
  uint8_t r = 0, g = 0, b = 0, a = 255;
  bool operator==(const Pixel&) const = default;
};

class ImageData {
 public:
  ImageData() = default;
  ImageData(int width, int height, Pixel fill = {0, 0, 0, 0});

  static Result<ImageData> raw(int width, int height, std::string_view rgba);
  static Result<ImageData> decode(std::string_view bytes);  // PNG of any kind, JPEG
  std::string encodePng() const;

  int width() const { return width_; }
  int height() const { return height_; }
  Pixel at(int x, int y) const;         // transparent outside
  void set(int x, int y, Pixel pixel);  // nothing outside
  void paste(const ImageData& from, int x, int y, int fromX, int fromY, int width, int height);

  Pixel* row(int y) { return pixels_.data() + size_t(y) * width_; }
  const Pixel* row(int y) const { return pixels_.data() + size_t(y) * width_; }
  std::vector<Pixel>& pixels() { return pixels_; }
  const std::vector<Pixel>& pixels() const { return pixels_; }
  bool operator==(const ImageData&) const = default;

 private:
  int width_ = 0, height_ = 0;
  std::vector<Pixel> pixels_;
};

}  // namespace host

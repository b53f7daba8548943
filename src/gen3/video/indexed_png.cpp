/*
 * Reads 8-bit PNG files and keeps their indices instead of turning them into colours. `decode`
 * walks the chunks, checks the header's claims, inflates the joined pixel data and undoes the row
 * filters; `load` fetches the bytes for it.
 */
#include "gen3/video/indexed_png.hpp"

#include "host/system.hpp"
#include "render/assets.hpp"

namespace gen3 {
namespace {

constexpr std::string_view SIGNATURE = "\x89PNG\r\n\x1A\n";
constexpr size_t MOST_PIXELS = 1 << 28;  // a file that claims more is damaged

// Highest byte first: 0, 0, 1, 0 gives 256. The caller must make sure that four bytes are there.
uint32_t number(std::string_view bytes, size_t at) {
  uint32_t value = 0;
  for (size_t i = 0; i < 4; ++i) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}

// Ties go to left, then above, as the format demands. Left 10, above 20, corner 15: `p` is 15, so
// the corner wins.
int paeth(int left, int above, int corner) {
  int p = left + above - corner, a = std::abs(p - left), b = std::abs(p - above), c = std::abs(p - corner);
  return a <= b && a <= c ? left : b <= c ? above : corner;
}

// What a filter adds to each byte of a row, given its neighbours.
int predicted(int filter, int left, int above, int corner) {
  switch (filter) {
    case 1:
      return left;
    case 2:
      return above;
    case 3:
      return (left + above) / 2;
    case 4:
      return paeth(left, above, corner);
  }
  return 0;
}

// Each row starts with its filter byte, so rows lie `w + 1` apart. Neighbours are read from the
// finished output, and those outside the picture count as 0. Sums wrap: 250 + 10 gives 4.
std::vector<uint8_t> unfilter(std::string_view rows, size_t w, size_t h) {
  std::vector<uint8_t> index(w * h);
  for (size_t y = 0; y < h; ++y) {
    const char* row = rows.data() + y * (w + 1);
    uint8_t* to = index.data() + y * w;
    const uint8_t* up = y ? to - w : nullptr;
    for (size_t x = 0; x < w; ++x)
      to[x] = uint8_t(uint8_t(row[x + 1]) + predicted(uint8_t(row[0]), x ? to[x - 1] : 0, up ? up[x] : 0, x && up ? up[x - 1] : 0));
  }
  return index;
}

}  // namespace

Result<IndexedPng> IndexedPng::decode(std::string_view bytes) {
  if (!bytes.starts_with(SIGNATURE)) return fail("indexed_png: not a PNG");
  IndexedPng image;
  std::string packed;
  size_t w = 0, h = 0;
  bool indices = false;
  for (size_t at = SIGNATURE.size(); at + 8 <= bytes.size();) {
    std::string_view type = bytes.substr(at + 4, 4), body = bytes.substr(at + 8, number(bytes, at));
    // Length, type and checksum take 12 bytes besides the body. A body that claims too much is cut
    // by `substr`, and the loop then ends.
    at += 12 + size_t(number(bytes, at));
    if (type == "IEND") break;
    if (type == "PLTE") image.plte = body;
    if (type == "tRNS") image.trns = body;
    // The pixel data may be spread over several chunks but is one packed stream.
    if (type == "IDAT") packed += body;
    if (type != "IHDR" || body.size() < 10) continue;
    w = number(body, 0);
    h = number(body, 4);
    indices = body[8] == 8 && (body[9] == 3 || body[9] == 0);
  }
  if (!indices) return fail("indexed_png: need 8-bit indexed or gray");
  // Dividing avoids a product that could overflow; the test for 0 must come first.
  if (w == 0 || h == 0 || w > MOST_PIXELS / h) return fail("indexed_png: impossible size");
  // Filter bytes at most double the size, at a width of 1, hence twice the limit.
  auto rows = host::inflate(packed, MOST_PIXELS * 2);
  if (!rows) return fail("indexed_png: " + rows.error());
  if (rows->size() < h * (w + 1)) return fail("indexed_png: pixels are missing");
  image.w = int(w);
  image.h = int(h);
  image.index = unfilter(*rows, w, h);
  return image;
}

Result<IndexedPng> IndexedPng::load(render::Assets& assets, std::string_view path) {
  auto bytes = assets.read(path);
  if (!bytes) return fail("indexed_png: cannot read " + std::string(path));
  return decode(*bytes);
}

host::ImageData IndexedPng::indexImageData() const {
  host::ImageData data(w, h);
  std::ranges::transform(index, data.pixels().begin(), [](uint8_t i) { return host::Pixel{i, i, i, 255}; });
  return data;
}

}  // namespace gen3

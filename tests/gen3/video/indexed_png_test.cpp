// Index pictures, from files put together byte by byte.
#include "gen3/video/indexed_png.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen3/video/index_images.hpp"
#include "tests_support.hpp"

namespace gen3 {

using testing::ElementsAre;
using namespace std::string_literals;

// Most significant byte first, as PNG stores its lengths and sizes: 0x00090008 becomes 00 09 00
// 08.
static std::string number(uint32_t value) {
  std::string bytes;
  for (int shift = 24; shift >= 0; shift -= 8) bytes += char(value >> shift);
  return bytes;
}
// The length counts the body alone. "crc!" fills the place of the checksum, so these pictures
// decode only while chunk checksums go uncompared.
static std::string chunk(const std::string& type, const std::string& body) { return number(uint32_t(body.size())) + type + body + "crc!"; }

// A zlib stream of one final stored block, whose 16-bit length limits `rows` to 65535 bytes. The
// Adler-32 at its end starts from a = 1: the rows 00 07 leave a = 8 and b = 9.
static std::string packed(const std::string& rows) {  // stored, not compressed
  uint32_t a = 1, b = 0;
  for (char c : rows) {
    a = (a + uint8_t(c)) % 65521;
    b = (b + a) % 65521;
  }
  auto half = [](size_t n) { return std::string{char(n), char(n >> 8)}; };
  return "\x78\x01\x01" + half(rows.size()) + half(~rows.size()) + rows + number(b << 16 | a);
}

static std::string png(uint32_t w, uint32_t h, const std::string& rows, const std::string& kind = "\x08\x03") {
  std::string data = packed(rows);
  // The cut after five bytes parts the block's length from its complement, so a decoder has to
  // join the IDAT bodies before it unpacks them.
  return "\x89PNG\r\n\x1A\n" + chunk("IHDR", number(w) + number(h) + kind + "\0\0\0"s) + chunk("PLTE", "rgb") +
         chunk("IDAT", data.substr(0, 5)) + chunk("IDAT", data.substr(5)) + chunk("IEND", "") + chunk("tRNS", "late");
}

TEST(IndexedPng, UndoesEveryFilter) {
  // Each row starts with its filter, and sums wrap at 256: in the second row 10 + 250 gives 4. In
  // the fifth, Paeth predicts 6, 7 and 10, which gives 7, 9 and 13. The unknown filter 7 leaves
  // its row as it is.
  auto image = IndexedPng::decode(png(3, 6,
                                      "\x00\x0A\x14\x1E"
                                      "\x01\x0A\xFA\x0A"
                                      "\x02\x01\x01\xFF"
                                      "\x03\x01\x01\x01"
                                      "\x04\x01\x02\x03"
                                      "\x07\x05\x06\x07"s));
  ASSERT_TRUE(image) << image.error();
  EXPECT_THAT(image->index, ElementsAre(10, 20, 30, 10, 4, 14, 11, 5, 13, 6, 6, 10, 7, 9, 13, 5, 6, 7));
  EXPECT_EQ(image->plte, "rgb");
  EXPECT_FALSE(image->trns) << "after the end";
  EXPECT_EQ(image->indexImageData().at(1, 0), (host::Pixel{20, 20, 20, 255}));
}

TEST(IndexedPng, RefusesOtherFormats) {
  const std::string kind = "indexed_png: need 8-bit indexed or gray", rows = "\x04\xC8"s;
  EXPECT_EQ(IndexedPng::decode(png(1, 1, rows, "\x08\0"s))->index[0], 200) << "greys are indices";
  EXPECT_EQ(IndexedPng::decode("GIF89a").error(), "indexed_png: not a PNG");
  EXPECT_EQ(IndexedPng::decode(png(1, 1, rows, "\x10\0"s)).error(), kind);
  EXPECT_EQ(IndexedPng::decode(png(1, 1, rows, "\x08\x02")).error(), kind);
  EXPECT_FALSE(IndexedPng::decode(png(1, 2, rows)));
  EXPECT_FALSE(IndexedPng::decode(png(0x7FFFFFFF, 0x7FFFFFFF, rows)));
  // The second IDAT's body starts at byte 73, so each of these cuts loses the pixel data.
  for (size_t length = 0; length < 70; ++length) EXPECT_FALSE(IndexedPng::decode(png(1, 1, rows).substr(0, length)));
}

TEST(IndexImages, AreLoadedOnceUntilTheirSourceChanges) {
  tests::Bench bench;
  bench.cache.files["hat.png"] = png(1, 1, "\0\x07"s);
  render::Assets assets(bench.services(), nullptr);
  IndexImages images(assets);
  auto hat = images.indexSheet("hat.png", 8, 8);
  ASSERT_TRUE(hat) << hat.error();
  // The first request fixes the frame size; asking for 16 by 16 still gives the sheet cut into 8
  // by 8.
  EXPECT_EQ(*images.indexSheet("hat.png", 16, 16), *hat);
  EXPECT_EQ((*hat)->frameH, 8);
  EXPECT_EQ(images.indexSheet("coat.png").error(), "indexed_png: cannot read coat.png");
  bench.caches.flush(core::Caches::Reason::Reload);
  EXPECT_EQ((*images.indexSheet("hat.png", 16, 16))->frameH, 16);
}

}  // namespace gen3

// Pictures in plain memory, and the files they come from.
#include <gtest/gtest.h>
#include <jpeglib.h>
#include <spng.h>

#include <cstdio>

#include "graphics_fixture.hpp"

namespace host {
namespace {

// The pixels go in just as the header packs them, so a caller writes raw bytes. The colours are
// split into two parallel lists, red, green and blue in one and alpha in the other, so that index
// n means colors[n] in both.
std::string png(spng_ihdr header, std::string pixels, std::vector<Pixel> colors = {}, bool gamma = false) {
  spng_ctx* context = spng_ctx_new(SPNG_CTX_ENCODER);
  spng_set_option(context, SPNG_ENCODE_TO_BUFFER, 1);
  spng_set_ihdr(context, &header);
  if (!colors.empty()) {
    spng_plte palette{};
    spng_trns clear{};
    for (Pixel color : colors) {
      palette.entries[palette.n_entries++] = {color.r, color.g, color.b, 0};
      clear.type3_alpha[clear.n_type3_entries++] = color.a;
    }
    spng_set_plte(context, &palette);
    spng_set_trns(context, &clear);
  }
  if (gamma) spng_set_gama(context, 1.0);
  EXPECT_EQ(spng_encode_image(context, pixels.data(), pixels.size(), SPNG_FMT_PNG, SPNG_ENCODE_FINALIZE), 0);
  size_t size = 0;
  int error = 0;
  // The library hands this buffer over to the caller, so it is copied by its size, since a PNG
  // holds zero bytes, and then freed here.
  char* buffer = static_cast<char*>(spng_get_png_buffer(context, &size, &error));
  std::string bytes(buffer, size);
  free(buffer);
  spng_ctx_free(context);
  return bytes;
}

std::string jpeg(int width, int height, Pixel color, bool inPasses = false) {
  jpeg_compress_struct jpeg;
  jpeg_error_mgr errors;
  jpeg.err = jpeg_std_error(&errors);
  jpeg_create_compress(&jpeg);
  unsigned char* buffer = nullptr;
  unsigned long size = 0;
  // With a null buffer libjpeg allocates one itself. The pointer and the size are right only after
  // jpeg_finish_compress, and destroying the compressor does not free it.
  jpeg_mem_dest(&jpeg, &buffer, &size);
  jpeg.image_width = width;
  jpeg.image_height = height;
  jpeg.input_components = 3;
  jpeg.in_color_space = JCS_RGB;
  jpeg_set_defaults(&jpeg);
  if (inPasses) jpeg_simple_progression(&jpeg);
  jpeg_start_compress(&jpeg, TRUE);
  std::string row;
  for (int i = 0; i < width; ++i) row += {char(color.r), char(color.g), char(color.b)};
  for (int i = 0; i < height; ++i) {
    auto* line = reinterpret_cast<JSAMPROW>(row.data());
    jpeg_write_scanlines(&jpeg, &line, 1);
  }
  jpeg_finish_compress(&jpeg);
  std::string bytes(reinterpret_cast<char*>(buffer), size);
  jpeg_destroy_compress(&jpeg);
  free(buffer);
  return bytes;
}

}  // namespace

TEST(ImageData, ReadsEveryKindOfPng) {
  struct Case {
    const char* name;
    std::string bytes;
    std::vector<Pixel> pixels;
  };
  // 0xA0 is 1010 0000 in bits, and its first three give white, black, white. Of 16-bit colours the
  // values 0xFFFF and 0x8080 become 255 and 128. The byte 0x10 holds two 4-bit places, 1 and then
  // 0, so the second colour comes first.
  const Case cases[] = {
      {"grey, 1 bit", png({3, 1, 1, SPNG_COLOR_TYPE_GRAYSCALE, 0, 0, 0}, "\xA0"), {{255, 255, 255}, {0, 0, 0}, {255, 255, 255}}},
      {"grey and alpha", png({1, 1, 8, SPNG_COLOR_TYPE_GRAYSCALE_ALPHA, 0, 0, 0}, "\x80\x40"), {{128, 128, 128, 64}}},
      {"colour, 16 bits", png({1, 1, 16, SPNG_COLOR_TYPE_TRUECOLOR, 0, 0, 0}, std::string("\xFF\xFF\x80\x80\0\0", 6)), {{255, 128, 0}}},
      {"4-bit places with alpha",
       png({2, 1, 4, SPNG_COLOR_TYPE_INDEXED, 0, 0, 0}, "\x10", {{1, 2, 3, 0}, {9, 8, 7, 200}}),
       {{9, 8, 7, 200}, {1, 2, 3, 0}}},
      {"gamma is ignored", png({1, 1, 8, SPNG_COLOR_TYPE_TRUECOLOR, 0, 0, 0}, "\x20\x40\x60", {}, true), {{32, 64, 96}}},
  };
  for (const Case& c : cases) {
    auto image = ImageData::decode(c.bytes);
    ASSERT_TRUE(image) << c.name << ": " << image.error();
    EXPECT_EQ(image->pixels(), c.pixels) << c.name;
  }
}

TEST(ImageData, WritesWhatItReads) {
  ImageData image = chart(15, 9);
  // A pixel that nobody can see must still keep its colour on the way through the file.
  image.set(3, 3, {1, 2, 3, 0});
  std::string bytes = image.encodePng();
  EXPECT_EQ(ImageData::decode(bytes), image);
  EXPECT_EQ(ImageData().encodePng(), "");
}

TEST(ImageData, ReadsJpeg) {
  auto image = ImageData::decode(jpeg(20, 10, {200, 100, 50}));
  ASSERT_TRUE(image) << image.error();
  EXPECT_EQ(difference(ImageData(20, 10, {200, 100, 50}), *image, 2), "");
}

TEST(ImageData, RefusesDamagedFiles) {
  std::string png = chart(15, 9).encodePng(), photo = jpeg(20, 10, {}), huge = png;
  // The signature takes 8 bytes, the length and the name of the first chunk another 8, so width
  // and height lie at 16 to 23. Both become 2147483647 here.
  huge.replace(16, 8, "\x7F\xFF\xFF\xFF\x7F\xFF\xFF\xFF");
  for (const std::string& bytes : {std::string(), std::string("GIF89a"), png.substr(0, 60), png.substr(0, 10), huge, photo.substr(0, 30)})
    EXPECT_FALSE(ImageData::decode(bytes)) << bytes.size();
  // FF DA starts a pass, so this takes the last one up to the end of the file. Its copies go in
  // before the two bytes of the end marker, which stays last.
  std::string passes = jpeg(20, 10, {}, true), last = passes.substr(passes.rfind("\xFF\xDA"));
  last.resize(last.size() - 2);  // the end of the picture
  EXPECT_TRUE(ImageData::decode(passes));
  for (int i = 0; i < 500; ++i) passes.insert(passes.size() - 2, last);
  EXPECT_EQ(ImageData::decode(passes).error(), "damaged JPEG: too many passes");
  EXPECT_FALSE(ImageData::raw(2, 2, std::string(15, 0)));
  // The product of two negative sides is 4 pixels, or 16 bytes, which fits the data: the signs
  // need a check of their own.
  EXPECT_FALSE(ImageData::raw(-2, -2, std::string(16, 0)));
  EXPECT_EQ(ImageData::raw(1, 2, "\1\2\3\4\5\6\7\x8")->at(0, 1), (Pixel{5, 6, 7, 8}));
}

TEST(ImageData, PastesWhatFits) {
  const ImageData source = chart(8, 8);
  struct Case {
    int x, y, fromX, fromY, width, height;
  };
  for (bool itself : {false, true})
    for (Case c : {Case{1, 2, 3, 3, 4, 4},
                   {-2, -1, 0, 0, 5, 5},
                   {6, 6, 1, 1, 9, 9},
                   {0, 0, -2, -3, 6, 6},
                   {2, 2, 0, 0, 6, 6},
                   {99, 0, 0, 0, 5, 5}}) {
      ImageData target = itself ? source : ImageData(8, 8), expected = target;
      // The slow way to paste, pixel by pixel, where those with alpha 0 leave the target as it
      // was. It reads the untouched source even when the target is pasted onto itself, so
      // overlapping areas must come out as if the source had been copied first.
      for (int y = 0; y < c.height; ++y)
        for (int x = 0; x < c.width; ++x)
          if (source.at(c.fromX + x, c.fromY + y).a) expected.set(c.x + x, c.y + y, source.at(c.fromX + x, c.fromY + y));
      target.paste(itself ? target : source, c.x, c.y, c.fromX, c.fromY, c.width, c.height);
      EXPECT_EQ(difference(expected, target), "") << itself << " to " << c.x << ", " << c.y;
    }
}

}  // namespace host

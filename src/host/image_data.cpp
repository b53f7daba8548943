/*
 * Decodes PNG and JPEG into RGBA pixels, encodes PNG, and copies blocks between pictures. `decode`
 * picks the library by the first bytes, and both ways check the size in the header before they
 * allocate the pixels. Failures of either library come back as a `Result` with a message. `at`,
 * `set` and `paste` respect the edges, while `row` leaves that to its caller.
 */
#include "host/image_data.hpp"

#include <jpeglib.h>
#include <spng.h>

#include <csetjmp>
#include <cstdio>

namespace host {
namespace {

constexpr int LONGEST_EDGE = 16384;
// About 67 million pixels, or 256 MiB at 4 bytes each: 16384 by 4096 just fits, 16384 by 16384
// does not.
constexpr size_t MOST_PIXELS = size_t(1) << 26;  // a small file may claim any size

struct SpngFree {
  void operator()(spng_ctx* context) const { spng_ctx_free(context); }
};
using Spng = std::unique_ptr<spng_ctx, SpngFree>;

bool sensible(size_t width, size_t height) {
  return width > 0 && height > 0 && width <= LONGEST_EDGE && height <= LONGEST_EDGE && width * height <= MOST_PIXELS;
}

Result<ImageData> decodePng(std::string_view bytes) {
  Spng context(spng_ctx_new(0));
  if (!context) return fail("out of memory");
  // Colour profiles and texts are unpacked too: a few bytes of them may become gigabytes.
  spng_set_chunk_limits(context.get(), size_t(16) << 20, size_t(16) << 20);
  spng_ihdr header{};
  int error = spng_set_png_buffer(context.get(), bytes.data(), bytes.size());
  if (!error) error = spng_get_ihdr(context.get(), &header);
  if (error) return fail(std::string("damaged PNG: ") + spng_strerror(error));
  if (!sensible(header.width, header.height)) return fail("PNG too large");
  ImageData image(int(header.width), int(header.height));
  // The target must hold exactly 4 bytes per pixel, as `Pixel` does. The last flag applies
  // transparency that the PNG keeps in a separate chunk.
  error = spng_decode_image(context.get(), image.pixels().data(), image.pixels().size() * sizeof(Pixel), SPNG_FMT_RGBA8, SPNG_DECODE_TRNS);
  if (error) return fail(std::string("damaged PNG: ") + spng_strerror(error));
  return image;
}

// Extends the library's own struct, so the callbacks can cast `err` back and reach the jump target
// and the message.
struct JpegErrors : jpeg_error_mgr {
  std::jmp_buf leave;
  char message[JMSG_LENGTH_MAX];
};

// The library leaves by longjmp: nothing with a destructor may live between here and there.
bool readJpeg(std::string_view bytes, ImageData& image, JpegErrors& errors) {
  jpeg_decompress_struct jpeg{};
  jpeg.err = jpeg_std_error(&errors);
  errors.error_exit = [](j_common_ptr common) {
    auto& errors = *static_cast<JpegErrors*>(common->err);
    errors.format_message(common, errors.message);
    std::longjmp(errors.leave, 1);
  };
  // The default would print warnings to stderr.
  errors.output_message = [](j_common_ptr) {};
  // Must come before the first library call that can fail, as `error_exit` jumps here. The picture
  // and the errors belong to the caller and so survive the jump.
  if (setjmp(errors.leave)) {
    jpeg_destroy_decompress(&jpeg);
    return false;
  }
  jpeg_create_decompress(&jpeg);
  // A progressive picture is decoded once for each pass, and a hostile one may have a hundred thousand.
  jpeg_progress_mgr passes{};
  passes.progress_monitor = [](j_common_ptr common) {
    if (reinterpret_cast<j_decompress_ptr>(common)->input_scan_number <= 200) return;
    auto& errors = *static_cast<JpegErrors*>(common->err);
    std::snprintf(errors.message, sizeof errors.message, "too many passes");
    std::longjmp(errors.leave, 1);
  };
  // Set after `jpeg_create_decompress`, which clears the struct except for `err` and
  // `client_data`.
  jpeg.progress = &passes;
  jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
  jpeg_read_header(&jpeg, TRUE);
  // Reading the header picks a default colour space, so this must follow it and precede the start.
  // The library fills alpha with 255.
  jpeg.out_color_space = JCS_EXT_RGBA;
  bool fits = sensible(jpeg.image_width, jpeg.image_height);
  if (fits) {
    jpeg_start_decompress(&jpeg);
    // The temporary is gone when this statement ends, before the next library call can jump.
    image = ImageData(int(jpeg.output_width), int(jpeg.output_height));
    while (jpeg.output_scanline < jpeg.output_height) {
      auto* row = reinterpret_cast<JSAMPROW>(image.row(int(jpeg.output_scanline)));
      jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
  } else {
    std::snprintf(errors.message, sizeof errors.message, "too large");
  }
  jpeg_destroy_decompress(&jpeg);
  return fits;
}

}  // namespace

// Negative sizes count as 0, so callers may pass the result of a subtraction and test for an empty
// picture.
ImageData::ImageData(int width, int height, Pixel fill) : width_(std::max(width, 0)), height_(std::max(height, 0)) {
  pixels_.assign(size_t(width_) * height_, fill);
}

Result<ImageData> ImageData::raw(int width, int height, std::string_view rgba) {
  // Divides instead of multiplying the sizes, which could overflow. For 2 by 3, 24 bytes pass; 25
  // also give 3 rows but leave a remainder of 1.
  if (width <= 0 || height <= 0 || rgba.size() / sizeof(Pixel) / width != size_t(height) || rgba.size() % (sizeof(Pixel) * width) != 0)
    return fail("the bytes do not fill the picture");
  ImageData image(width, height);
  std::memcpy(static_cast<void*>(image.pixels_.data()), rgba.data(), rgba.size());
  return image;
}

Result<ImageData> ImageData::decode(std::string_view bytes) {
  if (bytes.starts_with("\x89PNG")) return decodePng(bytes);
  if (!bytes.starts_with("\xff\xd8")) return fail("neither PNG nor JPEG");
  ImageData image;
  JpegErrors errors;
  if (!readJpeg(bytes, image, errors)) return fail(std::string("damaged JPEG: ") + errors.message);
  return image;
}

std::string ImageData::encodePng() const {
  Spng context(spng_ctx_new(SPNG_CTX_ENCODER));
  if (!context || pixels_.empty()) return {};
  spng_ihdr header{uint32_t(width_), uint32_t(height_), 8, SPNG_COLOR_TYPE_TRUECOLOR_ALPHA, 0, 0, 0};
  spng_set_option(context.get(), SPNG_ENCODE_TO_BUFFER, 1);
  spng_set_ihdr(context.get(), &header);
  // Nonzero is an error. The format says that the pixels are already laid out as the header
  // describes.
  if (spng_encode_image(context.get(), pixels_.data(), pixels_.size() * sizeof(Pixel), SPNG_FMT_PNG, SPNG_ENCODE_FINALIZE)) return {};
  size_t size = 0;
  int error = 0;
  // The library hands over a buffer from malloc, which the caller must free.
  std::unique_ptr<void, decltype(&std::free)> bytes(spng_get_png_buffer(context.get(), &size, &error), &std::free);
  return bytes ? std::string(static_cast<const char*>(bytes.get()), size) : std::string();
}

Pixel ImageData::at(int x, int y) const {
  if (x < 0 || y < 0 || x >= width_ || y >= height_) return {0, 0, 0, 0};
  return row(y)[x];
}

void ImageData::set(int x, int y, Pixel pixel) {
  if (x >= 0 && y >= 0 && x < width_ && y < height_) row(y)[x] = pixel;
}

void ImageData::paste(const ImageData& from, int x, int y, int fromX, int fromY, int width, int height) {
  // Clips against both pictures, in offsets within the block: x = -2 with a width of 5 gives left
  // = 2, so source columns 2 to 4 land at 0 to 2. Pixels are replaced, not blended.
  int left = std::max({0, -x, -fromX}), top = std::max({0, -y, -fromY});
  int right = std::min({width, width_ - x, from.width_ - fromX}), bottom = std::min({height, height_ - y, from.height_ - fromY});
  if (left >= right) return;
  // Within one picture the rows may overlap: take them in the order that reads each before it is overwritten.
  bool upwards = &from == this && y > fromY;
  for (int i = top; i < bottom; ++i) {
    // For top 0 and bottom 3 the upward order is 2, 1, 0. Overlap within a single row is left to
    // memmove.
    int line = upwards ? top + bottom - 1 - i : i;
    std::memmove(static_cast<void*>(row(y + line) + x + left), from.row(fromY + line) + fromX + left, (right - left) * sizeof(Pixel));
  }
}

}  // namespace host

/*
 * Finds a JPEG in raw PDF bytes by its markers, without following the PDF's structure. `extract`
 * first lets `imageObjects` visit the "/Subtype /Image" marks, read filter and size around each
 * and cut the JPEG from the stream that follows. If none qualifies, it takes the first JPEG found
 * anywhere. Views point into the caller's bytes until `extract` copies the winner.
 */
#include "touch/pdf_image.hpp"

#include <algorithm>
#include <optional>

namespace touch {
namespace {

constexpr auto NOWHERE = std::string_view::npos;

bool white(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool digit(char c) { return c >= '0' && c <= '9'; }
bool letterOrDigit(char c) { return digit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// Reads on from a place; `fits` becomes false at the first thing that does not match.
struct Cursor {
  std::string_view text;
  size_t at;
  bool fits = true;

  // Fewer than `least` characters clear `fits`, and nothing sets it again. Reading goes on all the
  // same, so callers test `fits` once at the end.
  std::string_view run(bool (*of)(char), size_t least) {
    size_t from = at;
    while (at < text.size() && of(text[at])) ++at;
    fits = fits && at - from >= least;
    return text.substr(from, at - from);
  }
  Cursor& expect(char c) {
    fits = fits && at < text.size() && text[at] == c;
    if (at < text.size()) ++at;
    return *this;
  }
};

// The first place behind `key` where `match` finds something.
template <class Match>
auto firstAfter(std::string_view window, std::string_view key, Match match) -> decltype(match(std::declval<Cursor>())) {
  for (size_t at = window.find(key); at != NOWHERE; at = window.find(key, at + 1))
    if (auto found = match(Cursor{window, at + key.size()})) return found;
  return {};
}

std::string_view filterOf(std::string_view window) {
  // A name right behind the key wins over an array, wherever in the window each stands. Of an
  // array only the first name is read.
  auto filter = [&](bool array) {
    return firstAfter(window, "/Filter", [&](Cursor cursor) -> std::optional<std::string_view> {
      cursor.run(white, 0);
      if (array) cursor.expect('[').run(white, 0);
      std::string_view name = cursor.expect('/').run(letterOrDigit, 1);
      return cursor.fits ? std::optional(name) : std::nullopt;
    });
  };
  if (auto direct = filter(false)) return *direct;
  return filter(true).value_or("");
}

double declared(std::string_view window, std::string_view key) {
  // Must be ruled out first: from "/Width 12 0 R" the search for digits below would take 12 as the
  // width. Such a size counts as 0, like an absent one.
  bool elsewhere = firstAfter(window, key, [](Cursor cursor) {  // "12 0 R": the number stands in another object
    for (int i = 0; i < 2; ++i) {
      cursor.run(white, 1);
      cursor.run(digit, 1);
    }
    cursor.run(white, 1);
    return cursor.expect('R').fits;
  });
  if (elsewhere) return 0;
  auto digits = firstAfter(window, key, [](Cursor cursor) -> std::optional<std::string_view> {
    cursor.run(white, 1);
    std::string_view number = cursor.run(digit, 1);
    return cursor.fits ? std::optional(number) : std::nullopt;
  });
  double number = 0;
  for (char c : digits.value_or("").substr(0, 12)) number = number * 10 + (c - '0');
  return number;
}

// Searches from positions that only grow, so each byte is looked at once.
class Next {
 public:
  Next(std::string_view bytes, std::string_view needle) : bytes_(bytes), needle_(needle) {}
  size_t operator()(size_t from) {
    // The last find still answers while it does not lie before `from`, and NOWHERE is final. A
    // smaller `from` than before could therefore miss a place.
    if (!asked_ || (found_ != NOWHERE && found_ < from)) found_ = bytes_.find(needle_, from);
    asked_ = true;
    return found_;
  }

 private:
  std::string_view bytes_, needle_;
  size_t found_ = 0;
  bool asked_ = false;
};

class Search {
 public:
  explicit Search(std::string_view bytes) : bytes_(bytes) {}

  std::string_view imageObjects(double& width, double& height) {
    static constexpr int MOST = 10000;
    std::string_view best;
    size_t from = 0;
    for (int count = 0; count < MOST; ++count) {
      size_t start = bytes_.find("/Subtype", from);
      if (start == NOWHERE) break;
      Cursor cursor{bytes_, start + 8};
      cursor.run(white, 0);
      if (!bytes_.substr(std::min(cursor.at, bytes_.size())).starts_with("/Image")) {
        from = start + 1;
        continue;
      }
      from = cursor.at + 6;
      // Keys of the same dictionary may stand on either side of "/Subtype", so the window reaches
      // 400 bytes both ways.
      size_t first = start < 400 ? 0 : start - 400;
      std::string_view window = bytes_.substr(first, start + 801 - first), found = jpegOf(from);
      if (found.empty() || filterOf(window) != "DCTDecode") continue;
      double w = declared(window, "/Width"), h = declared(window, "/Height");
      // The largest declared area wins, then the longer data: 640 x 480 beats 100 x 100 in either
      // order, while images without a size all count 0 and go by length.
      if (!best.empty() && (w * h < width * height || (w * h == width * height && found.size() <= best.size()))) continue;
      best = found;
      width = w;
      height = h;
    }
    return best;
  }

  // The first JPEG between the places.
  std::string_view jpeg(size_t from, size_t to) {
    size_t start = start_(from);
    if (start == NOWHERE || start + 3 > to) return {};
    size_t end = end_(start + 3);
    if (end == NOWHERE || end + 2 > to) return {};
    return bytes_.substr(start, end + 2 - start);
  }

 private:
  std::string_view jpegOf(size_t from) {
    // "endstream" contains "stream" as well, so a hit behind "end" is passed over. Without an
    // "endstream" the data may reach to the end of the bytes.
    size_t at = stream_(from);
    while (at != NOWHERE && at >= 3 && bytes_.substr(at - 3, 3) == "end") at = stream_(at + 1);
    if (at == NOWHERE) return {};
    at += 6;
    if (at < bytes_.size() && bytes_[at] == '\r') ++at;
    if (at < bytes_.size() && bytes_[at] == '\n') ++at;
    return jpeg(at, std::min(finish_(at), bytes_.size()));
  }

  // Must be declared before the finders, whose initializers read it.
  std::string_view bytes_;
  Next stream_{bytes_, "stream"}, finish_{bytes_, "endstream"}, start_{bytes_, "\xFF\xD8\xFF"}, end_{bytes_, "\xFF\xD9"};
};

}  // namespace

Result<PdfImage> PdfImage::extract(std::string_view bytes) {
  if (!bytes.starts_with("%PDF-")) return fail("not a pdf");
  PdfImage image;
  std::string_view found = Search(bytes).imageObjects(image.width, image.height);
  // A new `Search`, because the finders of the first have moved on and cannot go back to 0. Width
  // and height stay 0 here.
  if (found.empty()) found = Search(bytes).jpeg(0, bytes.size());
  if (found.empty()) return fail("no extractable image");
  image.data = found;
  return image;
}

}  // namespace touch

// Skins of the Delta format: "info.json" and its artwork in an archive. `DeltaSkin` reads one into a `Skin`, one page per orientation, and
// writes any skin as one.
#pragma once

#include "base/table.hpp"
#include "touch/touch_skin.hpp"

namespace touch {

struct DeltaSkin {
  static constexpr const char* INFO_NAME = "info.json";

  struct Found {
    std::string path, prefix;  // `prefix`: the folder below the root that holds everything, with "/"
  };
  static std::optional<Found> findInfo(host::Files& files, const std::string& root);

  struct Options {
    std::string prefix{};              // stands before every name of a picture
    std::vector<std::string> names{};  // the files beside the description: picture names take their spelling
    double targetWidth = 1080;
  };
  static Result<Skin> parse(std::string_view text, const Options& options);
  static bool needsConversion(const Skin& skin);  // a loaded skin whose artwork is in PDF files without an image in them
  static bool legacy(std::string_view fileName);  // of the older format, which is not supported

  struct Built {
    Ref<Table> info;
    std::vector<std::string> assets, warnings;
  };
  static Result<Built> build(const Skin& skin, const DeltaOptions& options);
  static std::string json(const Value& info);
};

}  // namespace touch

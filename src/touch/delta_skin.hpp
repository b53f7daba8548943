// Skins of the Delta format: "info.json" and its artwork in an archive. Reads one into our record, one page per
// orientation, and writes any skin as one.
#pragma once

#include "base/table.hpp"
#include "touch/touch_skin.hpp"

namespace touch {

struct DeltaSkin {
  static constexpr const char* INFO_NAME = "info.json";

  struct Found {
    std::string path, prefix;  // `prefix`: the folder below the root that all of it lies in, with "/"
  };
  static std::optional<Found> findInfo(host::Files& files, const std::string& root);

  struct Options {
    std::string prefix{};              // before every name of a picture
    std::vector<std::string> names{};  // what lies beside the description: pictures are named as they are there
    double targetWidth = 1080;
  };
  static Result<Skin> parse(std::string_view text, const Options& options);
  static bool needsConversion(const Skin& skin);  // a loaded skin whose art is in PDF files that gave nothing
  static bool legacy(std::string_view fileName);  // of the older format that nobody here reads

  struct Built {
    Ref<Table> info;
    std::vector<std::string> assets, warnings;
  };
  static Result<Built> build(const Skin& skin, const DeltaOptions& options);
  static std::string json(const Value& info);
};

}  // namespace touch

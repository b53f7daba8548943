// `Themes`: draws the background of a box in the warehouse: a colour with its pattern, or an exported stage.
#pragma once

#include <map>

#include "base/table.hpp"
#include "core/persistence_fs.hpp"
#include "host/graphics.hpp"

namespace box {

class Themes {
 public:
  static constexpr size_t MAX_IMAGES = 4;  // loaded at the same time

  explicit Themes(core::PersistenceFs& fs) : fs_(fs) {}
  void draw(host::Graphics& graphics, const Table& box, host::Rect area, float scale = 1);
  void forget(const std::string& path);  // call it when the file was changed or deleted
  void reset() {
    images_.clear();
    loaded_ = 0;
  }

 private:
  Ref<host::Image> wallpaper(host::Graphics& graphics, const std::string& path);

  core::PersistenceFs& fs_;
  std::map<std::string, Ref<host::Image>> images_;  // null: unreadable
  size_t loaded_ = 0;
};

}  // namespace box

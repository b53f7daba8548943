// `BoxStage`: the editor for one of the storage box's five stages. It works on a copy until the player saves.
#pragma once

#include "box/box_media.hpp"
#include "box/service.hpp"
#include "launcher/view.hpp"

namespace launcher {

struct LauncherContext;

class BoxStage {
 public:
  // `box`: its creatures can be placed on the stage, and the exported picture can become its wallpaper.
  BoxStage(LauncherContext& context, int slot, int box);

  void build(View& view);
  void back();  // asks first if there are unsaved changes
  std::string music() const { return std::string(stage_->get("music").text()); }
  bool closed = false;

 private:
  void spots(View& view);
  void pieceRows(Column& column, float height);
  void stageRows(Column& column, float height);
  void choice(Column& column, const char* id, const std::string& text, const char* field, std::span<const std::string_view> words,
              float height);
  Table* chosen();  // null: nothing is chosen
  Rect boxOf(const Value& piece) const;
  int count() const { return int(stage_->get("pieces").table()->length()); }
  void sceneryMenu();
  void addCreatureMenu();
  bool save();
  void useAsWallpaper();
  bool changed() const;

  LauncherContext& context_;
  box::Service& service_;
  box::BoxMedia& show_;
  const int slot_, box_;
  Ref<Table> stage_;
  std::string before_;
  Rect place_;
  int chosen_ = 0;  // from 1
};

}  // namespace launcher

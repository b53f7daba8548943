// `BoxSorter`: sorts the warehouse, or the PC of a save: all by one key, or by rules that send creatures into certain boxes. The player
// sees the result before anything moves.
#pragma once

#include "box/service.hpp"
#include "launcher/view.hpp"

namespace launcher {

struct LauncherContext;
struct Sheet;

class BoxSorter {
 public:
  BoxSorter(LauncherContext& context, box::Service& service, std::optional<box::BoxSource> save);
  void build(View& view);
  bool closed = false, moved = false;  // `moved`: creatures were moved

 private:
  void rules(Column& column, float height);
  void condition(Column& column, int rule, int number, float height);
  void addCondition(int rule);
  void setValue(int rule, int number);
  void choice(Column& column, const std::string& id, const std::string& text, const std::string& value, std::function<void(int by)> step,
              float height);
  void presets();
  void preview();
  int boxes() const;
  Ref<Table> asked() const;  // the configuration, without unfinished rules if it does not sort by rules
  Table& rule(int number) { return *config_->get("rules")[number].table(); }

  LauncherContext& context_;
  box::Service& service_;
  const std::optional<box::BoxSource> save_;
  bool inSave_ = false;
  Ref<Table> config_;
};

}  // namespace launcher

// `OptionsMenu`: the settings, in pages. Rows that every game shares come from `core::OptionRows`; this screen adds those of its
// generation, the button bindings and the options of mods.
#pragma once

#include "core/option_rows.hpp"
#include "gen1/screens/screen.hpp"
#include "render/key_capture.hpp"

namespace gen1 {

struct OptionsMenu : Screen {
  explicit OptionsMenu(Game& game);
  void exit() override;
  void update(double) override;
  bool onKeyPressed(std::string_view key) override { return bindings_.keyPressed(key); }
  bool onKeyReleased(std::string_view key) override { return bindings_.keyReleased(key); }

 private:
  struct Row {
    std::string title;
    std::function<std::string()> value;
    std::function<void(int direction)> change{};
    std::function<void()> choose{};  // what A does; without it A changes the value, too
  };
  struct Page {
    std::string title;
    std::vector<Row> rows;
  };

  void paint() override;
  Page& page(std::string_view title);
  void addOption(std::string_view page, std::string_view option, std::string_view title);
  void addPipelines();
  void addBindings();
  void addMods();
  void addModOption(const std::string& mod, const Value& row);
  void act();  // what A does on the row under the cursor
  void turn(int direction);
  void changed();

  core::OptionRows options_;
  std::vector<Page> pages_;
  size_t page_ = 0;
  int row_ = 0, top_ = 1;  // row 0 is the page's title
  bool changed_ = false;
  render::KeyCapture bindings_;
};

}  // namespace gen1

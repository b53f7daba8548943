// `SkinStudio`: the editor for touch skins, which shows them as the game will. It works on a copy until the player saves.
#pragma once

#include "launcher/editor.hpp"
#include "touch/touch_skin.hpp"

namespace launcher {

struct SkinStudio final : Editor {
  struct Links {
    touch::TouchSkin& skins;
    std::function<void()> onClose;
    std::function<void(const std::string& edition)> onPlay{};  // empty: skins cannot be tried out
    std::function<FilePick(const std::string& prompt, const FileKind& kind)> pickFile{};
    std::string gameTypePrefix{};  // needed to export Delta skins
    std::string padNavigation{};
  };
  static bool available(host::System& system, host::Files& files);

  // `skin`: an id from the library; empty: a new one.
  SkinStudio(const LauncherServices& services, const std::string& edition, const std::string& skin, Links links);
  void unload() override;
  void handle(const host::Event& event) override;

 private:
  // A single control, or the eight controls of a directional pad with their art, which move together.
  struct Item {
    size_t first = 0, count = 1, lead = 0;  // `lead`: the control with the bindings
  };
  enum class Chosen : uint8_t { Page, Screen, Control };

  void build(View& view) override;
  void back() override;
  bool step(double dt) override;

  // --- skin_studio.cpp
  touch::SkinPage& page() { return skin_->pages[size_t(skins_.pageIndex) - 1]; }
  std::vector<Item> items();
  void choosePage(size_t index);
  void chooseItem(size_t item);
  bool changed() const;
  bool save();
  void exportMenu();
  void exported(const Result<touch::ExportedSkin>& done);
  void tryIt();
  void saveAndPlay();
  void close() { leave = links_.onClose; }
  void useImage(std::string path);  // for the chosen control or page
  void imageMenu(bool pressed);
  void pickImage();
  void addImage(const std::string& file);

  // --- skin_studio_page.cpp: the preview
  void canvas(View& view, Rect area);
  void spot(View& view, const std::string& id, const touch::SkinBox& box, std::function<void(double x, double y)> moveTo);
  void handles(View& view);
  std::optional<touch::SkinBox> chosenBox();  // relative to the page
  void place(touch::SkinBox box);
  Rect shown(const touch::SkinBox& box);  // from page coordinates to drawing units

  // --- skin_studio_panels.cpp
  std::string bindingText(std::string_view spec) const;
  void rename();
  void leftPanel(View& view, Rect area);
  void rightPanel(View& view, Rect area);
  void pagePanel(Column& column);
  void screenPanel(Column& column);
  void controlPanel(Column& column);
  void pageMenu();
  void itemMenu();
  void addControls(std::vector<touch::SkinControl> controls);
  std::pair<double, double> squareSize(double part);
  void addButton();
  void addPad();
  void setDefaultArt(touch::SkinControl& control, std::string_view art);
  void bindMenu();
  void number(Column& column, const std::string& id, const std::string& text, double value, double step, double least,
              const std::function<void(double value)>& set);
  void choice(Column& column, const std::string& id, const std::string& text, const std::string& value, std::function<void(int by)> step);

  const Links links_;
  touch::TouchSkin& skins_;
  const std::string edition_;
  std::shared_ptr<touch::Skin> skin_;
  touch::Skin before_;   // as last saved
  std::string problem_;  // why the skin cannot be opened
  Chosen chosen_ = Chosen::Page;
  size_t item_ = 0;
  bool pressedImage_ = false, capturing_ = false, kept_ = false;
  bool details_ = false;    // in a small window: shows the chosen item instead of the list
  touch::SkinBox surface_;  // the simulated display, in drawing units
  std::string carriedBefore_;
  FilePick pick_;
};

}  // namespace launcher

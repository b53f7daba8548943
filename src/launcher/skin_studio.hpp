// `SkinStudio`: touch skins are made and changed here, as the game will show them. All of it works on a copy until it is saved.
#pragma once

#include "launcher/editor.hpp"
#include "touch/touch_skin.hpp"

namespace launcher {

struct SkinStudio final : Editor {
  struct Links {
    touch::TouchSkin& skins;
    std::function<void()> onClose;
    std::function<void(const std::string& edition)> onPlay{};  // none: nothing can be tried
    std::function<FilePick(const std::string& prompt, const FileKind& kind)> pickFile{};
    std::string gameTypePrefix{};  // without it no Delta skin can be written
    std::string padNavigation{};
  };
  static bool available(host::System& system, host::Files& files);

  // `skin`: from the library; empty: a new one.
  SkinStudio(const LauncherServices& services, const std::string& edition, const std::string& skin, Links links);
  void unload() override;
  void handle(const host::Event& event) override;

 private:
  // A control, or the eight of a directional area with the art below them: they stand and move as one.
  struct Item {
    size_t first = 0, count = 1, lead = 0;  // `lead`: what it binds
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
  void useImage(std::string path);  // on what is chosen
  void imageMenu(bool pressed);
  void pickImage();
  void addImage(const std::string& file);

  // --- skin_studio_page.cpp: the middle
  void canvas(View& view, Rect area);
  void spot(View& view, const std::string& id, const touch::SkinBox& box, std::function<void(double x, double y)> moveTo);
  void handles(View& view);
  std::optional<touch::SkinBox> chosenBox();  // as parts of the page
  void place(touch::SkinBox box);
  Rect shown(const touch::SkinBox& box);  // of the page, in units of the drawing

  // --- skin_studio_panels.cpp
  std::string meaning(std::string_view spec) const;
  void rename();
  void leftPanel(View& view, Rect area);
  void rightPanel(View& view, Rect area);
  void pagePanel(Column& column);
  void screenPanel(Column& column);
  void controlPanel(Column& column);
  void pageMenu();
  void itemMenu();
  void addControls(std::vector<touch::SkinControl> controls);
  std::pair<double, double> even(double part);
  void addButton();
  void addPad();
  void dress(touch::SkinControl& control, std::string_view art);
  void bindMenu();
  void number(Column& column, const std::string& id, const std::string& text, double value, double step, double least,
              const std::function<void(double value)>& set);
  void choice(Column& column, const std::string& id, const std::string& text, const std::string& value, std::function<void(int by)> step);

  const Links links_;
  touch::TouchSkin& skins_;
  const std::string edition_;
  std::shared_ptr<touch::Skin> skin_;
  touch::Skin before_;   // as it was stored
  std::string problem_;  // why it could not be opened
  Chosen chosen_ = Chosen::Page;
  size_t item_ = 0;
  bool pressedImage_ = false, capturing_ = false, kept_ = false;
  bool details_ = false;    // a small window shows what is chosen, not the list
  touch::SkinBox surface_;  // the display it is laid out on, in units of the drawing
  std::string carriedBefore_;
  FilePick pick_;
};

}  // namespace launcher

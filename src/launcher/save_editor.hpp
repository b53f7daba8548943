// `SaveEditor`: edits a save while no game runs. It works on a copy of the record, and leaves everything unchanged that no page shows.
#pragma once

#include "box/catalog.hpp"
#include "box/saved_creatures.hpp"
#include "launcher/editor.hpp"
#include "save/save_data.hpp"

namespace launcher {

struct SaveEditor final : Editor {
  struct Links {
    box::Catalog& catalog;
    std::function<void()> onClose;
    std::string padNavigation{};
    std::string file{};  // a save outside the slots; empty: the slot's file
  };
  // `slot` empty: the edition's active one.
  SaveEditor(const LauncherServices& services, const std::string& edition, const std::string& slot, Links links);
  void handle(const host::Event& event) override;
  bool mayClose() override;

 private:
  enum class Page { Player, Party, Boxes, Bag, Dex, Flags };
  using Options = std::vector<std::pair<Value, std::string>>;

  void build(View& view) override;
  void back() override;
  void turnPage(int by) override;

  // --- save_editor.cpp: the file, and the frame around the pages
  void open();
  save::StagedFile file() { return {inFolder_ ? static_cast<core::PersistenceFs&>(services.core.persistence) : hostPaths_, path_}; }
  void validate();
  std::string problemWith(const save::StagedFile::Reading& file);
  bool changed() const;
  void save(std::function<void()> then);
  void write(std::function<void()> then);
  void go(Page page);
  void edited() { ui.changed(); }
  void playerPage(Column& column);
  void heal();

  // --- save_editor_rows.cpp: input fields, and pages made of them
  void number(Column& column, const std::string& id, const std::string& text, int value, int low, int high, std::function<void(int)> set);
  void word(Column& column, const std::string& id, const std::string& text, const std::string& value,
            std::function<void(const std::string&)> set);
  void flag(Column& column, const std::string& id, const std::string& text, bool on, std::function<void(bool)> set);
  void pick(Column& column, const std::string& id, const std::string& text, const Value& now, const Options& options,
            std::function<void(const Value&)> set);
  void choose(const std::string& title, const Options& options, const Value& now, std::function<void(const Value&)> set);
  void searchRow(Column& column);
  bool matchesSearch(const std::string& name) const;
  void bagPage(Column& column);
  void setItem(const Value& item, int count);
  void dexPage(Column& column);
  void setSeen(const Value& species, int state);  // 0 no, 1 seen, 2 caught
  int seen(const Value& species) const;
  void flagsPage(Column& column);
  const std::vector<std::string>& flagNames();
  float rowHeight() const { return ui.layout.small() ? 28 : 42; }

  // --- save_editor_creature.cpp
  void listPage(View& view, Rect area);
  void creatureForm(Column& column);
  void genes(Column& column, Table& dez);
  void natures(Column& column, Table& dez);
  void moves(Column& column, Table& dez);
  void owner(Column& column, Table& dez);
  void updateStats();  // updates the chosen creature's stats
  void setLevel(int level);
  void setExperience(int experience);
  void changeLooks(std::optional<int> nature, std::optional<bool> shiny, std::string_view gender);
  void creatureMenu(box::PcRef place);
  void remove(box::PcRef place);
  void add(const Value& dez);
  Ref<Table> createCreature();
  Table* creature();  // the chosen one; null: none
  Options species() const;
  Options items() const;  // by name

  const Links links_;
  const core::Edition& edition_;
  const box::CatalogData& data_;
  save::Scope scope_;
  std::string slot_, path_;
  bool inFolder_ = true;  // false: the file was dropped here from any folder
  core::HostPaths hostPaths_;
  std::string text_;     // the file's text as it was read
  std::string before_;   // the record when it was opened, to detect changes
  Ref<Table> record_;    // null: the save cannot be opened
  std::string problem_;  // why it cannot be opened, or only be read
  bool readOnly_ = false;
  Page page_ = Page::Player;
  int box_ = 1;
  std::optional<box::PcRef> chosen_;
  std::string search_, told_;
  std::vector<std::string> flagNames_;  // of generations 1 and 2, read on first use
};

}  // namespace launcher

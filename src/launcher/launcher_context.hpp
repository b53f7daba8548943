// `LauncherContext`: the state that all pages of the launcher share, and the functions that build each page.
#pragma once

#include "import/importer.hpp"
#include "launcher/cached_page.hpp"
#include "launcher/imports.hpp"
#include "launcher/launcher.hpp"
#include "launcher/mod_fetch.hpp"
#include "launcher/shelf.hpp"
#include "launcher/ui.hpp"
#include "mods/installed.hpp"

namespace launcher {

class BoxPage;
class OnlinePage;

struct LauncherContext {
  LauncherContext(const LauncherServices& services, LauncherLinks links, Launcher::Play play, const Value& shell);
  ~LauncherContext();

  LauncherServices services;
  LauncherLinks links;
  Launcher::Play startGame;
  core::Strings S;  // English, unless a translation is loaded for the launcher
  Paint paint;
  CardArt art;
  Ui ui;
  Shelf shelf;
  Imports imports;
  Ref<Table> options;  // as stored

  std::string screen;
  std::string notice;
  UpdateNews updateNews;  // as the page shows them
  Ref<Table> saveNotice = table();
  std::function<void()> leave;  // called at the end of an update, for example to start a game
  Value boot;                   // what the shell asked to start

  std::vector<import::Importer::Found> inbox;
  std::vector<mods::InstalledMod> modList;
  Value modReport;                      // messages of the mods in the last game
  std::string scopeEdition, scopeCart;  // whose switches the mods page shows; empty: those for all games
  std::unique_ptr<ModFetch> fetch;

  std::vector<std::string> dropped;    // dropped files, handled in the next update
  std::unique_ptr<BoxPage> box;        // null: no storage box
  std::unique_ptr<OnlinePage> online;  // null: no online play

  bool update(double dt, bool pressed);  // true: the page has changed
  void draw(const std::string& capturePath);
  void fit();  // adapts the layout to the window

  // --- for all pages
  void openPage(std::string_view page);
  void say(std::string text) {
    notice = std::move(text);
    ui.changed();
  }
  void showError(std::string_view message) { say(sentence(message)); }  // for error messages from other modules
  void showSaveNotice(const Card& card, bool ok, std::string_view message);
  bool store(const Table& changes);  // saves some options immediately
  bool store(std::string_view key, const Value& value) { return store(*table({{key, value}})); }
  void reload();  // reads options and saves again
  void pick(const std::string& prompt, const FileKind& kind, std::function<void(const std::string& path)> then);
  void openFolder(const std::string& path);  // a path relative to the save folder
  void openHostFolder(const std::string& path);
  static std::string sentence(std::string_view message);  // adds a capital and a full stop

  // --- shelf
  void gamesPage(View& view);
  void press(size_t card);  // a press on a card chooses it; the chosen one has the Play button
  void start(Card& card);
  void play(const Card& card);
  void newGame(Card& card);
  void cardMenu();
  void startRequested();  // starts `boot`
  Rect cardBox(size_t card) const;
  Color accent() const;

  // --- adding files
  void inboxPage(View& view);
  void readInbox();
  void chooseImage();
  void addFile(const std::string& path);  // any kind of file
  void importStale();
  std::vector<std::string> reimporting;  // images that are imported again after an update

  // --- mods
  void modsPage(View& view);
  void readMods();
  void markMissing();  // updates what carts lack
  Ref<Table> installedRows() const;
  Ref<Table> modsFor(const std::string& edition);  // for carts and reports: with digests, which are slow to compute
  Ref<Table> modsForCart(const std::string& edition);
  std::string modsIn(const core::Edition& edition) const;
  void addMod(std::string archive);

  // --- carts
  void makeCart();
  void showCart(const std::string& id);
  void shareCart(const std::string& id);
  void getMods();

  // --- touch skins
  void skinRow(Column& column, float height);
  void skinMenu();
  void addSkin(const std::string& path);

  // --- other pages
  void boxPage(View& view);
  void onlinePage(View& view);
  void optionsPage(View& view);
  void aboutPage(View& view);

 private:
  struct CardFacts;
  CardFacts factsOf(Card& card);
  void secondRow(View& view, const Card& card, Rect area);
  void saveRow(Column& column, const Card& card, const SaveRow& row, bool playable);
  void saveMenu(const std::string& slot);
  void afterSaves(const Result<>& done);

  void added(const std::string& edition, const std::string& path);
  void cancelImport();
  void addArchive(const std::string& path);
  void addSaveFile(const std::string& path);

  void modRow(Column& column, const mods::InstalledMod& mod);
  std::string lastFailure(const std::string& mod) const;
  std::string lastGameLog(const std::string& mod) const;
  bool runsIn(const mods::InstalledMod& mod, const core::Edition& edition) const;
  void pinRow(Column& column, const Table& cart, const Value& pin);
  void modMenu(const mods::InstalledMod& mod);
  void moveMod(const std::string& id, int by);
  void stepScope(int direction);
  std::vector<const mods::InstalledMod*> sortedMods() const;
  bool storeMods(const Table& record);
  void changeMods(const std::function<void(Table& options)>& change);
  void chooseMod();
  std::vector<Value> setups() const;
  void storeSetups(const std::vector<Value>& rows, const std::string& active);
  void useSetup(const Value& setup);
  void stepSetup(int direction);
  void setupMenu();

  void openDraft(const std::function<void(Sheet& sheet)>& rows, const std::function<Result<>()>& make);
  Result<> buildCart(const Ref<Table>& identity, const std::string& label);
  bool stepFetch();

  std::string chosenSkin() const;
  std::string skinName();  // of the chosen skin
  void useSkin(const std::string& id);
  void editSkin(const std::string& id);  // empty: creates a new one
  void skinActions(const std::string& id, const std::string& name, bool own);

  void report();
  std::string folderOfSaves() const;
  void frame(View& view);  // tabs, notice and key hints
  void stepPick();
  void updateModules(bool pressed);
  void drawPage();

  FilePick pick_;
  std::function<void(const std::string& path)> picked_;
  std::pair<std::string, std::string> skinNamed_;  // cached id and name
  std::string fetchProblem_;
  Value shownSaveNotice_;  // the save notice currently shown
  int updates_ = 0;
  CachedPage page_;
  double idle_ = 0, shine_ = 0;  // `idle_`: seconds without input; `shine_`: time of the chosen card's finish
};

}  // namespace launcher

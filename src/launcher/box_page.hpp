// `BoxPage`: the page of the storage box, where creatures of all games are kept. The warehouse is on the left and one save on the right;
// small and upright displays show one of the two. A press picks a creature up; the next press, or releasing the pointer, puts it down.
#pragma once

#include "box/box_media.hpp"
#include "box/service.hpp"
#include "box/trainer_id_sync.hpp"
#include "launcher/box_sorter.hpp"
#include "launcher/box_stage.hpp"
#include "launcher/view.hpp"

namespace launcher {

struct LauncherContext;
struct Sheet;

class BoxPage {
 public:
  explicit BoxPage(LauncherContext& context);
  ~BoxPage();

  void enter();
  void leave();  // also stops all sounds
  void build(View& view);
  bool carrying() const { return !held_.empty(); }
  bool back();             // true: there was something to cancel
  bool update(double dt);  // once a frame; true: the picture has changed
  void savesChanged() { stale_ = true; }
  bool empty() const { return !box::Store::count(service_.state()); }  // a memory card can only be imported into an empty warehouse
  void readCard(const std::string& path);

 private:
  struct Place {
    enum Side : uint8_t { Store, Party, Pc } side = Store;
    int box = 0, slot = 0;  // from 1; `box` is 0 for a party
    bool operator==(const Place&) const = default;
    box::BoxRef ref() const { return {box, slot}; }
    box::PcRef pcRef() const { return {side == Party, box, slot}; }
  };
  using Places = std::vector<Place>;
  struct Seat {
    Place place;
    Rect box;
    Value entry;
  };

  // --- box_page.cpp: reading saves
  void readSaves();
  void readSave();
  void listSave();  // lists its party and open box as entries
  bool hasSave() const { return source_ < sources_.size(); }
  const box::BoxSource& source() const { return sources_[source_]; }
  Value at(const Place& place) const;
  int generation() const { return hasSave() ? source().generation() : 1; }
  void stepBox(int by);
  void stepPc(int by);
  void stepSave(int by);

  // --- box_page_draw.cpp
  void problemPage(View& view);
  void warehouse(View& view, Rect area);
  void save(View& view, Rect area);
  void header(View& view, Rect area, const std::string& id, const std::string& text, std::function<void(int by)> step,
              std::function<void()> press);
  void grid(View& view, Place::Side side, int box, int count, int columns, Rect area);
  void detailsPanel(View& view, Rect area);  // details of the creature in focus, and what can be done with it
  void summaryPage(View& view);
  void drawSeat(Paint& paint, const Seat& seat) const;
  void drawCreature(Paint& paint, const Value& entry, Rect box, float alpha = 1) const;
  const Seat* seatAt(float x, float y) const;
  const Seat* focused() const;
  std::string summaryLine(const Value& entry) const;

  // --- box_moves.cpp: moving creatures
  void choose(const Place& place);
  void put(const Places& from, const Place& to);
  void deposit(const Places& from, const Place& to, bool repair);
  void withdraw(const Places& from, const Place& to, bool repair, const box::Migration::Moves& moves);
  bool needsRepair(const std::vector<box::Service::AuditRow>& rows, std::function<void()> then);
  void finished(const Result<>& done, bool saveToo = false);

  // --- box_tools.cpp
  // Converts creatures to another generation, after the player has seen what is kept and what is lost.
  void confirmConversion(const std::vector<box::BoxRef>& refs, const std::string& edition, const box::Migration::Moves& moves,
                         std::function<void(const box::Migration::Preview& agreed)> then);
  void notesOf(Sheet& sheet, const box::Migration::Preview& preview);
  void natures(int experience);
  void convertMenu(const Place& place);
  void earlierFormsMenu(const Place& place);
  void itemMenu(const Place& place, bool ball);
  void itemsPage(View& view);
  void search();
  void sortMenu();
  void collection();
  void cardMenu();
  void ticketMenu();
  void soundMenu();

  // --- box_sheets.cpp
  void creatureMenu(const Place& place);
  void summaryOf(const Value& entry);
  void boxMenu();
  void saveMenu();
  void pageMenu();
  void labelsForm(const Place& place);
  void themeMenu();
  void teams();
  void teamMenu(int team);
  void stageMenu();
  void giftEgg();
  void unifyTrainers();  // gives all saves the same trainer
  void stepSync();

  LauncherContext& context_;
  box::Service& service_;
  box::BoxMedia& show_;
  std::string problem_;  // why the box cannot be opened
  bool stale_ = true;    // the saves must be read again
  std::vector<box::BoxSource> sources_;
  size_t source_ = 0;
  std::optional<box::OpenSave> save_;
  std::string refusal_;  // why the save cannot be shown
  std::vector<Value> party_, pc_;
  int box_ = 1, pcBox_ = 1;
  bool saveSide_ = false;  // which side is shown, where only one fits

  std::vector<Seat> seats_;
  Places held_, marked_;  // `held_`: picked up; `marked_`: selected to be moved together
  bool selecting_ = false;
  struct Dragged {
    Place place;
    float x, y;
  };
  std::optional<Dragged> dragged_;
  std::unique_ptr<box::TrainerIdSync> sync_;
  Value summaryEntry_;                 // the entry whose summary is open
  std::unique_ptr<BoxStage> stage_;    // the open stage editor
  std::unique_ptr<BoxSorter> sorter_;  // the open sorting page
  bool showsItems_ = false;            // shows bag and locker instead of the boxes
  std::string query_;
  std::unique_ptr<box::Animation> moving_;
};

}  // namespace launcher

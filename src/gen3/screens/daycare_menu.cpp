// The daycare's menus: which creature of the party may stay there, and which one is taken back.
#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Answers the place of the chosen creature; nothing when the player goes back. The calling script then names the price and takes the money.
struct DaycareMenu final : TalkPage {
  // Takes down the guests once, with the level and price that go with their steps; empty places
  // are left out. Without a field the list stays empty, and only CANCEL can be chosen.
  DaycareMenu(Game& game, std::string_view id, const Value& options) : TalkPage(game, id, options, Kind::Box) {
    Field* field = Field::of(game);
    if (!field) return;
    Daycare& daycare = *field->daycare;
    const Ref<Table> record = daycare.state();
    for (int place = 1; place <= Daycare::DAYCARE_DEZ_COUNT; ++place) {
      const Ref<Creature> dez = daycare.dez(record, place);
      if (!dez || !dez->species) continue;
      const int steps = record->get("steps")[place].whole();
      guests_.push_back(
          {place, dez, daycare.nickname(dez.get()), daycare.levelAfterSteps(dez.get(), steps), daycare.cost(dez.get(), steps)});
    }
  }

  void idle() override {
    const std::string_view way = direction.step(*game.input);
    // The row after the guests is CANCEL, so there is one row even when nobody stays. Up adds rows
    // - 1 instead of taking 1 off, which keeps the remainder from going negative: with three rows,
    // 0 goes to 2.
    const int rows = int(guests_.size()) + 1;
    if (way == "up" || way == "down") {
      row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows;
      ui.play("SE_SELECT");
    }
    const bool takes = pressed("a");
    if (!takes && !pressed("b")) return;
    ui.play("SE_SELECT");
    if (!takes || row_ == rows - 1) return finish("onDone");
    // The party has no gaps, so somebody in its last place means that it is full.
    if (Party::at(*game.session, Party::SIZE, game.kivvet))
      return begin([this](Talk& talk) { talk.refuse(game.strings("Your party is full.")); });
    // A row is not a place: if only place 2 is taken, its guest is in row 0 and the answer is 2.
    finish("onDone", guests_[size_t(row_)].place);
  }

  void paint() override {
    const DezDraw draw{game, ui};
    if (guests_.empty()) {
      box({14, 0, 16, 5});
      draw.small(game.strings.lookup("Nobody stays here."), 120, 7);
      draw.fill(Tints::LIT, {117, 19, 118, 13}, 3);
      ui.window.cursorPx(118, 17);
      return draw.small(game.strings.lookup("CANCEL"), 128, 20);
    }
    box({3, 0, 27, 4 + 4 * int(guests_.size())});
    float y = 8;
    // Makes one round more than there are guests, for CANCEL. With two guests the rows begin at 8
    // and 40, and CANCEL at 72.
    for (int i = 0; i <= int(guests_.size()); ++i, y += 32) {
      const bool cancel = i == int(guests_.size());
      if (i == row_) {
        draw.fill(Tints::LIT, {29, y, 206, cancel ? 14.f : 30.f}, 3);
        ui.window.cursorPx(31, cancel ? y - 2 : y + 6);
      }
      if (cancel) return draw.small(game.strings.lookup("CANCEL"), 78, y + 2);
      const Guest& guest = guests_[size_t(i)];
      draw.icon(*guest.dez, 40, y - 2);
      draw.smallFitted(guest.name, 78, y + 4, 84);
      draw.level(*guest.dez, 78, y + 16, guest.level);
      draw.row("COST", std::to_string(guest.cost), 166, 231, y + 10);
    }
  }

 private:
  struct Guest {
    int place;
    Ref<Creature> dez;
    std::string name;
    int level, cost;
  };
  std::vector<Guest> guests_;
  int row_ = 0;
};

// The party, to choose a creature that stays at the daycare, but no egg. One that can fight must remain with the player.
struct DaycareParty final : TalkPage {
  DaycareParty(Game& game, const Value& options) : TalkPage(game, "daycare_party", options, Kind::Box) {}

  void idle() override {
    // The first idle step opens the party menu in a talk, which sets over_ at its end. The next
    // one hands the choice to the caller, whatever the menu answered.
    if (over_) return finish("onDone", chosen_);
    begin([this](Talk& talk) {
      const Value refusal = function(whileAlive(*this, [this](Args a) { return Results(refuse(argument(a, 0).whole())); }));
      chosen_ = talk.open("party_menu", table({{"mode", "pick"}, {"prompt", game.strings("Who shall stay here?")}, {"validate", refusal}}),
                          "onSelect");
      over_ = true;
    });
  }
  void paint() override {}

 private:
  // An empty value accepts the creature, a text says why it can't stay. Without a field the answer
  // is a refusal, too.
  Value refuse(int place) const {
    const Ref<Creature> dez = Party::at(*game.session, place, game.kivvet);
    if (dez && dez->egg()) return game.strings("An egg can't do that.");
    const Field* field = Field::of(game);
    return field && field->daycare->canSpare(place) ? Value() : game.strings("Nobody would be left to look after you.");
  }
  Value chosen_;
  bool over_ = false;
};

}  // namespace

void addDaycareMenu(Game& game) {
  // One page serves both menu ids, so its constructor takes the id instead of naming it.
  add<DaycareMenu>(game, "daycare_menu");
  add<DaycareMenu>(game, "daycare_level_menu");
  add<DaycareParty>(game, "daycare_party");
}

}  // namespace gen3

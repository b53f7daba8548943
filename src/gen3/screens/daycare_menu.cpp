// The couple's book: who of the party may stay, and who of the guests comes along again.
#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Choosing one answers its place; going back answers nothing. Whoever asked says what it costs before it takes the money.
struct DaycareMenu final : TalkPage {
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
    const int rows = int(guests_.size()) + 1;
    if (way == "up" || way == "down") row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows, ui.play("SE_SELECT");
    const bool takes = pressed("a");
    if (!takes && !pressed("b")) return;
    ui.play("SE_SELECT");
    if (!takes || row_ == rows - 1) return finish("onDone");
    if (Party::at(*game.session, Party::SIZE, game.kivvet))
      return begin([this](Talk& talk) { talk.say(game.strings("Your party is full.")); });
    finish("onDone", guests_[size_t(row_)].place);
  }

  void paint() override {
    const DezDraw draw{game, ui};
    box({4, 1, 26, 4 + 3 * int(guests_.size())});
    float y = 16;
    for (const Guest& guest : guests_) {
      draw.icon(*guest.dez, 46, y - 8);
      draw.small(guest.name, 80, y);
      draw.gender(*guest.dez, 146, y);
      draw.small(game.strings("Lv%d", guest.level), 156, y);
      draw.smallRight(std::to_string(guest.cost), 230, y);
      y += 24;
    }
    draw.small(game.strings.lookup("CANCEL"), 80, y - 2);
    ui.window.cursorPx(70, 13 + 24 * float(row_));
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

// The party, with the rule that somebody able to fight must stay with the player.
struct DaycareParty final : TalkPage {
  DaycareParty(Game& game, const Value& options) : TalkPage(game, "daycare_party", options, Kind::Box) {}

  void idle() override {
    if (over_) return finish("onDone", chosen_);
    begin([this](Talk& talk) {
      const Value refusal = function([this](Args a) { return Results(refuse(argument(a, 0).whole())); });
      chosen_ = talk.open("party_menu", table({{"mode", "pick"}, {"validate", refusal}}), "onSelect");
      over_ = true;
    });
  }
  void paint() override {}

 private:
  Value refuse(int place) const {
    for (int other = 1; other <= Party::SIZE; ++other)
      if (const Ref<Creature> dez = Party::at(*game.session, other, game.kivvet); other != place && dez && !dez->egg() && dez->hpLeft() > 0)
        return {};
    return game.strings("Nobody would be left to look after you.");
  }
  Value chosen_;
  bool over_ = false;
};

}  // namespace

void addDaycareMenu(Game& game) {
  add<DaycareMenu>(game, "daycare_menu");
  add<DaycareMenu>(game, "daycare_level_menu");
  add<DaycareParty>(game, "daycare_party");
}

}  // namespace gen3

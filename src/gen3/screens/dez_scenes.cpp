// What happens to creatures, and is worth a page of its own: growing, changing, hatching, learning again, leaving for others.
#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/learn_move.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

void cry(Game& game, int species) {
  if (game.audio) game.audio->playCry(species);
}

// Lends somebody's voice to whoever teaches, and waits until it is over.
bool teach(Talk& talk, const Ref<Creature>& dez, FunctionRef<void(LearnMove::Options)> start) {
  Game& game = talk.game;
  auto over = std::make_shared<std::optional<bool>>();
  start({.pushMsg = [&game](std::string_view text, std::function<void()> read) { game.messageBox->show(text, {.done = std::move(read)}); },
         .askYesNo = [&game](std::string_view prompt, std::function<void(bool)> answer) { askPlayer(game, prompt, std::move(answer)); },
         .askForget =
             [&game, dez](const std::vector<std::string>&, std::function<void(int)> chosen) {
               auto how = table({{"party", list({Value(dez)})}, {"slot", 1}, {"mode", "forget"}});
               how->set("onSelect", function([chosen](Args a) { return chosen(argument(a, 0).whole(0) - 1), Results(); }));
               if (!game.screens.push(game, "summary_menu", how)) chosen(-1);
             },
         .onDone = [over](bool learned) { *over = learned; }});
  talk.until([&] { return over->has_value(); });
  return **over;
}

// --- stronger than before

struct StatGrowth final : Screen {
  StatGrowth(Game& game, const Value& options) : Screen(game, "stat_growth", options, Kind::Box) {}
  void step() override {
    if (!pressed("a") && !pressed("b")) return;
    ui.play("SE_SELECT");
    if (shown_++) finish("done");
  }
  void paint() override {
    static constexpr std::pair<const char*, std::string_view> ROWS[] = {{"maxHp", "HP"},       {"atk", "ATTACK"},      {"def", "DEFENCE"},
                                                                        {"spa", "SP. ATTACK"}, {"spd", "SP. DEFENCE"}, {"spe", "SPEED"}};
    const DezDraw draw{game, ui};
    box({16, 2, 14, 12});
    float y = 24;
    for (const auto& [key, label] : ROWS) {
      const int now = options["new"][key].whole(), before = options["old"][key].whole();
      draw.small(game.strings.lookup(label), 136, y);
      draw.smallRight(shown_ ? std::to_string(now) : *format("+%d", now - before), 232, y);
      y += 13;
    }
  }

 private:
  int shown_ = 0;
};

// --- somebody else

struct EvolutionScene final : TalkPage {
  EvolutionScene(Game& game, const Value& options)
      : TalkPage(game, "evolution_scene", options, Kind::Page),
        dez_(Ref<Creature>(options["dez"].as<Creature>())),
        target_(options["target"].whole()),
        before_(dez_ ? dez_->species : 0) {}

  void idle() override {
    if (over_ || !dez_) return finish("onDone", changed_);
    begin([this](Talk& talk) { play(talk); });
  }

  void play(Talk& talk) {
    static constexpr int STEPS = 240;
    const std::string name = game.kivvet->displayDezName(*dez_);
    if (game.texts.has("gText_KvvtIsEvolving")) talk.say(game.texts.box("gText_KvvtIsEvolving", {.stringVars = {name}}));
    cry(game, before_);
    bool stopped = false;
    for (clock_ = 1; clock_ <= STEPS && !stopped; ++clock_) {
      talk.pause(1);
      stopped = options["canStop"].truthy() && game.input->isDown("b");
    }
    clock_ = 0;
    if (stopped) {
      talk.say(game.strings("Oh? %s stopped changing.", name));
    } else {
      changed_ = Evolution(game).apply(dez_, target_, options["via"].text("level"));
      cry(game, target_);
      if (game.audio) game.audio->playFanfare("MUS_EVOLVED");
      const std::string now = game.kivvet->name(target_).value_or("?");
      talk.say(game.texts.has("gText_CongratsKvvtEvolved") ? game.texts.box("gText_CongratsKvvtEvolved", {.stringVars = {name, now}})
                                                           : game.strings("%s is %s now!", name, now));
      teach(talk, dez_, [&](LearnMove::Options how) { game.learnMove->beginQueue(dez_, std::array{dez_->level}, std::move(how)); });
    }
    if (game.audio) game.audio->restoreMapSong();
    over_ = true;
  }

  // The two shapes take turns, ever faster, until one stays.
  void paint() override {
    const DezDraw draw{game, ui};
    ui.graphics->setColor({.1f, .12f, .2f, 1});
    ui.graphics->rectangle(true, {0, 0, 240, 160});
    ui.graphics->setColor({});
    if (!clock_) return draw.front(changed_ ? target_ : before_, 88, 30);
    const int pace = std::max(2, 32 - clock_ / 8);
    ui.graphics->setColor({1, 1, 1, .12f + .5f * float(clock_) / 240});
    ui.graphics->ellipse(true, 120, 62, 30 + float(clock_ % 16), 30 + float(clock_ % 16));
    ui.graphics->setColor({});
    draw.front(clock_ / pace % 2 ? target_ : before_, 88, 30, true);
  }

 private:
  const Ref<Creature> dez_;
  const int target_, before_;
  int clock_ = 0;
  bool changed_ = false, over_ = false;
};

// --- out of the shell

struct EggHatch final : TalkPage {
  EggHatch(Game& game, const Value& options)
      : TalkPage(game, "egg_hatch", options, Kind::Page), dez_(Party::at(*game.session, options["slot"].whole(1), game.kivvet)) {}

  void idle() override {
    if (over_ || !dez_) return finish("onDone");
    begin([this](Talk& talk) {
      talk.say(game.strings("Oh?"));
      for (clock_ = 1; clock_ <= 150; ++clock_) {
        if (clock_ % 40 == 0) ui.play("SE_BALL");
        talk.pause(1);
      }
      clock_ = 0, out_ = true;
      if (Field* field = Field::of(game))
        [&](auto& daycare) {
          if constexpr (requires { daycare.hatchDez(dez_); }) daycare.hatchDez(dez_);
        }(*field->daycare);
      cry(game, dez_->species);
      if (game.audio) game.audio->playFanfare("MUS_EVOLVED");
      talk.say(game.strings("%s came out of the egg!", game.kivvet->name(dez_->species).value_or("?")));
      if (talk.ask(game.strings("Do you want to give it a name?"))) {
        const Value name = talk.open("naming", table({{"template", "DEZ"}, {"species", dez_->species}, {"seed", dez_->name}}));
        if (name.isText() && !name.text().empty()) dez_->nickname = name.text();
      }
      if (game.audio) game.audio->restoreMapSong();
      over_ = true;
    });
  }

  void paint() override {
    const DezDraw draw{game, ui};
    ui.graphics->setColor({.86f, .92f, .8f, 1});
    ui.graphics->rectangle(true, {0, 0, 240, 160});
    ui.graphics->setColor({});
    const float shake = clock_ % 40 > 24 ? (clock_ / 2 % 2 ? 2.f : -2.f) : 0;
    draw.front(out_ ? dez_->species : Kivvet::SPECIES_EGG, 88 + shake, 34);
  }

 private:
  const Ref<Creature> dez_;
  int clock_ = 0;
  bool out_ = false, over_ = false;
};

// --- what it once knew

struct MoveRelearner final : TalkPage {
  MoveRelearner(Game& game, const Value& options)
      : TalkPage(game, "move_relearner", options, Kind::Page), dez_(Party::at(*game.session, options["slot"].whole(1), game.kivvet)) {
    const Table* learnset = dez_ ? game.kivvet->learnset(dez_->species).table() : nullptr;
    if (!learnset) return;
    for (const auto& [place, row] : *learnset)
      if (const int move = row["move"].whole();
          row["level"].whole() <= dez_->level && !Kivvet::knowsMove(*dez_, move) && std::ranges::find(moves_, move) == moves_.end())
        moves_.push_back(move);
  }

  void idle() override {
    const int rows = int(moves_.size()) + 1;
    if (learned_) return finish("onDone", true);
    const std::string_view way = direction.step(*game.input);
    if (way == "up" || way == "down") row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows, ui.play("SE_SELECT");
    if (pressed("b") || (pressed("a") && row_ == rows - 1)) return ui.play("SE_SELECT"), finish("onDone", false);
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    begin([this](Talk& talk) {
      const int move = moves_[size_t(row_)];
      if (!talk.ask(game.strings("Shall it learn %s?", game.kivvet->moveName(move).value_or("")))) return;
      learned_ = teach(talk, dez_, [&](LearnMove::Options how) {
        how.words = LearnMove::Words::Relearner;
        game.learnMove->begin(dez_, move, std::move(how));
      });
    });
  }

  void paint() override {
    constexpr int SHOWN = 7;
    const DezDraw draw{game, ui};
    backdrop(1);
    box({0, 0, 18, 14});
    const int rows = int(moves_.size()) + 1, first = std::clamp(row_ - SHOWN / 2, 0, std::max(0, rows - SHOWN));
    for (int i = first; i < std::min(rows, first + SHOWN); ++i) {
      const float y = 9 + 13 * float(i - first);
      if (i == row_) ui.window.cursorPx(8, y - 2);
      draw.small(i == rows - 1 ? std::string(game.strings.lookup("CANCEL")) : game.kivvet->moveName(moves_[size_t(i)]).value_or(""), 18, y);
    }
    box({18, 0, 12, 14});
    if (dez_) draw.front(*dez_, 160, 22);
    box({0, 14, 30, 6});
    if (row_ >= int(moves_.size())) return;
    const Value move = game.kivvet->battleMove(moves_[size_t(row_)]);
    draw.small(game.strings("POWER %d   PP %d", move["power"].whole(), move["pp"].whole()), 10, 120);
    draw.lines(game.texts.at("moveTexts", moves_[size_t(row_)]), 10, 132, 220, 2);
  }

 private:
  const Ref<Creature> dez_;
  std::vector<int> moves_;
  int row_ = 0;
  bool learned_ = false;
};

// --- one leaves, another comes

struct TradeScene final : TalkPage {
  TradeScene(Game& game, const Value& options)
      : TalkPage(game, "trade_scene", options, Kind::Page),
        given_(Creature::from(options["given"], game.kivvet)),
        received_(Creature::from(options["received"], game.kivvet)) {}

  void idle() override {
    if (over_ || !given_ || !received_) return finish("onDone");
    begin([this](Talk& talk) {
      const std::string away = game.kivvet->displayDezName(*given_), here = game.kivvet->displayDezName(*received_);
      cry(game, given_->species);
      talk.say(game.strings("Bye-bye, %s!", away));
      for (slide_ = 0; slide_ < 60; ++slide_) talk.pause(1);
      swap();
      coming_ = true;
      for (; slide_ > 0; --slide_) talk.pause(1);
      cry(game, received_->species);
      talk.say(game.strings("%s has arrived. Be kind to it!", here));
      if (const int target = Evolution(game).tradeTarget(*received_))
        talk.open("evolution_scene", table({{"dez", received_}, {"target", target}, {"canStop", false}, {"via", "trade"}}));
      over_ = true;
    });
  }

  void swap() {
    Table* party = game.session->party.get();
    for (int place = 1; party && place <= int(party->length()); ++place)
      if (Creature::at(*party, place, game.kivvet) == given_) party->set(place, received_);
  }

  void paint() override {
    const DezDraw draw{game, ui};
    ui.graphics->setColor({.3f, .42f, .6f, 1});
    ui.graphics->rectangle(true, {0, 0, 240, 160});
    ui.graphics->setColor({});
    draw.front(coming_ ? *received_ : *given_, 88, 34 - float(slide_ * 2));
  }

 private:
  const Ref<Creature> given_, received_;
  int slide_ = 0;
  bool coming_ = false, over_ = false;
};

// --- three balls on a table

struct StarterChoose final : TalkPage {
  StarterChoose(Game& game, const Value& options) : TalkPage(game, "starter_choose", options, Kind::Page) {
    static constexpr int USUAL[] = {1, 4, 7};
    for (int i = 0; i < 3; ++i) species_[size_t(i)] = options["species"][i + 1].whole(USUAL[i]);
  }
  void idle() override {
    if (chosen_) return finish("onDone", row_);
    const std::string_view way = direction.step(*game.input);
    if (way == "left" || way == "right") row_ = (row_ + (way == "left" ? 2 : 1)) % 3, ui.play("SE_SELECT");
    if (!pressed("a")) return;
    ui.play("SE_BALL_OPEN");
    begin([this](Talk& talk) {
      cry(game, species_[size_t(row_)]);
      chosen_ = talk.ask(game.strings("Shall it be %s?", game.kivvet->name(species_[size_t(row_)]).value_or("?")));
    });
  }
  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(0);
    ui.graphics->setColor({1, 1, 1, .6f});
    ui.graphics->ellipse(true, 60 + 60 * float(row_), 56, 36, 36);
    ui.graphics->setColor({});
    for (int i = 0; i < 3; ++i) {
      const float x = 60 + 60 * float(i), y = 100 - (i == row_ ? float(game.logicStep / 8 % 2) * 3 : 0);
      ui.graphics->setColor({.88f, .28f, .26f, 1});
      ui.graphics->ellipse(true, x, y, 10, 10);
      ui.graphics->setColor({.97f, .97f, .97f, 1});
      ui.graphics->rectangle(true, {x - 10, y, 20, 3});
      ui.graphics->setColor({});
    }
    draw.front(species_[size_t(row_)], 28 + 60 * float(row_), 24);
  }

 private:
  std::array<int, 3> species_{};
  int row_ = 1;
  bool chosen_ = false;
};

}  // namespace

void addDezScenes(Game& game) {
  add<StatGrowth>(game, "stat_growth");
  add<EvolutionScene>(game, "evolution_scene");
  add<EggHatch>(game, "egg_hatch");
  add<MoveRelearner>(game, "move_relearner");
  add<TradeScene>(game, "trade_scene");
  add<StarterChoose>(game, "starter_choose");
}

}  // namespace gen3

// Scenes with creatures: stats after a level, evolution, hatching, relearning a move, trades, the choice of a starter.
#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/evolution_animation.hpp"
#include "gen3/screens/level_up.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Plays the scenes in which creatures grow, evolve, hatch, relearn moves, are traded or are
// chosen. The stat box works by itself from button presses. The other scenes start their story
// from idle through begin, and the story moves counters on between calls of talk.pause while paint
// turns the same counters into pictures. A flag set by the story tells a later idle to call
// finish. Scenes also build on each other: a trade can open the evolution scene, which may go on
// to teach a move.
void cry(Game& game, int species) {
  // The game may run without audio, so each use of game.audio in these scenes is checked first.
  if (game.audio) game.audio->playCry(species);
}

// --- the stats after a level

struct StatGrowth final : Screen {
  StatGrowth(Game& game, const Value& options) : Screen(game, "stat_growth", options, Kind::Box) {}
  void step() override {
    if (!pressed("a") && !pressed("b")) return;
    ui.play("SE_SELECT");
    // The old value of shown_ is tested: the first press sees 0 and only switches from gains to
    // totals, the second sees 1 and closes the box.
    if (shown_++) finish("done");
  }
  void paint() override {
    static constexpr std::pair<const char*, std::string_view> ROWS[] = {{"maxHp", "HP"},       {"atk", "ATTACK"},      {"def", "DEFENCE"},
                                                                        {"spa", "SP. ATTACK"}, {"spd", "SP. DEFENCE"}, {"spe", "SPEED"}};
    const DezDraw draw{game, ui};
    box({16, 1, 14, 13});
    float y = 17;
    for (const auto& [key, label] : ROWS) {
      // With 20 before and 23 now the row is lit and reads "+3" at first, then "23" after a press.
      // A stat that stayed the same gets no light and reads "+0".
      const int now = options["new"][key].whole(), before = options["old"][key].whole();
      if (now > before) draw.fill(Tints::LIT, {134, y - 1, 100, 12}, 2);
      draw.row(label, shown_ ? std::to_string(now) : *format("+%d", now - before), 138, 231, y);
      y += 14;
    }
  }

 private:
  int shown_ = 0;
};

// --- evolution

struct EvolutionScene final : TalkPage {
  EvolutionScene(Game& game, const Value& options)
      : TalkPage(game, "evolution_scene", options, Kind::Page),
        dez_(Ref<Creature>(options["dez"].as<Creature>())),
        target_(options["target"].whole()),
        before_(dez_ ? dez_->species : 0) {}

  void idle() override {
    // The result is changed_, so the caller gets false when B stopped the change or when there was
    // no creature to begin with.
    if (over_ || !dez_) return finish("onDone", changed_);
    begin([this](Talk& talk) { play(talk); });
  }

  void play(Talk& talk) {
    static constexpr int STEPS = 240;
    const std::string name = game.kivvet->displayDezName(*dez_);
    if (game.texts.has("gText_KvvtIsEvolving")) talk.say(game.texts.box("gText_KvvtIsEvolving", {.stringVars = {name}}));
    cry(game, before_);
    if (game.audio) game.audio->playSong("MUS_EVOLUTION");
    bool stopped = false;
    // Must come before the loop, which steps light_. If no animation can be made, light_ stays
    // null and paint swaps the two pictures instead.
    prepare();
    // Counting starts at 1 because paint takes a clock_ of 0 to mean that nothing is changing.
    // Each round lasts one step, so an undisturbed evolution takes 240.
    for (clock_ = 1; clock_ <= STEPS && !stopped; ++clock_) {
      if (light_) light_->step();
      talk.pause(1);
      stopped = options["canStop"].truthy() && pressed("b");  // asked anew, since an earlier B only turned the page
    }
    // Back to 0, so that paint draws dez_ itself again, whatever species it has by then, during
    // the texts that follow.
    clock_ = 0;
    if (stopped) {
      ui.play("SE_FAILURE");
      talk.say(game.strings("Oh? %s stopped changing.", name));
    } else {
      // Only here is the creature itself altered; until now the scene has merely shown pictures.
      // Without a "via" option the cause counts as "level", while a trade passes "trade".
      changed_ = Evolution(game).apply(dez_, target_, options["via"].text("level"));
      cry(game, target_);
      if (game.audio) game.audio->playFanfare("MUS_EVOLVED");
      const std::string now = game.kivvet->name(target_).value_or("?");
      talk.say(game.texts.has("gText_CongratsKvvtEvolved") ? game.texts.box("gText_CongratsKvvtEvolved", {.stringVars = {name, now}})
                                                           : game.strings("%s is %s now!", name, now));
      // The queue holds a single level, the one the creature has now, so moves of lower levels are
      // not offered here.
      teach(talk, dez_, [&](LearnMove::Options how) { game.learnMove->beginQueue(dez_, std::array{dez_->level}, std::move(how)); });
    }
    // A caller that interrupted a song of its own hands it over as "savedSong"; without one, the
    // map's music returns. This runs after a stopped evolution too.
    if (const Value song = options["savedSong"]; game.audio) {
      if (song.isNone())
        game.audio->restoreMapSong();
      else
        game.audio->playSong(song);
    }
    over_ = true;
  }

  void prepare() {
    if (!ui.graphics || !game.kivvet->pics) return;
    auto pixels = [&](int species) {
      // Both species are asked for with the same personality and shininess, so that the two
      // pictures show one and the same individual before and after.
      return game.kivvet->pics->pixels(
          "front",
          {.species = Kivvet::picSpecies(species, dez_->personality), .shiny = Kivvet::isShiny(*dez_), .personality = dez_->personality});
    };
    const auto before = pixels(before_), after = pixels(target_);
    // The animation needs both pictures; if either is missing, none is made.
    if (before && after) light_ = std::make_unique<EvolutionAnimation>(ui.assets, *before, *after);
  }

  void paint() override {
    // When the animation has drawn, the page is complete. When it returns false, the plain scene
    // below is painted in its place.
    if (clock_ && light_ && light_->draw()) return;
    const DezDraw draw{game, ui};
    draw.fill({.08f, .09f, .2f, 1}, {0, 0, 240, 160});
    // Goes from the largest ellipse (110 by 80) to the smallest (22 by 16). Each is faint, but
    // they overlap, so the glow grows stronger towards the middle, where all five lie on top of
    // each other.
    for (int ring = 5; ring > 0; --ring) draw.disc({.3f, .45f, .85f, .13f}, 120, 66, 22 * float(ring), 16 * float(ring));
    draw.disc(Tints::SHADE, 120, 94, 30, 6);
    if (!clock_) return draw.front(*dez_, 88, 32);
    // Changes picture every 16 steps: clock_ 1 to 15 shows the old species, 16 to 31 the new one,
    // 32 to 47 the old one again.
    draw.front(clock_ / 16 % 2 ? target_ : before_, 88, 32);
  }

 private:
  // Must stay declared above before_, which is initialised from it: members are set up in the
  // order of their declaration. before_ keeps the old species for the time after dez_ has changed.
  const Ref<Creature> dez_;
  const int target_, before_;
  std::unique_ptr<EvolutionAnimation> light_;
  int clock_ = 0;
  bool changed_ = false, over_ = false;
};

// --- hatching

struct EggHatch final : TalkPage {
  EggHatch(Game& game, const Value& options)
      : TalkPage(game, "egg_hatch", options, Kind::Page), dez_(Party::at(*game.session, options["slot"].whole(1), game.kivvet)) {}

  void idle() override {
    // An empty slot gives no creature, and the scene then ends at once without a story.
    if (over_ || !dez_) return finish("onDone");
    begin([this](Talk& talk) {
      talk.say(game.strings("Oh?"));
      for (clock_ = 1; clock_ <= LASTS; ++clock_) {
        // With beats of 45 steps a sound comes at 45, 90, 135 and 180. The limit is 135, so the
        // first two play SE_BALL and the last two SE_EGG_HATCH.
        if (clock_ % SHAKE == 0) ui.play(clock_ < LASTS - SHAKE ? "SE_BALL" : "SE_EGG_HATCH");
        talk.pause(1);
      }
      clock_ = 0;
      out_ = true;
      // The daycare belongs to the field, so without a field this step is left out and the scene
      // plays on. It comes before the cry and the texts, which read the species from dez_.
      if (Field* field = Field::of(game)) field->daycare->hatchDez(dez_);
      cry(game, dez_->species);
      // light_ runs from 30 down to 0 and drives both the fading white and the flying shell in
      // paint.
      for (light_ = 30; light_ > 0; --light_) talk.pause(1);
      if (game.audio) game.audio->playFanfare("MUS_EVOLVED");
      talk.say(game.strings("%s came out of the egg!", game.kivvet->name(dez_->species).value_or("?")));
      if (talk.ask(game.strings("Do you want to give it a name?"))) {
        const Value name = talk.open("naming", table({{"template", "DEZ"}, {"species", dez_->species}, {"seed", dez_->name}}));
        // Giving no text or an empty one leaves the nickname as it was.
        if (name.isText() && !name.text().empty()) dez_->nickname = name.text();
      }
      if (game.audio) game.audio->restoreMapSong();
      over_ = true;
    });
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(0);
    draw.pedestal(88, 30);
    if (out_) {
      draw.front(*dez_, 88, 30);
      for (int piece = 0; piece < 8 && light_; ++piece) {  // the pieces of the shell
        // gone counts up from 0 as light_ falls. side spreads the pieces over four columns, from
        // -1.5 to 1.5.
        const float gone = float(30 - light_), side = float(piece % 4) - 1.5f;
        // The linear part throws a piece upwards and the squared part pulls it down. Piece 0
        // starts at y 66, is at 63 after 10 steps and has fallen to 78 after 20.
        draw.fill({.98f, .95f, .84f, 1}, {118 + side * gone * 1.6f, 66 - gone * float(2 + piece % 3) * .6f + gone * gone * .09f, 5, 4}, 1);
      }
      // Painted last so that it covers the creature and the shell: solid white when light_ is 30,
      // gone when it is 0.
      return draw.fill({1, 1, 1, float(light_) / 30}, {0, 0, 240, 160});
    }
    const int beat = clock_ % SHAKE;
    // The egg rests for most of a beat and shakes in steps 30 to 44 of it, jumping between 2 px
    // left and 2 px right every second step.
    const float shake = beat > SHAKE - 16 ? (clock_ / 2 % 2 ? 2.f : -2.f) : 0;
    draw.front(Kivvet::SPECIES_EGG, 88 + shake, 30);
    static constexpr float CRACK[] = {106, 64, 111, 60, 115, 66, 120, 61, 125, 67, 129, 62, 134, 65};
    ui.graphics->setColor({.3f, .25f, .25f, 1});
    ui.graphics->push();
    // Moves the crack along with the shaking egg; the pop below ends the shift.
    ui.graphics->translate(shake, 0);
    // Each finished beat adds two corners: none are drawn before step 45, then 3, 5 and 7. The
    // limit of 3 beats matters at step 180, since CRACK holds just 7 points of two numbers each.
    if (const size_t corners = size_t(std::min(clock_ / SHAKE, 3)) * 2 + 1; corners > 1)
      ui.graphics->line(std::span(CRACK).first(corners * 2));
    ui.graphics->pop();
    ui.graphics->setColor({});
  }

 private:
  static constexpr int SHAKE = 45, LASTS = 4 * SHAKE;
  const Ref<Creature> dez_;
  int clock_ = 0, light_ = 0;
  bool out_ = false, over_ = false;
};

// --- relearning a move

struct MoveRelearner final : TalkPage {
  MoveRelearner(Game& game, const Value& options)
      : TalkPage(game, "move_relearner", options, Kind::Page), dez_(Party::at(*game.session, options["slot"].whole(1), game.kivvet)) {
    const Table* learnset = dez_ ? game.kivvet->learnset(dez_->species).table() : nullptr;
    if (!learnset) return;
    // Takes moves up to the creature's own level that it does not know. The search in moves_ keeps
    // a move that stands in the learnset at several levels from being listed twice.
    for (const auto& [place, row] : *learnset)
      if (const int move = row["move"].whole();
          row["level"].whole() <= dez_->level && !Kivvet::knowsMove(*dez_, move) && std::ranges::find(moves_, move) == moves_.end())
        moves_.push_back(move);
    // One row more than there are moves: the last is CANCEL, so even an empty list has a row to
    // stand on.
    list_.resize(int(moves_.size()) + 1);
  }

  void idle() override {
    if (learned_) return finish("onDone", true);
    list_.moveCursor(ui, direction.step(*game.input));
    // CANCEL is dealt with here, before the story starts, because its row is no valid index into
    // moves_.
    if (pressed("b") || (pressed("a") && list_.onLast())) {
      ui.play("SE_SELECT");
      return finish("onDone", false);
    }
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    begin([this](Talk& talk) {
      const int move = moves_[size_t(list_.row)];
      if (!talk.ask(game.strings("Shall it learn %s?", game.kivvet->moveName(move).value_or("")))) return;
      // If the move was not learned after all, learned_ stays false and the player is back at the
      // list.
      learned_ = teach(talk, dez_, [&](LearnMove::Options how) {
        how.words = LearnMove::Words::Relearner;
        game.learnMove->begin(dez_, move, std::move(how));
      });
    });
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(1);
    box({0, 0, 18, 14});
    list_.paint(draw, {5, 12, 134, 13}, [&](int i, float y) {
      if (i == int(moves_.size())) return draw.small(game.strings.lookup("CANCEL"), 15, y);
      const int move = moves_[size_t(i)];
      draw.small(game.kivvet->moveName(move).value_or(""), 15, y);
      draw.type(game.kivvet->battleMove(move)["type"].whole(), 105, y - 1);
    });
    draw.pedestal(160, 22);
    if (dez_) {
      draw.front(*dez_, 160, 22);
      draw.name(*dez_, 156, 96, 80);
    }
    box({0, 14, 30, 6});
    // Has to return on the CANCEL row, as the lines below look up moves_ by the cursor.
    if (list_.onLast())
      return draw.lines(moves_.empty() ? game.strings.lookup("It remembers everything.") : game.strings.lookup("Leave it as it is."), 10,
                        119, 220);
    const int move = moves_[size_t(list_.row)];
    const Value facts = game.kivvet->battleMove(move);
    // Values of 0 and 1 both appear as a dash; 95 appears as "95".
    auto known = [](const Value& value) { return value.whole() > 1 ? std::to_string(value.whole()) : std::string("-"); };
    draw.row("POWER", known(facts["power"]), 10, 70, 118);
    draw.row("AIM", known(facts["accuracy"]), 84, 132, 118);
    draw.row("PP", std::to_string(facts["pp"].whole()), 146, 184, 118);
    draw.lines(game.texts.at("moveTexts", move), 10, 131, 220, 2);
  }

 private:
  const Ref<Creature> dez_;
  std::vector<int> moves_;
  ListView list_{.shown = 7};
  bool learned_ = false;
};

// --- trades

struct TradeScene final : TalkPage {
  TradeScene(Game& game, const Value& options)
      : TalkPage(game, "trade_scene", options, Kind::Page),
        given_(Creature::from(options["given"], game.kivvet)),
        received_(Creature::from(options["received"], game.kivvet)) {}

  void idle() override {
    // If either creature could not be made from the options, the scene ends and the party stays
    // untouched.
    if (over_ || !given_ || !received_) return finish("onDone");
    begin([this](Talk& talk) {
      const std::string away = game.kivvet->displayDezName(*given_), here = game.kivvet->displayDezName(*received_);
      cry(game, given_->species);
      talk.say(game.strings("Bye-bye, %s!", away));
      ui.play("SE_BALL_TRADE");
      for (slide_ = 0; slide_ < AWAY; ++slide_) talk.pause(1);
      // The exchange happens while slide_ is 70 and the ball is out of sight, so that the picture
      // can change unseen. The loop below then runs the same movement backwards.
      swap();
      coming_ = true;
      for (; slide_ > 0; --slide_) {
        // At this point the ball is back at its resting place and the new creature starts to grow
        // out of it.
        if (slide_ == INSIDE) ui.play("SE_BALL_OPEN");
        talk.pause(1);
      }
      cry(game, received_->species);
      talk.say(game.strings("%s has arrived. Be kind to it!", here));
      // Comes after swap, so the creature that evolves is already in the party. Here the evolution
      // cannot be stopped with B.
      if (const int target = Evolution(game).tradeTarget(*received_))
        talk.open("evolution_scene", table({{"dez", received_}, {"target", target}, {"canStop", false}, {"via", "trade"}}));
      over_ = true;
    });
  }

  void swap() {
    Table* party = game.session->party.get();
    // Places count from 1. Only a place that holds given_ is overwritten; with no party, or
    // without given_ in it, nothing changes.
    for (int place = 1; party && place <= int(party->length()); ++place)
      if (Creature::at(*party, place, game.kivvet) == given_) party->set(place, received_);
  }

  // The creature goes into its ball and up through the pipe between the two handhelds; the other one comes down through it.
  void paint() override {
    const DezDraw draw{game, ui};
    draw.fill({.13f, .2f, .36f, 1}, {0, 0, 240, 160});
    draw.fill({.3f, .46f, .7f, 1}, {98, 0, 44, 160});
    draw.fill({.5f, .68f, .9f, 1}, {102, 0, 6, 160});
    for (int ring = 0; ring < 8; ++ring) draw.fill({.16f, .26f, .46f, 1}, {96, float((ring * 24 + game.logicStep) % 184) - 12, 48, 3});
    // The share of the creature that has gone into the ball: at slide_ 5 it is .25 and the picture
    // has three quarters of its size; from 20 on no creature is drawn.
    const float inside = std::min(float(slide_) / INSIDE, 1.f);
    if (inside < 1) {
      draw.pedestal(88, 38);
      ui.graphics->push();
      // Puts the origin in the middle of the 64×64 picture, so that it shrinks towards its centre.
      // At full size its corner lies at 88, 38, right on the pedestal.
      ui.graphics->translate(120, 70);
      ui.graphics->scale(1 - inside, 1 - inside);
      draw.front(coming_ ? *received_ : *given_, -32, -32);
      ui.graphics->pop();
    }
    // At rest there is no ball. It stays at y 58 while the creature shrinks, then rises 2 px a
    // step, to -42 at slide_ 70.
    if (slide_)
      draw.item((coming_ ? received_ : given_)->kivball.value_or(DezDraw::BALL), 108, 58 - 2 * float(std::max(0, slide_ - INSIDE)));
  }

 private:
  static constexpr int INSIDE = 20, AWAY = 70;  // steps: until the ball is shut, and until it has gone
  const Ref<Creature> given_, received_;
  int slide_ = 0;
  bool coming_ = false, over_ = false;
};

// --- the starter: three balls on a table

struct StarterChoose final : TalkPage {
  StarterChoose(Game& game, const Value& options) : TalkPage(game, "starter_choose", options, Kind::Page) {
    static constexpr int USUAL[] = {1, 4, 7};
    // The option table counts from 1 and species_ from 0; a missing entry falls back to the usual
    // species of that place.
    for (int i = 0; i < 3; ++i) species_[size_t(i)] = options["species"][i + 1].whole(USUAL[i]);
  }
  void idle() override {
    // Hands back the place of the ball, 0 to 2, and not the species.
    if (chosen_) return finish("onDone", row_);
    const std::string_view way = direction.step(*game.input);
    if (way == "left" || way == "right") {
      // Adding 2 is one step to the left modulo 3 without going negative: from 0 it leads to 2.
      row_ = (row_ + (way == "left" ? 2 : 1)) % 3;
      ui.play("SE_SELECT");
    }
    if (!pressed("a")) return;
    ui.play("SE_BALL_OPEN");
    begin([this](Talk& talk) {
      cry(game, species_[size_t(row_)]);
      const std::string question = game.strings("Shall it be %s?", game.kivvet->name(species_[size_t(row_)]).value_or("?"));
      // Only the first answer, YES, counts as a choice; after any other the player can move on to
      // another ball. For the third ball the answers go to the left, as its picture stands on the
      // right.
      chosen_ = talk.choose(question, {game.strings("YES"), game.strings("NO")}, {.left = row_ == 2 ? 0 : 30, .top = 8}) == 0;
    });
  }
  void paint() override {
    const DezDraw draw{game, ui};
    const int species = species_[size_t(row_)];
    backdrop(0);
    header(game.kivvet->name(species).value_or("?"), game.kivvet->dexEntry(species)["category"].text());
    // Only the pedestal glides to the new place; the picture is drawn there at once.
    const float x = light_.to(28 + 60 * float(row_), 0, game.logicStep).first;
    draw.pedestal(x, 28);
    draw.front(species, 28 + 60 * float(row_), 28);
    for (int i = 0; i < 3; ++i) {
      // The chosen ball jumps between 0 and 3 px every 8 steps, and the other two lie still.
      const float ball = 48 + 60 * float(i), hop = i == row_ ? float(game.logicStep / 8 % 2) * 3 : 0;
      draw.disc(Tints::SHADE, ball + 12, 112, 12, 3);
      draw.item(DezDraw::BALL, ball, 90 - hop);
    }
    if (ui.message.isOpen()) return;
    box({6, 15, 18, 4});
    draw.types(species, 60, 129);
    draw.pageArrows(166, 131);
  }

 private:
  std::array<int, 3> species_{};
  int row_ = 1;
  Glide light_;
  bool chosen_ = false;
};

}  // namespace

// Other code opens the scenes by these ids, as the trade does with "evolution_scene", so an id
// must be changed in both places.
void addDezScenes(Game& game) {
  add<StatGrowth>(game, "stat_growth");
  add<EvolutionScene>(game, "evolution_scene");
  add<EggHatch>(game, "egg_hatch");
  add<MoveRelearner>(game, "move_relearner");
  add<TradeScene>(game, "trade_scene");
  add<StarterChoose>(game, "starter_choose");
}

}  // namespace gen3

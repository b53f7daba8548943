// The portable television: battle tutorials in four lessons.
#include "gen3/audio/audio.hpp"
#include "gen3/battle/kivdude_battle.hpp"
#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/list_view.hpp"

namespace gen3 {
namespace {

// title and about hold source texts, which paint() looks up.
struct Programme {
  std::string_view title, about;
  int species;  // the creature in its picture
};
// The index is the lesson number given to KivdudeBattle::options(), so the order here must be that
// of the lessons.
constexpr Programme PROGRAMMES[KivdudeBattle::LESSONS] = {
    {core::Strings::source("FIGHTING"), core::Strings::source("How a battle goes, from the first move to the last."), 16},
    {core::Strings::source("AILMENTS"), core::Strings::source("What to do when somebody turns green."), 43},
    {core::Strings::source("TYPES"), core::Strings::source("Water, leaves and wings: who fears whom."), 60},
    {core::Strings::source("CATCHING"), core::Strings::source("Make it sleepy, then roll the ball."), 39}};

// During a lesson the player's own bag is kept aside, where neither a save nor a reset loses it.
void lendLessonBag(Game& game) {
  constexpr std::pair<int, int> THINGS[] = {{14, 1}, {4, 5}};  // an antidote; balls
  Gen3Session& session = *game.session;
  // Each call needs its returnBag() before the next: a second one in between would set the
  // lesson's bag aside and drop the player's own.
  session.savedPlayerBag = std::exchange(session.bag, Bag::make());
  for (const auto& [item, count] : THINGS) Bag::add(*game.itemsData, *session.bag, item, count);
}
// With no bag set aside the current one stays, so calling this again changes nothing.
void returnBag(Gen3Session& session) {
  if (session.savedPlayerBag) session.bag = std::exchange(session.savedPlayerBag, nullptr);
}

// Plays the chosen lesson as a battle: startLesson() runs the transition, which calls begin(), and
// the battle's onDone calls end(), which gives back the bag, the pages and the field. watching_ is
// set from the transition to the end, so step() ignores the buttons meanwhile.
struct DemoTv final : Screen {
  static constexpr std::string_view LOCK = "lesson";

  DemoTv(Game& game, const Value& options) : Screen(game, "demo_tv", options, Kind::Page) {
    list_.shown = 5;
    list_.resize(KivdudeBattle::LESSONS + 1);  // the last row switches it off
  }

  void step() override {
    if (watching_) return;
    list_.moveCursor(ui, direction.step(*game.input));
    if (!pressed("a") && !pressed("b")) return;
    ui.play("SE_SELECT");
    if (pressed("b") || list_.onLast())
      finish("onClose");
    else
      startLesson(list_.row);
  }

  void startLesson(int lesson) {
    Field* field = Field::of(game);
    const Result<BattleStartOptions> how = KivdudeBattle::options(game, lesson);
    // All this is checked before anything changes, so a refusal here has nothing to undo.
    if (!field || !how || !game.battle || game.battle->isActive()) return refuse(game.strings("There is nothing but snow on it."));
    watching_ = true;
    if (game.audio) game.audio->playSong(KivdudeBattle::WILD_SONG);
    BattleTransition& way = field->battles->transition;
    // The callback holds a reference to the page and its own copy of the options, as both must
    // last beyond this method.
    way.start(TRANSITION_SLICE, {.overUi = true}, [self = Ref<DemoTv>(this), how = *how] { self->begin(how); });
    // The task ticks the transition and answers true once it is over.
    field->addFrameTask([&way] {
      way.tick();
      return !way.isActive();
    });
  }

  // The open pages are put aside, too: a battle would stand still below them.
  void begin(BattleStartOptions how) {
    layers_ = std::exchange(game.stack->states, {});
    game.field->lock(LOCK);
    lendLessonBag(game);
    how.onDone = [self = Ref<DemoTv>(this)](std::string_view result, Gen3BattleState&) { self->end(result); };
    if (const Result<> begun = game.battle->start(how); !begun) {
      // A battle that doesn't start takes the same way out, so bag, pages and lock are put right
      // before the refusal is shown. With "draw" the list stays on this lesson.
      end("draw");
      refuse(begun.error());
    }
  }

  void end(std::string_view result) {
    returnBag(*game.session);
    game.stack->states = std::exchange(layers_, {});
    game.field->unlock(LOCK);
    if (game.audio) game.audio->restoreMapSong();
    ui.fade.clear();
    ui.fade.begin(Fade::FROM_BLACK);
    watching_ = false;
    // A lesson never starts from the last row, so this goes no further than TURN OFF.
    if (result == "win" || result == "catch") ++list_.row;  // watched to its end: on to the next lesson
  }

  void paint() override {
    constexpr host::Color WOOD{.45f, .3f, .22f, 1}, DARK{.24f, .15f, .12f, 1}, GLASS{.72f, .9f, .78f, 1}, KNOB{.93f, .78f, .45f, 1};
    const DezDraw draw{game, ui};
    backdrop(2);
    header(game.strings.lookup("POCKET TV"));
    draw.fill(Tints::SHADE, {12, 106, 108, 5}, 2);
    draw.fill(DARK, {10, 30, 110, 78}, 6);
    draw.fill(WOOD, {12, 32, 106, 74}, 5);
    draw.fill(DARK, {17, 36, 72, 66}, 6);
    const bool off = list_.onLast();
    draw.fill(off ? host::Color{.2f, .22f, .26f, 1} : GLASS, {19, 38, 68, 62}, 5);
    if (!off) {
      draw.disc(Tints::SHADE, 53, 92, 22, 5);
      draw.front(PROGRAMMES[size_t(list_.row)].species, 21, 34);
    }
    for (float y : {46.f, 64.f}) {
      draw.disc(DARK, 104, y, 7, 7);
      draw.disc(KNOB, 104, y, 5, 5);
    }
    for (float y = 80; y < 98; y += 4) draw.fill(DARK, {97, y, 14, 2});
    box({16, 3, 14, 11});
    list_.paint(draw, {132, 32, 102, 14}, [&](int row, float y) {
      draw.small(game.strings.lookup(row < KivdudeBattle::LESSONS ? PROGRAMMES[size_t(row)].title : "TURN OFF"), 142, y);
    });
    box({0, 14, 30, 6});
    draw.lines(game.strings.lookup(off ? "Back to your own adventures." : PROGRAMMES[size_t(list_.row)].about), 10, 119, 220, 3);
  }

 private:
  ListView list_;
  bool watching_ = false;
  // The pages that begin() took off the stack; they are held here until end() puts them back.
  std::vector<Ref<core::ScreenState>> layers_;
};

}  // namespace

void addDemoTv(Game& game) { add<DemoTv>(game, "demo_tv"); }

}  // namespace gen3

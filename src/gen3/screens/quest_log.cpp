// The quest log: what happened lately, retold before a saved game continues. A scene for each place, with one to three lines. The save
// holds events and names, which are put into words only when they are shown.
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/session/field_modules.hpp"

namespace gen3 {
namespace {

constexpr std::string_view LOG = "questLog";  // in the session: a list of scenes {`map`, `lines`}
constexpr int SCENES = 4, LINES = 3;          // what is kept; the oldest go

struct EventText {
  std::string_view event, words;
};
// The saved event name is the key, so a renamed entry no longer finds its old lines. The words
// fill the gaps in the order event() was given them, as with class and name for DefeatedTrainer.
constexpr EventText EVENT_TEXTS[] = {
    {"UsedCut", core::Strings::source("%s cut a way through at %s.")},
    {"UsedSurf", core::Strings::source("%s swam out at %s, with somebody on its back.")},
    {"UsedStrength", core::Strings::source("%s pushed what could be pushed at %s.")},
    {"UsedFlash", core::Strings::source("%s made light at %s.")},
    {"UsedRockSmash", core::Strings::source("%s broke a stone at %s.")},
    {"UsedDigInLocation", core::Strings::source("%s dug a way out of %s.")},
    {"UsedTeleportToLocation", core::Strings::source("%s was gone, and stood at %s.")},
    {"UsedSweetScent", core::Strings::source("%s smelled good at %s.")},
    {"UsedFly", core::Strings::source("%s flew to %s.")},
    {"GaveDezHeldItem", core::Strings::source("%s got something to carry: %s.")},
    {"GaveDezHeldItem2", core::Strings::source("%s got something to carry: %s.")},
    {"TookHeldItemFromDez", core::Strings::source("%s gave something back: %s.")},
    {"UsedItemOnDezAtThisLocation", core::Strings::source("There was %s for %s.")},
    {"UsedTheItem", core::Strings::source("%s came out of the bag.")},
    {"DefeatedTrainer", core::Strings::source("%s %s was beaten.")},
    {"Caught", core::Strings::source("%s was caught, and came along.")},
};

// Appends the newest and drops the oldest beyond `most`.
void keep(Table& kept, Value newest, size_t most) {
  // The entries are gathered in a second list first, because `kept` is cleared and refilled in
  // place. It stays the same table, so whoever holds it sees the result.
  auto all = list();
  for (const auto& [n, value] : kept) all->append(value);
  all->append(std::move(newest));
  kept.clear();
  // Lists count from 1. With five entries and `most` 4 it starts at 5 - 4 + 1 = 2, and with four
  // or fewer at 1.
  for (size_t i = all->length() > most ? all->length() - most + 1 : 1; i <= all->length(); ++i) kept.append(all->get(double(i)));
}

// A scene in words, ready to show. `picture` is the number of the map's section as text, empty if
// it has none.
struct Scene {
  std::string place, picture, story;
  std::optional<int> song;
};

// Shows the scenes one after the other. advance() counts steps and draw() works out from them how
// much of the story is written. Once at_ is past the last scene, done() is true and the other
// methods do nothing.
class Playback final : public QuestLog::Playback {
 public:
  Playback(Game& game, std::vector<Scene> scenes) : game_(game), scenes_(std::move(scenes)) {}

  std::optional<int> song() override { return done() ? std::nullopt : scenes_[at_].song; }
  bool done() override { return at_ >= scenes_.size(); }
  void advance(bool a, bool b) override {
    constexpr int STAYS = 150;
    if (done()) return;
    // Read before B can move at_ past the end, where there is no story to measure.
    const int written = int(scenes_[at_].story.size()) / PER_STEP;
    ++steps_;
    // B skips everything. If A is pressed in the same step at_ may go one further still, which
    // done() accepts.
    if (b) at_ = scenes_.size();
    // The first A writes out the rest of the story and the next one goes on. Untouched, a story of
    // 60 bytes is complete at step 60 and gives way at step 211.
    if (a && steps_ < written) {
      steps_ = written;
    } else if (a || steps_ > written + STAYS) {
      ++at_;
      steps_ = 0;
    }
  }

  void draw() override {
    constexpr host::Color OLD{.93f, .83f, .66f, 1}, NIGHT{.16f, .13f, .11f, 1};  // the colours of an old photograph
    constexpr float TOP = 16, BOTTOM = 112;
    if (done() || !game_.ui->graphics) return;
    const Scene& scene = scenes_[at_];
    Ui& ui = *game_.ui;
    const DezDraw draw{game_, ui};
    draw.fill(NIGHT, {0, 0, 240, 160});
    // The tint holds for both pictures, until the colour is set back below.
    ui.graphics->setColor(OLD);
    if (!ui.pictures.draw("map_preview", scene.picture, 0, 0)) ui.pictures.draw("common", "backs", 0, 0);
    ui.pictures.draw("common", "players", 88, 48, Party::otGender(*game_.session));
    ui.graphics->setColor({});
    // The dark strips go over the picture, so they have to be drawn after it and before the text.
    draw.fill(NIGHT, {0, 0, 240, TOP});
    draw.fill(NIGHT, {0, BOTTOM, 240, 160 - BOTTOM});
    draw.small(game_.strings.lookup("LATELY..."), 8, 3, DezDraw::LIGHT);
    draw.smallRight(scene.place, 232, 3, DezDraw::LIGHT);
    // Counted in bytes, of which a letter may have several. The loop goes on past the following
    // bytes of a letter, which in UTF-8 begin with the bits 10.
    size_t shown = std::min(scene.story.size(), size_t(steps_ * PER_STEP));
    while (shown < scene.story.size() && (scene.story[shown] & 0xC0) == 0x80) ++shown;  // never half a letter
    std::vector<std::string> lines;
    // The whole story is wrapped and then cut, so no word jumps to the next line while it is being
    // written. With 40 bytes shown, lines of 30 and 20 give 30 and 10.
    for (const std::string& line : draw.wrapped(scene.story, 224, true)) {
      if (!shown) break;
      const size_t part = std::min(shown, line.size());
      lines.push_back(line.substr(0, part));
      shown -= part;
    }
    // Four rows of 11 pixels fit into the 48 of the lower strip. Of six lines begun, the first two
    // are left out.
    constexpr size_t ROWS = 4;
    float y = BOTTOM + 2;
    for (size_t i = lines.size() > ROWS ? lines.size() - ROWS : 0; i < lines.size(); ++i) {  // a long story moves up
      draw.small(lines[i], 8, y, DezDraw::LIGHT);
      y += 11;
    }
  }

 private:
  // Bytes of the story for each step. advance() and draw() both use it, so that a story is
  // complete on the screen when its waiting time begins.
  static constexpr int PER_STEP = 1;
  Game& game_;
  const std::vector<Scene> scenes_;
  size_t at_ = 0;
  int steps_ = 0;
};

// event() and battle() write into the session while the game is played, and begin() reads it back
// and turns it into scenes for a Playback.
class Diary final : public QuestLog {
 public:
  explicit Diary(Game& game) : game_(game) {}

  Value location(std::string_view map) override { return locationName(game_, map); }

  void event(Gen3Session& session, std::string_view name, Args words) override {
    const auto telling = std::ranges::find(EVENT_TEXTS, name, &EventText::event);
    // Events without words in the table are dropped here, before scene() is called. A place where
    // nothing worth telling happened thus leaves no empty scene.
    if (telling == std::end(EVENT_TEXTS) || !FieldModules::enabled("questLog", game_.profile())) return;
    auto line = table({{"event", name}, {"words", list()}});
    for (const Value& word : words) line->child("words").append(word);
    // A fourth line pushes out the first one of its scene.
    keep(scene(session).child("lines"), line, LINES);
  }

  void battle(Gen3Session& session, const Value& state) override {
    const auto* st = state.as<Gen3BattleState>();
    if (!st) return;
    // Victories over trainers and catches are told. Other outcomes, such as beating a wild
    // creature, leave no line.
    if (st->result == "win" && !st->wild) {
      const Value who[] = {st->trainerClassName, st->trainerName};
      event(session, "DefeatedTrainer", who);
    } else if (st->result == "catch" && st->at(1) && st->at(1)->dez) {
      const Value who[] = {game_.kivvet->name(st->at(1)->species).value_or("")};
      event(session, "Caught", who);
    }
  }

  // Gives null when there is nothing to tell, which the caller has to expect. Scenes whose events
  // are all unknown have an empty story and are left out.
  std::unique_ptr<QuestLog::Playback> begin(Gen3Session& session) override {
    std::vector<Scene> scenes;
    if (const Table* kept = session.get(LOG).table())
      for (const auto& [n, scene] : *kept)
        if (Scene told = describeScene(scene); !told.story.empty()) scenes.push_back(std::move(told));
    if (scenes.empty()) return nullptr;
    // The qualified name is needed, since inside this class Playback alone means the base class
    // from QuestLog.
    return std::make_unique<gen3::Playback>(game_, std::move(scenes));
  }

 private:
  // The current scene; a new one when the player has come back to the game or gone elsewhere.
  Table& scene(Gen3Session& session) {
    if (!session.get(LOG).isTable()) session.set(LOG, list());
    Table& scenes = *session.get(LOG).table();
    const Value last = scenes.get(double(scenes.length()));
    // In an empty log `last` is no table, so the first event also opens a scene.
    if (!last.isTable() || session.questNewScene.truthy() || !(last["map"] == session.map)) {
      keep(scenes, table({{"map", session.map}, {"lines", list()}}), SCENES);
    }
    // Cleared once used, so that the next events at this place join the same scene.
    session.questNewScene = {};
    // Read again from the list, because `last` is still the earlier scene if a new one was added.
    return *scenes.get(double(scenes.length())).table();
  }

  Scene describeScene(const Value& kept) const {
    const std::string map(kept["map"].text());
    const auto section = game_.catalog.mapSection(map);
    Scene scene{.place = locationName(game_, map), .picture = section ? std::to_string(*section) : "", .story = {}, .song = {}};
    // A map that is not found leaves the scene without a song.
    if (const auto* def = game_.data->get("maps")[map].as<MapDef>()) scene.song = def->music;
    const Table* lines = kept["lines"].table();
    if (!lines) return scene;
    for (const auto& [n, line] : *lines) {
      const auto telling = std::ranges::find(EVENT_TEXTS, line["event"].text(), &EventText::event);
      if (telling == std::end(EVENT_TEXTS)) continue;
      std::vector<Value> words;
      if (const Table* own = line["words"].table())
        for (const auto& [place, word] : *own) words.push_back(word);
      // The lines become one running text, with a space before every line but the first.
      scene.story += (scene.story.empty() ? "" : " ") + game_.strings.get(telling->words, words);
    }
    return scene;
  }

  Game& game_;
};

}  // namespace

void addQuestLog(Game& game) { game.small.questLog = std::make_unique<Diary>(game); }

}  // namespace gen3

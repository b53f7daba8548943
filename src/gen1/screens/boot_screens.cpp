/*
 * Runs the screens around the start of a game: a film of still scenes, the title with its menu,
 * and a speech that asks for two names. The film and the title count clock steps, and their
 * painting derives scene, fade and blinking from that count alone. The title starts no game itself
 * but answers with one of the actions it was given. The speech is a chain of callbacks, each of
 * which sets the picture before the next text opens, and it writes the chosen names straight into
 * the save.
 */
#include "gen1/screens/boot_screens.hpp"

#include "gen1/creatures/sprites.hpp"
#include "sound/sound.hpp"

namespace gen1 {

static constexpr int SCENE_STEPS = 210, FADE_STEPS = 24;
static constexpr std::string_view TITLE_PICTURE = "assets/generated/title/title.png";

IntroMovie::IntroMovie(Game& game, std::string_view id, Value done) : Screen(game, id, std::move(done)) {
  isMenu = false;
  // Scenes without a file are left out and the rest close up: if only 1, 2 and 4 exist, the film
  // has three scenes. Without graphics it has none.
  for (int i = 1; i <= 9; ++i) {
    std::string path = "assets/generated/intro/scene" + std::to_string(i) + ".png";
    if (theme->graphics && theme->assets.exists(path)) scenes_.push_back(path);
  }
}

void IntroMovie::enter(Args) {
  if (!scenes_.empty()) playSceneMusic(game, "introBattle");
}

void IntroMovie::update(double) {
  static constexpr std::string_view BUTTONS[] = {"a", "b", "start", "select", "up", "down", "left", "right"};
  bool skipped = std::any_of(std::begin(BUTTONS), std::end(BUTTONS), [&](std::string_view button) { return pressed(button); });
  // Three scenes last 630 steps. With no scenes the limit is 0, so the first update closes the
  // film.
  if (skipped || ++step_ >= int(scenes_.size()) * SCENE_STEPS) close();
}

void IntroMovie::paint() {
  // The count can reach the very end, where 630 / 210 would ask for scene 3 of 0 to 2; the minimum
  // holds the last scene instead.
  size_t scene = std::min(size_t(step_ / SCENE_STEPS), scenes_.size() - 1);
  if (scenes_.empty()) return;
  static constexpr std::string_view COLOURS[] = {"ORANGEMON", "ROUTE", "CYANMON"};  // dawn, the road, far away
  colour(COLOURS[scene % std::size(COLOURS)], picture(scenes_[scene], 0, 0));
  // `edge` is the distance to the nearer end of the scene, 0 at steps 0 and 209. The white cover
  // is opaque for distances 0 to 5, then 0.75 from 6, 0.5 from 12 and 0.25 from 18, and from 24 on
  // it is not drawn.
  int at = step_ % SCENE_STEPS, edge = std::min(at, SCENE_STEPS - 1 - at);
  if (edge < FADE_STEPS) {  // fades in three shades, as the handheld does
    theme->graphics->setColor({1, 1, 1, 1 - std::floor(float(edge) * 4 / FADE_STEPS) / 4});
    theme->graphics->rectangle(true, {0, 0, 160, 144});
  }
}

TitleState::TitleState(Game& game, Value actions) : Screen(game, "TitleState"), actions_(std::move(actions)) { isMenu = false; }

void TitleState::enter(Args) { playSceneMusic(game, "title"); }

void TitleState::update(double) {
  ++step_;
  if (!pressed("a") && !pressed("start")) return;
  theme->press();
  openMenu();
}

void TitleState::openMenu() {
  std::vector<render::MenuItem> items;
  auto add = [&](std::string_view label, std::function<void()> action) {
    items.push_back({std::string(game.strings.lookup(label)), std::move(action), true});
  };
  auto screen = [this](const char* id) { return [this, id] { game.screens.push(game, id); }; };
  if (game.canContinue()) add("CONTINUE", [this] { answer(actions_["continue"]); });
  add("NEW GAME", [this] { answer(actions_["newGame"]); });
  add("OPTIONS", screen("OptionsMenu"));
  add("MODS", screen("ManagerState"));
  // The row depends on the caller: it appears only if an exit function was handed in.
  if (actions_["exit"].isFunction()) add("EXIT", [this] { answer(actions_["exit"]); });
  showMenu(std::move(items), {.tw = 15});
}

void TitleState::paint() {
  if (theme->assets.exists(TITLE_PICTURE)) {
    picture(TITLE_PICTURE, 0, 0);
    colour("YELLOWMON", {0, 48, 160, 64});
    std::string logo = "LOGO_" + std::string(game.services.versions.get());
    // The cast matters, since toupper() is undefined for negative values, which a plain char may
    // hold.
    for (char& c : logo) c = char(std::toupper(static_cast<unsigned char>(c)));
    for (const host::Rect& part : {host::Rect{0, 0, 160, 48}, {0, 112, 160, 32}}) colour(logo, part);
  } else {
    text("TARNWICK", 6, 6);
  }
  // Shown for 32 steps and hidden for the next 32.
  if (step_ / 32 % 2 == 0) text(game.strings.lookup("PRESS START"), 4.5f, 15);
}

IntroSpeech::IntroSpeech(Game& game, Value done) : Screen(game, "IntroSpeech", std::move(done)) { isMenu = false; }

void IntroSpeech::enter(Args) {
  // A mod that starts games of its own has set both names already.
  Value boot = game.dataset["field"]["boot"], player = game.save->get("player");
  // One name that differs from the default is enough to skip the whole speech.
  if (!(player["name"] == boot["playerName"]) || !(player["rival"] == boot["rivalName"])) return close();
  playSceneMusic(game, "introSpeech");
  greet();
}

void IntroSpeech::greet() {
  shown_ = {"assets/generated/battle/trainers/mentor.png", "BROWNMON"};
  auto line = [this](const char* label, std::string_view otherwise) { return game.romText(label, otherwise); };
  std::string species(game.dataset["field"]["introSpeech"]["demoSpecies"].text());
  // The callbacks capture by value because greet() returns at once, while they run much later,
  // when its local variables are gone.
  say(line("_MentorSpeechText1", "Oh, there you are!\nWelcome.\fEverybody here\ncalls me MENTOR."), [=, this] {
    shown_ = {Sprites::of(game.data, species, true).path, species};
    if (game.sound && !species.empty()) game.sound->playCry(game.data, species);
    say(line("_MentorSpeechText2",
             "We share this land\nwith creatures\vcalled KIVVET.\fSome keep them as\nfriends, some go\vout to explore."),
        [=, this] {
          shown_ = {"", "PLAYER"};
          askName("name", line("_IntroducePlayerText", "But first, tell me\nyour name."), [=, this] {
            shown_ = {"assets/generated/battle/trainers/rival1.png", "RIVAL"};
            askName("rival", line("_IntroduceRivalText", "This one has raced\nyou ever since\vyou could walk.\fWhat was the name\nagain?"),
                    [=, this] {
                      shown_ = {"", "PLAYER"};
                      say(line("_MentorSpeechText3", "{PLAYER}!\fA world of small\nwonders awaits.\vOff you go!"), [this] { close(); });
                    });
          });
        });
  });
}

void IntroSpeech::askName(const char* who, std::string_view question, std::function<void()> then) {
  auto choose = [this, who, then](std::string_view name) {
    game.save->child("player").set(who, name);
    then();
  };
  std::vector<render::MenuItem> items{
      {std::string(game.strings.lookup("NEW NAME")), [=, this, question = std::string(question)] {
         // The question is copied into a string, as the view may point to text that no longer
         // exists when the naming screen answers. An answer that is not text brings the list of
         // names back.
         Value done = function(whileAlive(*this, [=, this, question = std::string(question)](Args a) {
           const Value& name = argument(a, 0);
           if (name.isText())
             choose(name.text());
           else
             askName(who, question, then);  // back to the list of names
           return Results();
         }));
         Value options = table({{"title", game.strings.lookup(std::string_view(who) == "name" ? "YOUR NAME?" : "RIVAL'S NAME?")},
                                {"maxLen", 7},
                                {"onDone", done}});
         // If the naming screen cannot be opened, the name already in the save is chosen, so the
         // speech still goes on.
         if (!game.screens.push(game, "NamingScreen", options)) choose(game.save->get("player")[who].text());
       }}};
  // The presets are filed under `player` and `rival`, but the save calls the player's own name
  // `name`.
  Value presets = game.dataset["field"]["boot"]["namePresets"][std::string_view(who) == "name" ? "player" : "rival"];
  for (size_t i = 1; presets.isTable() && i <= presets.table()->length(); ++i) {
    std::string name(presets.table()->get(double(i)).text());
    items.push_back({name, [choose, name] { choose(name); }});
  }
  showMenu(question, std::move(items), {.tw = 12, .onCancel = [] {}, .keepOnCancel = true});
}

void IntroSpeech::paint() {
  // The figure moves from the middle, 80 of 160, to 128 so that the list on the left does not
  // cover it.
  const bool beside = game.stack->top() && game.stack->top()->name == "Menu";  // the list of names is open
  const float middle = beside ? 128 : 80;
  if (shown_.colours == "PLAYER")
    player(middle, 88);
  else
    colour(shown_.colours, standing(shown_.picture, middle, 88));
}

}  // namespace gen1

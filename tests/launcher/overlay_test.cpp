/*
 * Tests the drawer that opens over a running game: what opens it, what it asks before progress is
 * lost, and what the game notices of it. The fixture stands in for the game by recording where the
 * drawer wants to go and how often it wants to quit. Time passes only through its frame helper,
 * which updates an open drawer and polls a closed one. Presses therefore go through a helper that
 * also runs half a second of frames.
 */
#include "launcher/overlay.hpp"

#include "host/audio.hpp"
#include "launcher/launcher_fixture.hpp"

namespace launcher {
namespace {

struct Drawer : testing::Test {
  void SetUp() override {
    home.ready("tobrin");
    save::Scope scope = home.saves.edition("tobrin");
    home.save(scope, "Ana");
    home.save(scope, "Bo");
    home.saves.setActiveSlot(scope, "slot1");
    overlay.emplace(home.services(), home.links);
    overlay->host = {[this](const Value& shell) { left.push_back(shell); }, [this] { ++quits; }, nullptr};
  }
  // Thirty frames at 1/60 s are half a second. A closed drawer is polled instead, as that is how
  // it notices a button being held.
  void frames(int count = 30) {
    for (int i = 0; i < count; ++i) {
      home.bench.clock.time += 1 / 60.0;
      if (overlay->isOpen())
        overlay->update(1 / 60.0);
      else
        overlay->poll();
    }
  }
  void press(const char* id) {
    EXPECT_TRUE(overlay->press(id)) << id;
    frames();
  }

  Home home;
  // Optional, so that a test can build it again after changing the services, or destroy it before
  // something it uses.
  std::optional<Overlay> overlay;
  std::vector<Value> left;
  int quits = 0;
};

}  // namespace

TEST_F(Drawer, OpensOnlyOverAGameAndByItsOwnKeys) {
  struct Row {
    const char* what;
    std::function<void()> act;
    bool opens;
  };
  // The finger rests for the given number of frames before it moves and lifts. Ten frames are
  // about 0.17 s and count as a pull, forty are about 0.67 s and do not.
  auto pull = [&](double x, double y, double to, int frames) {
    overlay->observeTouch("pressed", 1, x, y);
    this->frames(frames);
    overlay->observeTouch("moved", 1, to, y);
    overlay->observeTouch("released", 1, to, y);
  };
  auto pad = std::make_shared<host::ScriptedJoystick>();
  home.events.pads = {pad};
  const Row rows[] = {
      {"F12", [&] { EXPECT_TRUE(overlay->gameKey("f12")); }, true},
      {"Escape is the game's", [&] { EXPECT_FALSE(overlay->gameKey("escape")); }, false},
      {"guide", [&] { EXPECT_TRUE(overlay->gameButton("guide")); }, true},
      {"a pull from the edge", [&] { pull(5, 100, 90, 10); }, true},
      {"a slow one", [&] { pull(5, 100, 90, 40); }, false},
      {"from further in", [&] { pull(40, 100, 200, 10); }, false},
      {"from the lower half", [&] { pull(5, 700, 90, 10); }, false},
      {"Select held",
       [&] {
         // Seventy frames are a little over a second of holding the button.
         pad->buttons = {"back"};
         frames(70);
       },
       true},
      {"Select with another",
       [&] {
         pad->buttons = {"back", "a"};
         frames(70);
       },
       false},
      {"while a key is bound",
       [&] {
         // While the input waits for a key to bind, F12 belongs to it. Capture is ended again
         // because the later rows use the same input.
         home.bench.input->armCapture();
         EXPECT_FALSE(overlay->gameKey("f12"));
         home.bench.input->disarmCapture();
       },
       false},
      {"no game",
       [&] {
         // This row must stay the last, as nothing puts the host back.
         overlay->host = {};
         EXPECT_FALSE(overlay->gameKey("f12"));
       },
       false},
  };
  for (const Row& row : rows) {
    row.act();
    EXPECT_EQ(overlay->isOpen(), row.opens) << row.what;
    // The rows share one drawer and one pad, so each has to end with the buttons released and the
    // drawer closed.
    pad->buttons.clear();
    if (overlay->isOpen()) {
      frames();
      press("resume");
    }
    EXPECT_FALSE(overlay->isOpen()) << row.what;
  }
}

TEST_F(Drawer, AsksBeforeAnythingIsLost) {
  overlay->open();
  frames();
  EXPECT_EQ(overlay->focus, "resume");
  press("games");
  // The question starts on the harmless answer, so a hasty confirmation loses nothing.
  EXPECT_EQ(overlay->focus, "sheet:no");
  press("sheet:no");
  EXPECT_TRUE(left.empty() && overlay->isOpen());
  press("games");
  press("sheet:yes");
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0]["screen"], "games");
  EXPECT_FALSE(overlay->isOpen());

  overlay->open();
  frames();
  press("other");
  press("sheet:slot2");
  press("sheet:yes");
  ASSERT_EQ(left.size(), 2u);
  EXPECT_EQ(left[1]["boot"], "tobrin");
  EXPECT_EQ(left[1]["slot"], "slot2");

  overlay->open();
  frames();
  press("quit");
  press("sheet:yes");
  EXPECT_EQ(quits, 1);
}

TEST_F(Drawer, AsksForTheGameToo) {
  int lost = 0;
  // An empty answer stands for the escape key, which must count as a no.
  auto ask = [&](const char* answer) {
    overlay->ask({"Go back to your last save?", "Go back"}, [&] {
      // The drawer is closed before the action runs, so the game is free to act at once.
      EXPECT_FALSE(overlay->isOpen());
      ++lost;
    });
    frames();
    EXPECT_EQ(overlay->focus, "sheet:no");
    if (*answer) {
      press(answer);
    } else {
      overlay->handle(host::Event::key("escape"));
      frames();
    }
    EXPECT_FALSE(overlay->isOpen());
  };
  ask("sheet:no");
  ask("");
  EXPECT_EQ(lost, 0);
  ask("sheet:yes");
  EXPECT_EQ(lost, 1);
  overlay->open();  // opens the full drawer again
  frames();
  press("resume");
}

TEST_F(Drawer, SoundFadesAndIsBackBeforeTheGameIsLeft) {
  host::ScriptedCard card;
  auto audio = host::openAudio(home.events, home.bench.clock, &card);
  ASSERT_TRUE(audio);
  audio->setVolume(0.8);
  home.audio = audio.get();
  // No real volume is negative, so the check fails if the callback never runs.
  double volume = -1;
  overlay.emplace(home.services(), home.links);
  // Reads the volume at the very moment the game is left, when it must be back at 0.8 and not
  // still faded.
  overlay->host = {[&](const Value&) { volume = audio->volume(); }, {}, nullptr};
  overlay->open();
  frames();
  EXPECT_EQ(audio->volume(), 0);
  press("games");
  press("sheet:yes");
  EXPECT_EQ(volume, 0.8);
  // The drawer belongs to the fixture and would outlive the local audio, so it goes first.
  overlay.reset();
}

TEST_F(Drawer, NoPressReachesTheGame) {
  core::Input& input = *home.bench.input;
  input.init();
  input.keypressed("z");
  input.step();
  ASSERT_TRUE(input.isDown("a"));
  overlay->open();
  // Opening the drawer releases the button, although no key was let go.
  EXPECT_FALSE(input.isDown("a"));
  // With the key listed as held, its event is ignored. It has to be released for some frames
  // before a new press can choose the focused "resume".
  home.events.keys = {"return"};
  frames();
  overlay->handle(host::Event::key("return"));  // the key was already held when the drawer opened
  frames(2);
  EXPECT_TRUE(overlay->isOpen());
  home.events.keys.clear();
  frames(2);
  overlay->handle(host::Event::key("return"));
  frames(2);
  EXPECT_FALSE(overlay->isOpen());
  input.step();
  // Neither the key held before nor the one that closed the drawer may arrive in the game.
  EXPECT_FALSE(input.isDown("a") || input.isDown("start"));
}

}  // namespace launcher

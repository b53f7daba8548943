// What the A button finds, in the order in which it looks.
#include "gen3/field/collision.hpp"
#include "gen3/field/field_bench.hpp"
#include "gen3/field/field_move_show.hpp"

namespace gen3 {

struct InteractionTest : testing::Test {
  FieldBench in{"brakken"};
  Game& game = *in.game;
  std::vector<std::string> seen;  // kinds of the interactions
  // Declared after seen, because members are destroyed in reverse order: the subscription goes
  // first, and its handler is not left with a list that no longer exists.
  events::Subscription listening = in.runtime.on(
      events::Event::WorldInteracted, [&](const Value& what) { seen.emplace_back(what["kind"].text()); }, 0, "test");

  std::string running() { return in.field().scriptRunning() ? game.space->vm.scriptKey() : std::string(); }
  // Up to 60 rounds of 20 steps and a press of A. The callers check afterwards that the field is
  // free, so a talk that never ends shows up there.
  void readToEnd() {
    for (int i = 0; i < 60 && (in.field().scriptRunning() || in.ui.message.isOpen()); ++i) {
      in.steps(20);
      in.press("a");
    }
  }
};

TEST_F(InteractionTest, PeopleSignsAndNothing) {
  struct Row {
    const char* map;
    int x, y;
    const char *facing, *script, *kind;
  };
  for (const Row& row : {Row{"HOME_TOWN", 15, 7, "up", "BK_HOME_TOWN.orchard", "sign"},
                         {"PLAYERS_HOUSE_1F", 8, 5, "up", "BK_PLAYERS_HOUSE_1F.mother", "npc"},
                         {"SECOND_TOWN_KIVVET_CENTER_1F", 7, 4, "up", "BK_SECOND_TOWN_KIVVET_CENTER_1F.nurse", "npc"},  // over the desk
                         {"PLAYERS_HOUSE_1F", 6, 6, "down", "", ""}}) {
    seen.clear();
    in.enter(row.map, row.x, row.y, row.facing);
    in.press("a");
    EXPECT_EQ(running(), row.script) << row.map;
    // An empty kind stands for no event at all, so the list must be empty and not hold an empty
    // string.
    EXPECT_EQ(seen, *row.kind ? std::vector<std::string>{row.kind} : std::vector<std::string>()) << row.map;
    if (!*row.script) continue;
    in.press("a");
    EXPECT_EQ(seen.size(), 1u) << "whoever is spoken to is not disturbed";
    readToEnd();
    EXPECT_FALSE(in.field().isLocked()) << row.map;
  }
}

TEST_F(InteractionTest, AModMayHandleTheAButton) {
  in.enter("HOME_TOWN", 15, 7, "up");
  int asked = 0;
  bool passOn = false;
  // Both variables are captured by reference, so one wrap serves both calls. Answering true
  // without next() counts as handled and no script starts; passing on gives the usual one.
  // interact() returns true in either case.
  in.runtime.wrap(
      events::Hook::WorldInteract,
      [&](events::Next next, Args arguments) -> Results {
        ++asked;
        if (passOn) return next(arguments);
        return Value(true);
      },
      "mod");
  EXPECT_TRUE(in.field().interact());
  EXPECT_EQ(running(), "");
  passOn = true;
  EXPECT_TRUE(in.field().interact());
  EXPECT_EQ(running(), "BK_HOME_TOWN.orchard");
  EXPECT_EQ(asked, 2);
}

// The fair has one of each sign. Signs of houses can only be read from below.
TEST_F(InteractionTest, OneReadsSignsByWalkingAgainstThem) {
  in.enter("FAIR", 3, 3);
  Field& field = in.field();
  const Collision& cells = *field.collision;
  // The second value says whether the sign can be read from above. From below each of the four
  // kinds can be read, and a step to the left reads none.
  for (const auto& [behaviour, fromAbove] : {std::pair(0x87, false), {0x88, false}, {0x91, true}, {0x92, true}}) {
    std::optional<Cell> at;
    // Goes through the map row by row, i % width being x and i / width being y. The first cell
    // found is therefore in the top row of its kind, and the cell above it is not part of the
    // sign.
    for (int i = 0; i < cells.width() * cells.height() && !at; ++i)
      if (const Cell cell{i % cells.width(), i / cells.width()}; cells.behavior(cell.x, cell.y) == behaviour) at = cell;
    ASSERT_TRUE(at) << behaviour;
    field.resetPlayer(at->x, at->y - 1, "down");
    EXPECT_EQ(field.tryWalkIntoSign("down", true), fromAbove) << behaviour;
    // A sign can be several cells high, so this goes down to the first cell that is no longer part
    // of it.
    Cell below = *at;
    while (cells.behavior(below.x, below.y) == behaviour) ++below.y;
    field.resetPlayer(below.x, below.y, "up");
    // With true as second argument the call only tells whether he could read the sign. Without it,
    // further down, the script starts and the event is sent.
    EXPECT_TRUE(field.tryWalkIntoSign("up", true)) << behaviour;
    EXPECT_FALSE(field.tryWalkIntoSign("left", true));
  }
  EXPECT_FALSE(field.scriptRunning()) << "until now he only looked";
  EXPECT_TRUE(field.tryWalkIntoSign("up"));
  EXPECT_TRUE(game.space->vm.ctx.canWalkAway);
  EXPECT_EQ(seen, std::vector<std::string>{"sign"});
}

// A small tree, before and after the player may cut it.
TEST_F(InteractionTest, ATreeAsksFirst) {
  in.enter("HOME_TOWN", 20, 8, "up");
  // Looks the cell up at each call, so the same name shows the tree before the cut and nothing
  // after it.
  auto tree = [&] { return in.field().objects->at(20, 7); };
  ASSERT_TRUE(tree());
  in.press("a");
  EXPECT_TRUE(in.ui.message.isOpen());
  readToEnd();
  EXPECT_TRUE(tree());
  // Move 15 and flag 0x821 are both needed before the tree asks its question. Until then A only
  // brings up a text.
  in.give({15});
  in.setFlag(0x821);
  // The refusal comes first because it leaves the tree in place for a second question. It closes
  // without another message, while a yes opens one.
  for (bool yes : {false, true}) {
    in.press("a");
    for (int i = 0; i < 200 && !in.ui.choice.active(); ++i) in.step();
    ASSERT_TRUE(in.ui.choice.active());
    in.step();
    in.press(yes ? "a" : "b");
    EXPECT_EQ(in.ui.message.isOpen(), yes) << "it says who does it";
  }
  readToEnd();
  EXPECT_TRUE(in.field().moveShow->isActive());
  EXPECT_TRUE(in.field().isLocked());
  for (int i = 0; i < 400 && in.field().isLocked(); ++i) {
    in.field().moveShow->step();  // the effects do this
    in.step();
  }
  EXPECT_FALSE(tree());
  EXPECT_FALSE(in.field().isLocked());
}

// --- people whom a mod brought

struct RuntimeTalkTest : InteractionTest {
  Ref<ObjectEvent> person = make<ObjectEvent>();
  void SetUp() override {
    in.enter("PLAYERS_HOUSE_1F", 8, 5, "up");
    person = Ref<ObjectEvent>(in.field().objects->at(8, 4));
    ASSERT_TRUE(person);
    // Turns the person above the player into one who belongs to "mod". His textId is no registered
    // key, so it is spoken as it stands.
    person->def = table({{"runtime", true}, {"owner", "mod"}, {"textId", "Good day from afar."}});
  }
};

TEST_F(RuntimeTalkTest, AModNpcsTalkLocksAndUnlocksTheField) {
  in.press("a");
  EXPECT_TRUE(in.ui.message.isOpen());
  EXPECT_TRUE(person->frozen);
  // The talk holds its own lock, so unlock() without a tag does not end it. The field and the
  // person are released when the text has been read.
  in.field().unlock();
  EXPECT_TRUE(in.field().isLocked());
  readToEnd();
  EXPECT_FALSE(in.field().isLocked());
  EXPECT_FALSE(person->frozen);
  EXPECT_EQ(seen, std::vector<std::string>{"npc"});
}

TEST_F(RuntimeTalkTest, EndsWhenItsModIsRemovedOrAnotherTextShows) {
  // The talk ends in both rounds, but the message is treated differently: with the mod gone its
  // text closes, while a text shown by somebody else stays open, as it is not the talk's to close.
  for (bool gone : {true, false}) {
    in.press("a");
    ASSERT_TRUE(in.field().isLocked());
    if (gone)
      in.runtime.renew();
    else
      in.ui.message.show("Somebody else.");
    in.step();
    EXPECT_FALSE(in.field().isLocked());
    EXPECT_EQ(in.ui.message.isOpen(), !gone);
    readToEnd();
  }
}

TEST_F(RuntimeTalkTest, SaysWhatHisModRegistered) {
  // Now the textId is a key: it is looked up under "talk" in the scripts registered for this map,
  // where the modId matches the owner of the person.
  person->def.table()->set("textId", "HELLO");
  const Value rows = list({list({"show_text", "One."}), list({"show_text", "Two."})});
  const Value scripts = table({{"talk", table({{"HELLO", rows}})}});
  game.data->child("map_scripts").set(std::string_view(game.session->map), list({table({{"modId", "mod"}, {"scripts", scripts}})}));
  // The first round reads both lines to the end. The second removes the mod halfway, and two steps
  // must be enough to stop the script and release the field and the person.
  for (bool gone : {false, true}) {
    in.press("a");
    EXPECT_TRUE(in.field().scriptRunning());
    in.field().unlock();
    EXPECT_TRUE(in.field().isLocked());
    if (gone) {
      in.runtime.renew();
      in.steps(2);
    }
    if (!gone) readToEnd();
    EXPECT_FALSE(in.field().scriptRunning());
    EXPECT_FALSE(in.field().isLocked());
    EXPECT_FALSE(person->frozen);
  }
}

TEST_F(RuntimeTalkTest, AHookMayReplaceTheTalk) {
  // The hook neither calls next() nor returns anything. The press still counts as handled, but no
  // text opens and no lock is taken that somebody would have to release.
  in.runtime.wrap(
      events::Hook::WorldTalk, [](events::Next, Args) -> Results { return {}; }, "mod");
  EXPECT_TRUE(in.field().interact());
  EXPECT_FALSE(in.field().isLocked());
  EXPECT_FALSE(in.ui.message.isOpen());
}

}  // namespace gen3

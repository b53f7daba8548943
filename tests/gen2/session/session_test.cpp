// The saved record, and the clock of the game.
#include <gtest/gtest.h>

#include "gen2/bench.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/kivdex_text.hpp"
#include "gen2/session/save.hpp"
#include "save/save_data.hpp"

namespace gen2 {
namespace {

// Checks the game clock, the creature order and the saved record, on bare tables or on a bench
// game. A `Played` points `services.saves` at its own store, so what a test saves is read back
// from the same place. Tests move time through `p.clock.date`, in seconds, and queue draws in
// `p.chance`; later checks build on the state that earlier ones left.
struct Played : tests::Gen2Bench {
  save::SaveData saves{services()};
  Played() : Gen2Bench("{}") { game->services.saves = &saves; }
};

}  // namespace

TEST(Clock, KeepsTheHourThatWasSet) {
  Played p;
  Game& game = *p.game;
  const int weekday = Clock::now(game).day;
  EXPECT_FALSE(Clock::isSet(*game.save));
  Clock::setTime(game, 23, 58);
  EXPECT_TRUE(Clock::isSet(*game.save));
  EXPECT_EQ(Clock::now(game).day, weekday);
  EXPECT_EQ(Clock::newDays(game), 0);

  // 180 seconds after 23:58 is 00:01, so the hour times 60 plus the minute gives 1. The weekday
  // moves on by one and wraps from 6 to 0.
  p.clock.date += 3 * 60;  // past midnight by the game's clock, not by the machine's
  EXPECT_EQ(Clock::now(game).hour * 60 + Clock::now(game).minute, 1);
  EXPECT_EQ(Clock::now(game).day, (weekday + 1) % 7);
  game.save->child("daily").set("luckyNumber", 7);
  p.chance.add({2});
  EXPECT_EQ(Clock::newDays(game), 1);
  EXPECT_TRUE(game.save->get("daily")["luckyNumber"].isNone());
  EXPECT_EQ(game.save->get("daily")["fishSwarm"], 2);

  // Going back counts as no new day, but the earlier date must become the new mark. With the old
  // mark kept, one day forward would still lie four days behind it and give 0 instead of 1.
  p.clock.date -= 5 * 86400;
  EXPECT_EQ(Clock::newDays(game), 0);
  p.clock.date += 86400;
  p.chance.add({0});
  EXPECT_EQ(Clock::newDays(game), 1);  // after a clock was put back, the next day counts again

  const std::pair<int, const char*> hours[] = {{3, "NITE"}, {4, "MORN"}, {9, "MORN"}, {10, "DAY"}, {17, "DAY"}, {18, "NITE"}};
  for (auto [hour, name] : hours) EXPECT_EQ(Clock::daytimeOf(hour), name) << hour;
}

TEST(KivdexText, ListsTheCreatureOfAMod) {
  const Ref<Table> moss = table({{"name", "MOSSBACK"}, {"dexEntry", table({{"text", "Moss."}})}});
  // `growthRates` lies among the creatures without being one. It must get no place in the order,
  // so nothing may follow DEZ_001 and MOSSBACK.
  const Ref<Table> data =
      table({{"kivvet", table({{"DEZ_001", table({{"name", "EMBRUIN"}})}, {"growthRates", table()}, {"MOSSBACK", moss}})},
             {"gen2Kivdex", table({{"order", list({"DEZ_001"})}})}});
  KivdexText::apply(*data);
  const Value kivdex = data->get("gen2Kivdex");
  EXPECT_EQ(kivdex["order"][2], "MOSSBACK");
  EXPECT_TRUE(kivdex["order"][3].isNone());
  EXPECT_EQ(kivdex["MOSSBACK"]["text"], "Moss.");
}

TEST(Save, BadgesGoByIdOrByTheirPlace) {
  const Ref<Table> badges = table({{"R2_BADGE_4", true}, {"R2_BADGE_6", false}});
  // Key 2 stands for `R2_BADGE_2`. The number counts with that prefix, not with another, so
  // `MINE_2` is not held.
  badges->set(2, true);
  for (auto [badge, held] :
       {std::pair("R2_BADGE_4", true), {"R2_BADGE_2", true}, {"R2_BADGE_6", false}, {"R2_BADGE_1", false}, {"MINE_2", false}})
    EXPECT_EQ(Save::holdsBadge(badges, badge), held) << badge;
}

TEST(Save, AModReshapesANewGame) {
  Played p;
  p.chance.add({123, 456});
  Ref<Table> plain = Save::newGame(*p.game, {.playerName = "ANA"});
  EXPECT_EQ(plain->get("player")["name"], "ANA");
  EXPECT_EQ(plain->get("player")["id"], 123);
  EXPECT_EQ(plain->get("version"), "ostrel");
  EXPECT_FALSE(plain->get("meta")["playthroughId"].text().empty());

  p.runtime.wrap(
      events::Hook::SaveNewGame,
      [](events::Next next, Args a) {
        // `next` builds the plain record first and the changes come after it, so MIRA and 5 win
        // over the ANA and 10 of the caller.
        Value record = next(a)[0];
        record["player"].table()->set("name", "MIRA");
        record["player"].table()->set("money", 5);
        return Results(record);
      },
      "m");
  Ref<Table> own = Save::newGame(*p.game, {.playerName = "ANA", .startMoney = 10});
  EXPECT_EQ(own->get("player")["name"], "MIRA");
  EXPECT_EQ(own->get("player")["money"], 5);
}

TEST(Save, ComesBackWhole) {
  Played p;
  p.chance.add({1});
  Ref<Table> record = Save::newGame(*p.game, {});
  // Options are left out of what is saved: the record in hand keeps them, the loaded one lacks
  // `secret`.
  record->set("options", table({{"secret", 1}}));
  record->set("ofAMod", 42);
  EXPECT_EQ(Save::save(*p.game, *record).error(), "no position");
  record->set("position", table({{"map", "ROOM"}, {"x", 1}, {"y", 2}}));
  ASSERT_TRUE(Save::save(*p.game, *record));
  EXPECT_TRUE(record->has("options"));
  Ref<Table> loaded = Save::load(*p.game);
  ASSERT_TRUE(loaded);
  EXPECT_EQ(loaded->get("ofAMod"), 42);
  EXPECT_TRUE(loaded->get("options")["secret"].isNone());
}

TEST(Save, OptionsWriteOnlyWhatTheGameChanged) {
  Played p;
  auto options = [&] { return p.saves.loadOptions(); };
  options();
  Ref<Table> live = Save::loadOptions(p.game->services);
  live->set("speed", 4);
  live->set("musicVol", 3);
  live->child("touchControls").set("enabled", false);

  Ref<Table> launcher = options();  // saved by the launcher meanwhile
  launcher->set("saveSlots", table({{"ostrel", "new"}}));
  launcher->set("sfxVol", 1);
  ASSERT_TRUE(p.saves.saveOptions(*launcher));

  // `live` is older than the launcher's write, so writing it whole would undo `saveSlots` and
  // `sfxVol`. What goes out is the difference from the state in which it was loaded.
  ASSERT_TRUE(Save::saveOptions(p.game->services, *live));
  Ref<Table> there = options();
  EXPECT_EQ(there->get("saveSlots")["ostrel"], "new");
  EXPECT_EQ(there->get("sfxVol"), 1);
  EXPECT_EQ(there->get("musicVol"), 3);
  EXPECT_TRUE(there->get("touchControls")["enabled"].is(false));
  EXPECT_EQ(there->get("gen2")["speed"], 4);
  EXPECT_TRUE(there->get("asLoaded").isNone());
  EXPECT_EQ(Save::loadOptions(p.game->services)->get("speed"), 4);

  launcher = options();
  launcher->set("musicVol", 5);
  p.saves.saveOptions(*launcher);
  // `live` still holds 3, but the last save wrote that already and moved the point of comparison,
  // so the launcher's 5 stays.
  ASSERT_TRUE(Save::saveOptions(p.game->services, *live));  // the game has changed nothing since
  EXPECT_EQ(options()->get("musicVol"), 5);
}

TEST(Save, PlayTimeStops) {
  auto save = table({{"playTime", table({{"hours", 1}, {"minutes", 59}, {"seconds", 59}, {"frames", 59}})}});
  auto time = [&] {
    const Value t = save->get("playTime");
    return std::array{t["hours"].whole(), t["minutes"].whole(), t["seconds"].whole(), t["frames"].whole()};
  };
  Save::tickPlayTime(*save);
  EXPECT_EQ(time(), (std::array{2, 0, 0, 0}));
  // The first step reaches 999:59:59 with frame 0, where the time stops; the other two steps must
  // not even count frames.
  save->set("playTime", table({{"hours", 999}, {"minutes", 59}, {"seconds", 58}, {"frames", 59}}));
  for (int step = 0; step < 3; ++step) Save::tickPlayTime(*save);
  EXPECT_EQ(time(), (std::array{999, 59, 59, 0}));
}

}  // namespace gen2

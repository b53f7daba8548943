// `Trainers`: the cartridge's trainers: class, name, party, texts before and after a battle, music. The rows are the cache's own, and mods
// change them in place.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

class Trainers {
 public:
  explicit Trainers(Game& game) : game_(game), pack_(table()) {}
  void load();  // reads the running edition's cache; without the file there are no trainers

  Table& pack() { return *pack_; }  // `trainers` `classes` `money` `moneyDefault`
  Value get(int id) const { return pack_->get("trainers")[id]; }

  struct Info {
    int trainerClass = 0;
    std::string className, name;
    int pic = 0, partySize = 0, lastLevel = 1;
    std::optional<int> baseMoney;
    int aiFlags = 0;
    Value items, aiClass, aiMods, dialogs;  // `dialogs` has `defeat`
  };
  std::optional<Info> info(int id, std::string_view rivalName = {}) const;
  // The trainer as a battle's foe, with `party` as plain tables; the battle draws the personalities. Null: no such trainer.
  Ref<Table> foeFromId(int id) const;

  // Set by the battle: personalities for each row of the party, in older editions where trainers' creatures always have the same.
  std::function<std::vector<uint32_t>(const Value& trainer, std::string_view edition)> personalities;

  Value dialogs(int id) const { return dialogs_->get(id); }
  void setDialogs(int id, const Value& defeat, const Value& victory);  // set by the script that starts the battle
  struct Intro {
    std::string wants, sentOut;
    Info info;
  };
  std::optional<Intro> introStrings(int id, std::string_view foe, std::string_view rivalName = {}) const;

  struct Music {
    std::string role;
    int fallback;  // song
  };
  Music getBattleMusicRole(int id) const;
  Music getVictoryMusicRole(int id) const;

 private:
  std::string_view leagueRole(const Value& row) const;

  Game& game_;
  Ref<Table> pack_, dialogs_ = table();
};

}  // namespace gen3

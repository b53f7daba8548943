// `Trainers`: who they are, whom they send out, and what they say around a battle. Rows are the cache's own; mods change them in place.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

class Trainers {
 public:
  explicit Trainers(Game& game) : game_(game), pack_(table()) {}
  void load();  // from the running edition's cache; without the file there are no trainers

  Table& pack() { return *pack_; }  // `trainers` `classes` `money` `moneyDefault`
  Value get(int id) const { return pack_->get("trainers")[id]; }

  struct Info {
    int trainerClass = 0;
    std::string className, name;
    int pic = 0, partySize = 0, lastLevel = 1;
    std::optional<int> baseMoney;
    int aiFlags = 0;
    Value items, aiClass, aiMods, dialogs;  // the last with `defeat`
  };
  std::optional<Info> info(int id, std::string_view rivalName = {}) const;
  // As battles take a foe: `party` of plain tables, whose personalities the battle draws, and who it is. Null: no such trainer.
  Ref<Table> foeFromId(int id) const;

  // Of older editions, whose trainers' creatures always have the same: one for each row of the party. Lent by the battle.
  std::function<std::vector<uint32_t>(const Value& trainer, std::string_view edition)> personalities;

  Value dialogs(int id) const { return dialogs_->get(id); }
  void setDialogs(int id, const Value& defeat, const Value& victory);  // by the script that begins the battle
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

#include "gen3/creatures/trainers.hpp"

namespace gen3 {

static constexpr int BATTLE_SONG = 297, VICTORY_SONG = 310;  // used if the edition has no song for the role

void Trainers::load() {
  Ref<Table> pack = game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/trainers/trainers.tdat");
  pack_ = pack ? pack : table();
}

std::optional<Trainers::Info> Trainers::info(int id, std::string_view rivalName) const {
  const Value row = get(id);
  if (!row.isTable()) return {};
  Info info{.trainerClass = row["class"].whole(),
            .className = {},
            .name = std::string(row["name"].text()),
            .pic = row["pic"].whole(),
            .aiFlags = row["aiFlags"].whole(),
            .items = row["items"],
            .aiClass = row["aiClass"],
            .aiMods = row["aiMods"],
            .dialogs = dialogs(id)};
  info.className = pack_->get("classes")[info.trainerClass].text();
  if (info.name == "{RIVAL}" && !rivalName.empty()) info.name = rivalName;
  if (row["baseMoney"].isNumber()) info.baseMoney = row["baseMoney"].whole();
  if (const Table* party = row["party"].table()) {
    info.partySize = int(party->length());
    info.lastLevel = party->get(info.partySize)["level"].whole(1);
  }
  return info;
}

Ref<Table> Trainers::foeFromId(int id) const {
  const Value row = get(id);
  const Table* rows = row["party"].table();
  const auto who = info(id, game_.session ? game_.session->rivalName : std::string_view());
  if (!who || !rows || !rows->length()) return nullptr;

  const bool prepared = game_.profile().dunlow();
  std::vector<uint32_t> births;
  if (prepared && personalities) births = personalities(row, game_.profile().id);
  auto party = list();
  for (int place = 1; place <= who->partySize; ++place) {
    const Value& member = rows->get(place);
    const int iv = std::clamp(member["iv"].whole(), 0, 255) * 31 / 255;
    auto ivs = make<SixStats>();
    for (int* stat : ivs->all()) *stat = iv;
    auto foe = table({{"species", member["species"]}, {"level", member["level"]}, {"ivs", ivs}, {"item", member["item"].whole()}});
    if (const Value moves = member["moves"]; moves.isTable()) foe->set("moves", deepCopy(moves));
    if (size_t(place) <= births.size()) foe->set("personality", births[size_t(place) - 1]);
    if (prepared) foe->set("nativeNpcTrainer", true);
    party->append(foe);
  }
  return table({{"party", party},
                {"trainerId", id},
                {"trainerClass", who->trainerClass},
                {"trainerClassName", who->className},
                {"trainerName", who->name},
                {"trainerPicId", who->pic},
                {"doubleBattle", row["double"].truthy()},
                {"level", party->get(1)["level"]},
                {"species", party->get(1)["species"]},
                {"nativeNpcTrainer", prepared ? Value(true) : Value()}});
}

void Trainers::setDialogs(int id, const Value& defeat, const Value& victory) {
  dialogs_->set(id, table({{"defeat", defeat}, {"victory", victory}}));
}

std::optional<Trainers::Intro> Trainers::introStrings(int id, std::string_view foe, std::string_view rivalName) const {
  auto who = info(id, rivalName);
  if (!who) return {};
  const core::Strings& S = game_.strings;
  return Intro{S("%s %s\nwould like to battle!", who->className, who->name), S("%s %s sent\nout %s!", who->className, who->name, foe),
               std::move(*who)};
}

// Part of the song's role: "Leader" and "Champion" have songs of their own.
std::string_view Trainers::leagueRole(const Value& row) const {
  const int trainerClass = row["class"].whole();
  const ConstantSet& names = game_.constantSet();
  if (names.id("trainer_classes", "TRAINER_CLASS_CHAMPION") == trainerClass) return "Champion";
  return Kivvet::isLeagueTrainerClass(names, trainerClass) ? "Leader" : "Trainer";
}

Trainers::Music Trainers::getBattleMusicRole(int id) const {
  const Value row = get(id), own = row["musicRole"];
  return {own.isText() ? std::string(own.text()) : "battle" + std::string(leagueRole(row)), BATTLE_SONG};
}

Trainers::Music Trainers::getVictoryMusicRole(int id) const { return {"victory" + std::string(leagueRole(get(id))), VICTORY_SONG}; }

}  // namespace gen3

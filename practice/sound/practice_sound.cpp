#include "practice/sound/practice_sound.hpp"

#include <stdexcept>

#include "base/table.hpp"
#include "practice/sound/effects.hpp"
#include "practice/sound/songs.hpp"
#include "sound/chip_asm.hpp"

namespace practice {

using base::list;
using base::Ref;
using base::Table;
using base::table;
using base::Value;

// Tables of the wave channel: 32 steps, 0 to F. They begin and end low, at the level of a silent channel, which avoids a thump between
// notes.
static constexpr std::string_view WAVES[] = {
    "1245679AABCCCCCBBA98764320000000",  // soft
    "1468ABCDDCBA86410123444433210000",  // round
    "369CCBBA998776543321000000000000",  // full
    "257ABCCB963002578887530000000000",  // reedy
    "3CCCCCCCCC3330000000000000000000",  // hollow
    "37BDDB73003566410023443100000000",  // glassy
};

static constexpr std::pair<std::string_view, std::string_view> MAP_SONGS[] = {
    {"HOME_TOWN", "Music_HomeTown"},  {"HOME_HOUSE_1F", "Music_House"},      {"HOME_HOUSE_2F", "Music_House"},
    {"SEMMETS_HOUSE", "Music_House"}, {"TOWN2_SCHOOL_HOUSE", "Music_House"}, {"MENTORS_LAB", "Music_MentorsLab"},
    {"ROUTE_1", "Music_Routes1"},     {"ROUTE_2", "Music_Routes2"},          {"ROUTE_22", "Music_Routes3"},
    {"TOWN2_CITY", "Music_Cities1"},  {"TOWN2_MART", "Music_Mart"},          {"TOWN2_KIVCENTER", "Music_HealingHouse"},
    {"TOWN2_GYM", "Music_Gym"},
};
static constexpr std::string_view OUTDOOR_SONGS[] = {"Music_HomeTown", "Music_Cities1", "Music_Cities2",  "Music_Routes1",
                                                     "Music_Routes2",  "Music_Routes3", "Music_Dungeon1", "Music_Safari"};
static constexpr std::pair<std::string_view, std::string_view> BATTLE_SONGS[] = {
    {"wild", "Music_WildBattle"}, {"trainer", "Music_TrainerBattle"}, {"gym", "Music_GymBattle"}, {"final", "Music_FinalBattle"},
    {"wildWin", "Music_WildWin"}, {"trainerWin", "Music_TrainerWin"}, {"gymWin", "Music_GymWin"},
};
// Species that scripts know by name; all others are called DEZ_<number>.
static constexpr std::string_view NAMED_SPECIES[] = {"STARTER_FIRE", "STARTER_WATER", "STARTER_GRASS", "FOLLOWER",  "SLEEPER",
                                                     "ROOFLING",     "KICKFIGHTER",   "PUNCHFIGHTER",  "FLOPFISH",  "SEASTEED",
                                                     "HELIX_DEZ",    "DOME_DEZ",      "RESIN_DEZ",     "SPARKBALL", "BLASTBALL",
                                                     "VOLT_BIRD",    "ICE_BIRD",      "FIRE_BIRD",     "LONE_DEZ",  "ASSISTANT"};

// Sounds that share a bank: their programs, as the assembler lays them out from 0x4000 on, then their headers.
class Bank {
 public:
  Bank(int number, bool songs) : number_(number), songs_(songs) {}

  // False: no room left.
  bool add(const std::vector<Value>& channels) {
    size_t size = size_ + assembled(channels)["blob"].text().size() + 3 * channels.size();
    if (size > BANK_SIZE) return false;
    size_ = size;
    channels_.insert(channels_.end(), channels.begin(), channels.end());
    counts_.push_back(channels.size());
    return true;
  }

  // The bank's bytes; `headers` gets one header for each sound added.
  std::string write(std::vector<Value>& headers) const {
    Value chip = assembled(channels_);
    std::string bytes(chip["blob"].text());
    bytes.resize((bytes.size() + 2) / 3 * 3);  // a battle ranks sounds by their header's place, in steps of three
    int channel = 0;
    for (size_t count : counts_) {
      headers.push_back(table({{"bank", number_}, {"address", BANK_START + bytes.size()}}));
      for (size_t i = 0; i < count; ++i) {
        Value start = chip["channels"][++channel];
        int address = start["address"].whole();
        bytes += char((i == 0 ? (count - 1) << 6 : 0) | size_t(start["number"].whole() - 1));
        bytes += char(address & 0xFF);
        bytes += char(address >> 8);
      }
    }
    return bytes;
  }

 private:
  Value assembled(const std::vector<Value>& channels) const {
    Value record = table({{"channels", base::listOf(channels)}});
    auto made = songs_ ? sound::ChipAsm::song(record) : sound::ChipAsm::sfx(record);
    if (!made) throw std::runtime_error(made.error());
    return (*made)["chip"];
  }

  int number_;
  bool songs_;
  std::vector<Value> channels_;
  std::vector<size_t> counts_;
  size_t size_ = 3;  // for the gap in front of the headers
};

Value PracticeSound::cry(int number) const {
  // Neighbouring numbers get different voices, and a thousand numbers a cry of their own. The pitch moves in steps that leave the sound of
  // the noise alone.
  int kinds = int(voices.table()->length()), kind = number % kinds, turn = number / kinds;
  return table(
      {{"header", voices[1 + kind * 5 % kinds]}, {"pitch", (turn + kind) % 6 * 16}, {"length", 0x50 + (turn / 6 + number) % 14 * 8}});
}

// The editions of generation 1 sound alike so far.
PracticeSound practiceSound(std::string_view /*edition*/) {
  PracticeSound result;
  auto audio = table({{"generation", 1}, {"programFile", "data/generated/audio.bin"}, {"bankOrder", list()}});
  auto keep = [&](std::string bytes, int number) {
    if (bytes.size() > BANK_SIZE) throw std::runtime_error("too much sound for one bank");
    bytes.resize(BANK_SIZE);
    result.bytes += bytes;
    audio->child("bankOrder").append(number);
  };

  // Effects, drums, voices and waves share the first bank.
  Bank first(FIRST_BANK, false);
  std::vector<Value> headers;
  for (const auto& group : {effects(), drums(), voices()}) {
    for (const Effect& effect : group) {
      first.add(channelsOf(effect));
    }
  }
  std::string bytes = first.write(headers);
  auto header = headers.begin();
  for (const Effect& effect : effects()) audio->child("sfx").set(effect.name, *header++);
  auto instruments = table();
  for (size_t i = 1; i <= drums().size(); ++i) instruments->set(Value(std::to_string(i)), *header++);
  result.voices = base::listOf(std::span(headers).subspan(size_t(header - headers.begin())));
  for (std::string_view engine : {"1", "2", "3"}) {
    audio->child("waveBanks").set(engine, table({{"bank", FIRST_BANK}, {"address", BANK_START + bytes.size()}}));
    audio->child("noiseHeaders").set(engine, instruments);
  }
  for (std::string_view wave : WAVES) {
    for (size_t i = 0; i < 32; i += 2) bytes += char(std::stoi(std::string(wave.substr(i, 2)), nullptr, 16));
  }
  keep(bytes, FIRST_BANK);

  std::vector<std::string_view> labels;
  std::vector<Bank> banks;
  for (const auto& group : {placeSongs(), roadSongs(), battleSongs(), sceneSongs()}) {
    for (const Song& song : group) {
      auto channels = channelsOf(song);
      if (banks.empty() || !banks.back().add(channels)) {
        banks.emplace_back(FIRST_BANK + 1 + int(banks.size()), true).add(channels);
      }
      labels.push_back(song.label);
    }
  }
  headers.clear();
  for (size_t i = 0; i < banks.size(); ++i) keep(banks[i].write(headers), FIRST_BANK + 1 + int(i));
  for (size_t i = 0; i < labels.size(); ++i) audio->child("songs").set(labels[i], headers[i]);

  for (auto [map, label] : MAP_SONGS) audio->child("mapSongs").set(map, label);
  for (std::string_view label : OUTDOOR_SONGS) audio->child("outdoorSongs").set(label, true);
  for (auto [kind, label] : BATTLE_SONGS) audio->child("battle").set(kind, label);
  Table& cries = audio->child("cries");
  int number = 0;
  for (std::string_view species : NAMED_SPECIES) cries.set(species, result.cry(++number));
  for (number = 1; number <= 151; ++number) {
    cries.set(Value("DEZ_" + std::to_string(1000 + number).substr(1)), result.cry(number + 20));
  }
  result.audio = audio;
  return result;
}

}  // namespace practice

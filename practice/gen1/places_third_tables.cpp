// The third edition's own rows in tables that all three share.
#include "practice/gen1/tables.hpp"

namespace practice::gen1 {

// The duo's parties belong to the gang's trainer class, far behind its others.
void writeThirdTrainers(Cartridge& cartridge) {
  static constexpr std::string_view DUO[] = {"14 DEZ_013, 14 DEZ_009, 14 DEZ_011", "25 DEZ_013, 25 DEZ_010, 25 DEZ_011",
                                             "27 DEZ_014, 27 DEZ_010, 27 DEZ_012", "31 DEZ_014, 31 DEZ_016, 31 DEZ_012"};
  int number = 42;
  for (std::string_view slots : DUO) {
    auto party = list();
    for (const std::string& slot : split(slots)) {
      auto parts = split(slot, ' ');
      party->append(table({{"species", parts[1]}, {"level", std::stoi(parts[0])}}));
    }
    cartridge.data("trainers", party, "OPP_GANG.parties.#" + std::to_string(number++));
  }
  cartridge.data("trainers", table({{"picGangDuo", "assets/generated/battle/trainers/duo.png"}}), "OPP_GANG");
}

// This edition has other trades, but a save remembers them by the first edition's names.
void writeThirdField(Cartridge& cartridge) {
  struct Trade {
    std::string_view give, get, name, first;
  };
  static constexpr Trade TRADES[] = {
      {"DEZ_011", "DEZ_017", "SIPPY", "DEZ_009_FOR_DEZ_017"},  {"DEZ_009", "DEZ_015", "GLIM", "DEZ_011_FOR_DEZ_015"},
      {"DEZ_013", "DEZ_007", "TICKET", "DEZ_007_FOR_DEZ_013"}, {"DEZ_012", "DEZ_016", "PEGGY", "DEZ_010_FOR_DEZ_016"},
      {"DEZ_015", "DEZ_018", "DOILY", "DEZ_013_FOR_DEZ_018"},  {"DEZ_017", "DEZ_012", "PATCH", "DEZ_015_FOR_DEZ_012"},
      {"DEZ_016", "DEZ_008", "STAMP", "DEZ_017_FOR_DEZ_008"},  {"DEZ_010", "DEZ_014", "BELFRY", "DEZ_012_FOR_DEZ_014"},
      {"DEZ_018", "DEZ_010", "LACES", "DEZ_008_FOR_DEZ_010"},  {"DEZ_007", "DEZ_011", "REEL", "DEZ_009_FOR_DEZ_011"}};
  auto trades = list();
  for (const Trade& trade : TRADES)
    trades->append(table({{"give", trade.give},
                          {"get", trade.get},
                          {"dialogset", int(trades->length()) % 3 + 1},
                          {"nickname", trade.name},
                          {"flag", "EVENT_TRADED_" + std::string(trade.first)}}));
  cartridge.data("field", trades, "trades");
}

}  // namespace practice::gen1

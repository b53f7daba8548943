// A cartridge of one bank, written in the test: the header at 0x4000 and the channels' programs behind it.
#pragma once

#include "sound/chip_synth.hpp"
#include "sound/chip_synth_engine.hpp"

namespace sound {

struct Cartridge {
  static constexpr int BANK = 2, WAVES = 0x4400;
  std::string bytes = std::string(0x800, '\xFF');
  SoundBanks banks;
  SoundHeader header;
  int end = 0x400C;

  explicit Cartridge(int generation = 1) {
    banks.generation = generation;
    banks.bankOrder = {BANK};
    banks.waveBanks[1] = {BANK, WAVES};
    // Five tables of half a period high, half low; then steady ones of level 5.
    for (int i = 0; i < 160; ++i) bytes[WAVES - 0x4000 + i] = char(i >= 80 ? 0x55 : i % 16 < 8 ? 0xFF : 0x00);
    header.bank = BANK;
    header.address = 0x4000;
  }
  int put(const std::vector<int>& program) {
    int address = end;
    for (int byte : program) bytes[end++ - 0x4000] = char(byte);
    return address;
  }
  // The next channel of the header. In `program`, LOW and HIGH stand for its own start.
  void channel(int number, std::vector<int> program) {
    int at = count_ * 3, address = end;
    for (int& byte : program) byte = byte == LOW ? address & 0xFF : byte == HIGH ? address >> 8 : byte;
    put(program);
    bytes[at] = char(number - 1);
    bytes[at + 1] = char(address);
    bytes[at + 2] = char(address >> 8);
    bytes[0] = char((bytes[0] & 0x3F) | count_++ << 6);
  }
  const SoundBanks& ready() {
    banks.programBytes = std::make_shared<std::string>(bytes);
    return banks;
  }
  static constexpr int LOW = -1, HIGH = -2;

 private:
  int count_ = 0;
};

constexpr int LOW = Cartridge::LOW, HIGH = Cartridge::HIGH;

inline ChipSynth memorySynth() {
  return ChipSynth([](const std::string&, const std::string&) -> Result<std::string> { return fail("no files here"); });
}

}  // namespace sound

// `Dive`: down to the bottom of the sea, and up again.
#pragma once

#include <optional>
#include <string>

#include "base/table.hpp"

namespace gen3 {

class Field;
struct MapDef;

class Dive {
 public:
  enum Code { NOWHERE, EMERGE, DOWN };
  struct Destination {
    std::string map;
    int x = 0, y = 0;
  };
  struct DiveWarp {
    Code code = NOWHERE;
    Destination to = {};
  };

  explicit Dive(Field& field) : field_(field) {}

  bool enabled() const;
  void install();     // registers the field effects that scripts start by number
  void syncAvatar();  // every step: the avatar is under water if the map is
  bool tryDiveDown();
  bool tryEmerge();
  bool useDive(int slot, const Value& dez);  // `slot` from 0; no `dez`: the creature in that slot
  bool isActive() const { return task_ != 0; }

  static bool isDiveable(std::optional<int> behaviour);
  static bool isUnableToEmerge(std::optional<int> behaviour);
  static bool isUnderwaterMap(const MapDef* def);
  DiveWarp trySetDiveWarp();  // from where the player is

 private:
  bool isOpen(const Destination& to, bool up) const;
  std::optional<Destination> destination(const char* direction);
  bool isFieldIdle() const;
  bool startScript(std::string_view label, std::string_view other = {});

  Field& field_;
  int task_ = 0, tasks_ = 0;  // the running one's number; 0: none
};

}  // namespace gen3

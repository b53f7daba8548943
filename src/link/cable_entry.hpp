// `CableEntry`: the lobby of the cable club: a player without a connection opens a group or asks to join one. The script that led here
// waits until it is over.
#pragma once

#include "link/client.hpp"
#include "link/link_battle.hpp"

namespace links {

namespace link_type {  // what both machines want to do; they must agree on it
enum {
  TRADE = 0x1133,
  BATTLE = 0x2211,
  SINGLE_BATTLE = 0x2233,
  DOUBLE_BATTLE = 0x2244,
  MULTI_BATTLE = 0x2255,
  BATTLE_TOWER_50 = 0x2266,
  BATTLE_TOWER_OPEN = 0x2277,
  RECORD_MIX = 0x3311,
  BERRY_BLENDER = 0x4411,
  MYSTERY_EVENT = 0x5501,
  CONTEST = 0x6601,
  CONTEST_OTHER = 0x6602
};
}

int arenaLinkType(int mode);                  // of a battle mode
std::string_view activityName(int linkType);  // the relay's name for the activity, "contest" for both kinds of contest; empty: it has none
std::string relayRoomName(int linkType, int contestCategory);  // the relay's name for such a room; empty: there is none

class CableEntry {
 public:
  struct Row {
    std::string id, label;
    bool disabled = false;
  };

  CableEntry(gen3::Game& game, Client& client, std::function<void()> connect, std::function<void(Linkup)> tell)
      : game_(game), client_(client), connect_(std::move(connect)), tell_(std::move(tell)) {}

  gen3::Space::SpecialAnswer run(gen3::ScriptContext& ctx, const LinkupSpec& spec, std::function<void()> handshake);

  // --- for the lobby's page
  bool isOpen() const { return phase_ != Phase::Over; }
  std::vector<Row> rows() const;
  void select(size_t row);
  void cancel();
  std::string title() const;
  size_t cursor = 0;

 private:
  enum class Phase : uint8_t { Over, Connect, Mode, List, Ask, Starting, Waiting, Ready };

  bool poll();
  void enter(Phase phase);
  void openGroup();
  void finish(Linkup code);
  Value room() const { return client_.room; }  // the player's own, or the one that the player asked to join
  std::vector<Value> joinRequests() const;     // players who want to join and have no answer yet
  size_t members() const;

  gen3::Game& game_;
  Client& client_;
  std::function<void()> connect_, handshake_;
  std::function<void(Linkup)> tell_;  // the script that waits
  LinkupSpec spec_;
  std::string wire_, previousMatch_, shownRequest_;  // the previous match; whose request is shown
  std::set<std::string> answered_;
  Phase phase_ = Phase::Over;
  bool isLeader_ = false, seen_ = false;
  int polls_ = 0, missing_ = 0;
};

}  // namespace links

// `Space`: the scripts of the running session: what the cartridge brings, who may start one, and what they remember. The owner makes one;
// while it lives the game's `space` leads to it.
#pragma once

#include <set>

#include "base/logger.hpp"
#include "gen3/scripts/interaction_scripts.hpp"
#include "gen3/scripts/script_vm.hpp"

namespace gen3 {

class Space {
 public:
  // A special: whether the script must wait for `ctx.stateWait`, and what it answers.
  struct SpecialAnswer {
    bool wait = false;
    Value result = {};
  };
  using Special = std::function<SpecialAnswer(ScriptContext& ctx)>;

  explicit Space(Game& game);
  ~Space();

  Game& game;
  ScriptVm vm{*this};
  InteractionScripts interactions;
  Ref<Table> bundle;                                     // never null once it was asked for; null: it is read again
  std::function<void(Table& bundle)> patchBundle;        // texts in another language
  std::map<std::string, Special, std::less<>> specials;  // open: each room adds its own, by the cartridge's names

  // --- what is there
  const Table& ensureBundle();
  int attachEventsToMaps(const Table& maps);
  std::string scriptKey(std::string_view label);  // empty: none
  bool hasScript(std::string_view key);
  std::string text(std::string_view key);   // of a script's line; what is no key is said as it stands
  bool isSign(std::string_view key) const;  // somebody put it up on this map
  template <class... V>
  void tell(std::string_view what, const V&... values) {  // the log, once
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    if (std::string line = Logger::message(what, list); told_.insert(line).second) Logger::warn("[game3/script] %s", line);
  }

  // --- runs
  void begin();  // the session's
  void finish();
  bool active() const { return active_; }
  const Value store() const { return game.session ? Value(game.session->store) : Value(); }
  bool startScript(std::string_view key, const Value& localId = {}, int dir = 0);  // false: one runs, or it has no rows
  bool startLabel(std::string_view label, const Value& localId = {}, int dir = 0) { return startScript(scriptKey(label), localId, dir); }
  bool runMapScript(std::string_view map, std::string_view kind);  // "onEnter", "onLoad": at once
  bool runOnFrame();                                               // → one began
  void runOnReturnToField();
  void returnToField() { runOnReturnToField(); }
  void runOnDiveWarp(std::string_view map);
  bool pendingOnFrame = false, deferOnFrameForFade = false;
  void persistSession();

  // --- people and floors
  bool objectVisible(const Value& def) const;  // its flag is not set
  Value resolveObjectGraphicsId(const Value& def) const;
  std::string stepCallbackFor(std::string_view map) const;  // empty: none
  void setStepCallback(std::string_view name);              // of the current map
  int stepCallbackSetting = 0;                              // another number after each setting

  void pollWalkaway(const core::Input& input);  // who turns away from a sign has read it

 private:
  void setFloor(std::string_view map, std::string_view kind, const Value& onEnter);

  bool active_ = false;
  std::map<std::string, std::string, std::less<>> stepCallbacks_;
  std::set<std::string> told_;
};

}  // namespace gen3

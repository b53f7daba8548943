// `Space`: the scripts of the running session: the cartridge's bundle of scripts and texts, the specials, and the functions that start a
// script. `game.space` refers to it while it exists.
#pragma once

#include <set>

#include "base/logger.hpp"
#include "gen3/scripts/interaction_scripts.hpp"
#include "gen3/scripts/script_vm.hpp"

namespace gen3 {

class Space {
 public:
  // The answer of a special: whether the script has to wait for `ctx.stateWait`, and the result.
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
  Ref<Table> bundle;                                     // null: read by the next `ensureBundle`
  std::function<void(Table& bundle)> patchBundle;        // replaces texts for another language
  std::map<std::string, Special, std::less<>> specials;  // by the cartridge's names; services add their own

  // --- scripts and texts
  const Table& ensureBundle();
  int attachEventsToMaps(const Table& maps);
  std::string scriptKey(std::string_view label);  // empty: none
  bool hasScript(std::string_view key);
  std::string text(std::string_view key);   // an unknown key is returned as the text itself
  bool isSign(std::string_view key) const;  // it belongs to a sign of the current map
  template <class... V>
  void warnOnce(std::string_view what, const V&... values) {  // logs each message once
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    if (std::string line = Logger::message(what, list); warned_.insert(line).second) Logger::warn("[game3/script] %s", line);
  }

  // --- runs
  void begin();  // at the start of a session
  void finish();
  bool active() const { return active_; }
  const Value store() const { return game.session ? Value(game.session->store) : Value(); }
  bool startScript(std::string_view key, const Value& localId = {}, int dir = 0);  // false: a script is running, or there is no such script
  bool startLabel(std::string_view label, const Value& localId = {}, int dir = 0) { return startScript(scriptKey(label), localId, dir); }
  bool runMapScript(std::string_view map, std::string_view kind);  // "onEnter" "onLoad" …; within this step
  bool runOnFrame();                                               // → a script began
  void runOnReturnToField();
  void returnToField() { runOnReturnToField(); }
  void runOnDiveWarp(std::string_view map);
  bool pendingOnFrame = false, deferOnFrameForFade = false;
  void persistSession();

  // --- people and floors
  bool objectVisible(const Value& def) const;  // true if the object's flag is not set
  Value resolveObjectGraphicsId(const Value& def) const;
  std::string stepCallbackFor(std::string_view map) const;  // empty: none
  void setStepCallback(std::string_view name);              // for the current map
  int stepCallbackSetting = 0;                              // changes with each `setStepCallback`

  void pollWalkaway(const core::Input& input);  // ends a sign's script when the player turns away

 private:
  void updateStepCallback(std::string_view map, std::string_view kind, const Value& onEnter);

  bool active_ = false;
  std::map<std::string, std::string, std::less<>> stepCallbacks_;
  std::set<std::string> warned_;
};

}  // namespace gen3

// `DiscordPresence`: shows the player's activity on Discord, and receives requests of friends to join. All of it is optional: nothing fails
// for the caller, and a missing Discord only adds a line to the log.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/random.hpp"
#include "core/service_owner.hpp"
#include "events/runtime.hpp"
#include "host/process.hpp"

namespace core {
class GameVersion;
}
namespace host {
class Clock;
class System;
}  // namespace host

namespace shell {

class DiscordPresence {
 public:
  static constexpr double MIN_UPDATE_INTERVAL = 2, RECONNECT_INTERVAL = 30;
  static constexpr uint32_t MAX_BODY = 65536;

  struct Links {
    host::System& system;
    host::Clock& clock;
    events::Runtime& runtime;
    const core::GameVersion& versions;
    std::string application;  // the program's application id at Discord; empty: no presence
    std::function<Result<std::unique_ptr<host::Stream>>(const std::string& path)> connect = [](const std::string& path) {
      return host::connectLocal(path);
    };
  };
  explicit DiscordPresence(Links links);
  ~DiscordPresence();

  void init(const Ref<core::ServiceOwner>& game);  // null: for the launcher
  bool ensureLauncher();                           // false: a game uses it, or it is not available
  void update();                                   // once a frame, in games and in the launcher
  void shutdown();
  bool enabled() const { return enabled_; }

  // The lobby that friends can join: 32 hexadecimal digits; any other text withdraws it.
  void setJoinSecret(std::string_view token, int size = 1, int most = 2);
  std::function<void(const std::string& token)> joinHandler;  // set while the launcher has the window
  void handleJoinRequest(std::string_view secret);

  std::string locationName(const Value& mapId, const Value& map) const;

 private:
  enum class Activity { Menu, Exploring, Battle, Launcher };
  struct Frame {
    uint32_t opcode;
    std::string body;
  };

  // --- discord_presence.cpp: the connection
  bool connect();
  void disconnect();  // disconnects until the next attempt
  void connectAndTell();
  bool send(uint32_t opcode, std::string_view body);
  bool command(std::string_view name, Value arguments, std::string_view event = {});
  std::optional<Frame> receive(std::string header, double seconds);
  void poll();
  void flush(bool force = false);
  std::vector<std::string> endpoints() const;
  std::string nonce();

  // --- discord_presence_texts.cpp: the texts
  void listen();
  void updateLocation(const Value& mapId, const Value& map, Activity activity, std::string battle = {});
  void updateActivity(Activity activity, std::string battle = {});
  void battleStarted(const Value& battle);
  void screenPushed(const Value& state);
  std::pair<std::string, std::string> lines() const;
  std::string say(std::string_view text) const;
  std::string speciesName(const Value& species) const;
  Value game() const { return Ref<core::ServiceOwner>(game_.get()); }

  Links links_;
  const bool windows_;
  SeededRandom chance_;  // only for nonces
  std::unique_ptr<host::Stream> stream_;
  std::vector<events::Subscription> listening_;
  Weak<core::ServiceOwner> game_;

  bool enabled_ = false, ofLauncher_ = false, dirty_ = false, loggedAbsent_ = false;
  int64_t startedAt_ = 0;
  double lastSendAt_ = -1e9, nextReconnectAt_ = 0;
  std::string lastSentKey_;

  Activity activity_ = Activity::Menu;
  std::string location_, battleLabel_;
  Value mapId_;
  std::string joinSecret_;
  int partySize_ = 1, partyMax_ = 2;
};

}  // namespace shell

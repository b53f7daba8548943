// The connection to Discord's client on this machine: a local socket with frames of an opcode, a length and JSON.
#include "shell/discord_presence.hpp"

#include <unistd.h>

#include <algorithm>
#include <iostream>

#include "base/digests.hpp"
#include "base/json.hpp"
#include "base/logger.hpp"
#include "core/game.hpp"
#include "host/clock.hpp"
#include "host/system.hpp"

namespace shell {

static constexpr uint32_t HANDSHAKE = 0, FRAME = 1, CLOSE = 2, PING = 3, PONG = 4;

// `windows_` reads the member, as the parameter has been moved from by then; `links_` must
// therefore stay declared before it.
DiscordPresence::DiscordPresence(Links links)
    : links_(std::move(links)), windows_(links_.system.os() == "Windows"), chance_(seedFromClock()) {}
DiscordPresence::~DiscordPresence() { shutdown(); }

void DiscordPresence::init(const Ref<core::ServiceOwner>& game) {
  // Ends an earlier session first, so `init` may be called again when a game or the launcher takes
  // over. If a check below fails, presence stays off.
  shutdown();
  auto set = [this](const char* name) { return links_.system.env(name).has_value(); };
  std::string os = links_.system.os();
  if (links_.application.empty() || (os != "Linux" && os != "OS X" && !windows_)) return;
  if (links_.system.env("VASTREL_NO_DISCORD") == "1" || set("VASTREL_AUTOPILOT") || set("VASTREL_DRIVER")) return;
  enabled_ = dirty_ = true;
  ofLauncher_ = !game;
  game_ = game;
  loggedAbsent_ = false;
  startedAt_ = links_.clock.wall();
  activity_ = Activity::Menu;
  location_ = "Title screen";
  battleLabel_.clear();
  mapId_ = {};
  listen();
  connectAndTell();
}

bool DiscordPresence::ensureLauncher() {
  if (enabled_) return ofLauncher_;
  init(nullptr);
  // `init` has already sent the menu's texts if it connected. The dirty flag lets `update` send
  // the launcher's once the minimum interval has passed.
  activity_ = Activity::Launcher;
  dirty_ = true;
  return enabled_;
}

void DiscordPresence::shutdown() {
  // Drops the subscriptions first, then says goodbye while the stream still exists.
  listening_.clear();
  if (stream_) {
    command("SET_ACTIVITY", table({{"pid", getpid()}}));  // without an activity, which clears the presence
    send(CLOSE, "{}");
  }
  stream_ = nullptr;
  enabled_ = ofLauncher_ = dirty_ = false;
  lastSentKey_.clear();
  joinSecret_.clear();
}

void DiscordPresence::update() {
  if (!enabled_) return;
  if (!stream_) {
    // Changes made without a connection need no queue: a successful attempt sends the current
    // state.
    if (links_.clock.now() >= nextReconnectAt_) connectAndTell();
    return;
  }
  poll();
  if (dirty_) flush();
}

void DiscordPresence::connectAndTell() {
  // Set before the attempt, so that a failure waits 30 seconds instead of trying again every
  // frame.
  nextReconnectAt_ = links_.clock.now() + RECONNECT_INTERVAL;
  if (connect()) {
    Logger::info("discord: rich presence connected");
    loggedAbsent_ = false;
    // Forced, because a new connection knows nothing yet and must not wait for the interval.
    flush(true);
  } else if (!std::exchange(loggedAbsent_, true)) {
    Logger::info("discord: rich presence unavailable (Discord not running)");
  }
}

// Endpoints are numbered, and a sandboxed Discord has them in its own folder.
std::vector<std::string> DiscordPresence::endpoints() const {
  std::vector<std::string> folders, paths;
  for (const char* name : {"XDG_RUNTIME_DIR", "TMPDIR", "TMP", "TEMP"}) {
    std::string folder = links_.system.env(name).value_or("");
    // The path below adds its own separator.
    if (folder.ends_with('/')) folder.pop_back();
    if (!folder.empty()) folders.push_back(folder);
  }
  folders.push_back("/tmp");
  if (windows_) folders = {"\\\\.\\pipe"};
  // The number is the outer loop: endpoint 0 is tried in every folder before endpoint 1 anywhere.
  for (int number = 0; number < 10; ++number)
    for (const std::string& folder : folders)
      for (const char* inner : {"", "/app/com.discordapp.Discord", "/app/com.discordapp.DiscordCanary", "/app/com.discordapp.DiscordPTB",
                                "/snap.discord", "/snap.discord-canary"}) {
        // Pipes have no inner folders; only the empty first entry counts there.
        if (windows_ && *inner) break;
        std::string path = folder + inner + (windows_ ? "\\" : "/") + "discord-ipc-" + std::to_string(number);
        // Several variables may name the same folder, such as "/tmp", which is also added above.
        if (std::find(paths.begin(), paths.end(), path) == paths.end()) paths.push_back(std::move(path));
      }
  return paths;
}

bool DiscordPresence::connect() {
  for (const std::string& path : endpoints())
    if (auto opened = links_.connect(path)) {
      // The first endpoint that opens is used; if its handshake fails, the others wait for the
      // next attempt.
      stream_ = std::move(*opened);
      break;
    }
  if (!stream_) return false;
  std::string hello = Json::encode(table({{"v", 1}, {"client_id", links_.application}})).value_or("");
  auto reply = send(HANDSHAKE, hello) ? receive("", 1) : std::nullopt;
  // Outside Windows, silence for a second or any opcode but FRAME counts as a failed handshake.
  if (!windows_ && (!reply || reply->opcode != FRAME)) {
    stream_ = nullptr;
    return false;
  }
  lastSentKey_.clear();
  // Without this subscription no join requests would arrive in `poll`.
  command("SUBSCRIBE", {}, "ACTIVITY_JOIN");
  return true;
}

void DiscordPresence::disconnect() {
  stream_ = nullptr;
  nextReconnectAt_ = links_.clock.now() + RECONNECT_INTERVAL;
}

static void putNumber(std::string& frame, uint32_t number) {
  // Lowest byte first, whatever the machine's own order: 65536 becomes 0, 0, 1, 0.
  for (int shift = 0; shift < 32; shift += 8) frame += char(number >> shift & 255);
}
static uint32_t numberAt(std::string_view frame, size_t at) {
  uint32_t number = 0;
  // The cast to `uint8_t` keeps bytes above 127 from turning negative and filling the upper bits.
  // The caller must make sure that four bytes are there.
  for (size_t i = 0; i < 4; ++i) number |= uint32_t(uint8_t(frame[at + i])) << 8 * i;
  return number;
}

bool DiscordPresence::send(uint32_t opcode, std::string_view body) {
  std::string frame;
  putNumber(frame, opcode);
  putNumber(frame, uint32_t(body.size()));
  frame += body;
  // A frame sent only in part counts as failed, since the other side could no longer tell where
  // the next one begins.
  return stream_ && stream_->send(frame) == frame.size();
}

bool DiscordPresence::command(std::string_view name, Value arguments, std::string_view event) {
  Ref<Table> message = table({{"cmd", name}, {"args", std::move(arguments)}, {"nonce", nonce()}});
  if (!event.empty()) message->set("evt", event);
  auto text = Json::encode(message);
  return text && send(FRAME, *text);
}

// `header`: the part that was already received.
std::optional<DiscordPresence::Frame> DiscordPresence::receive(std::string header, double seconds) {
  // Collects bytes until `size` is reached, as one call may bring fewer. An error or an empty
  // answer gives up.
  auto fill = [&](std::string& bytes, size_t size) {
    while (bytes.size() < size) {
      auto more = stream_->receive(size - bytes.size(), seconds);
      if (!more || more->empty()) return false;
      bytes += *more;
    }
    return true;
  };
  // Eight bytes hold the opcode and the length. The length is checked before the body is read, so
  // a wrong number cannot ask for gigabytes.
  if (!fill(header, 8) || numberAt(header, 4) > MAX_BODY) return {};
  Frame frame{numberAt(header, 0), ""};
  if (!fill(frame.body, numberAt(header, 4))) return {};
  return frame;
}

void DiscordPresence::poll() {
  if (windows_) return;  // the named pipes there are only written to
  // May bring only part of the header; `receive` then fetches the rest.
  auto header = stream_->receive(8);
  // Nothing is waiting, which is the usual case and no error.
  if (header && header->empty()) return;
  auto frame = header ? receive(*header, 1) : std::nullopt;
  if (!frame) return disconnect();  // disconnected, or out of sync with the frames
  if (frame->opcode == PING) send(PONG, frame->body);
  if (frame->opcode != FRAME) return;
  auto message = Json::decode(frame->body);
  if (!message || !((*message)["evt"] == "ACTIVITY_JOIN")) return;
  std::string secret((*message)["data"]["secret"].text());
  // `flush` publishes "join:i:" and the token; what goes on from here is "i:" and the token.
  handleJoinRequest(secret.starts_with("join:") ? std::string_view(secret).substr(5) : secret);
}

void DiscordPresence::flush(bool force) {
  if (!stream_) return;
  double now = links_.clock.now();
  // Set before the check of the interval, so that an update held back is tried again by `update`.
  // After a send at 10.0, a change at 11.0 goes out at 12.0 or later.
  dirty_ = true;
  if (!force && now - lastSendAt_ < MIN_UPDATE_INTERVAL) return;
  auto [details, state] = lines();
  std::string key = details + "|" + state;
  // The lobby belongs to the key, so a new party size is sent even if both texts stay the same.
  if (!joinSecret_.empty()) key += "|" + joinSecret_ + "|" + std::to_string(partySize_) + "/" + std::to_string(partyMax_);
  if (force || key != lastSentKey_) {
    Ref<Table> activity = table({{"details", details},
                                 {"state", state},
                                 {"timestamps", table({{"start", startedAt_}})},
                                 {"assets", table({{"large_image", "logo"}, {"large_text", "Kivvet Tarnwick"}})}});
    if (!joinSecret_.empty()) {
      activity->set("party", table({{"id", "vastrel-" + joinSecret_.substr(0, 16)}, {"size", list({partySize_, partyMax_})}}));
      activity->set("secrets", table({{"join", "join:i:" + joinSecret_}}));
    }
    // Returns with `dirty_` still set and `lastSentKey_` unchanged; the next connection sends
    // everything again.
    if (!command("SET_ACTIVITY", table({{"pid", getpid()}, {"activity", activity}}))) return disconnect();
    lastSentKey_ = key;
    lastSendAt_ = now;
  }
  dirty_ = false;
}

std::string DiscordPresence::nonce() {
  std::string bytes;
  for (int i = 0; i < 16; ++i) bytes += char(chance_.draw(0, 255));
  bytes[6] = char((bytes[6] & 0x0f) | 0x40);  // marks it as a random UUID
  // Sets the two top bits to 10, the variant of a standard UUID.
  bytes[8] = char((bytes[8] & 0x3f) | 0x80);
  std::string text = hexText(bytes);
  // From the back to the front, so that a dash does not shift the places still to come. The result
  // is 8-4-4-4-12 digits.
  for (size_t dash : {20, 16, 12, 8}) text.insert(dash, "-");
  return text;
}

// 32 hexadecimal digits in lower case, or an empty text.
static std::string tokenOf(std::string_view text) {
  std::string token(text);
  // Upper case is accepted and lowered: "A" is 65 and becomes 97.
  for (char& c : token) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  bool valid = token.size() == 32 && token.find_first_not_of("0123456789abcdef") == token.npos;
  return valid ? token : "";
}

void DiscordPresence::setJoinSecret(std::string_view token, int size, int most) {
  // An unfit text becomes empty, and `flush` then leaves out the party and the secret.
  joinSecret_ = tokenOf(token);
  partySize_ = size;
  partyMax_ = most;
  // Does nothing without a connection; the forced `flush` after connecting includes the secret.
  flush();
}

void DiscordPresence::handleJoinRequest(std::string_view secret) {
  if (secret.empty() || activity_ == Activity::Battle) return;
  if (auto* game = dynamic_cast<core::Game*>(game_.get()))  // the player is already connected to another player
    if (game->linkSession.truthy() || (game->linkNet && !game->linkNet->closed)) return;

  // "i:" before the code names its kind. A code without such a prefix counts as kind "i".
  bool named = secret.size() > 1 && secret[1] == ':';
  std::string kind(named ? secret.substr(0, 1) : "i"), code(named ? secret.substr(2) : secret);
  // Other kinds never yield an invite here, but the event below still passes their code on to
  // listeners.
  std::string invite = kind == "i" ? tokenOf(code) : "";
  if (links_.runtime.wants(events::Event::DiscordJoinRequested))
    links_.runtime.emit(events::Event::DiscordJoinRequested,
                        table({{"code", code}, {"kind", kind}, {"invite", invite.empty() ? Value() : Value(invite)}}));
  if (invite.empty()) {
    std::cout << "[discord] not an invite token; ignoring join secret" << std::endl;
  } else if (!ofLauncher_) {
    constexpr core::ServiceOwner::Loss LEAVING{core::Strings::source("Leave this game?"), core::Strings::source("Leave")};
    // A strong reference, which `join` copies, so the game lives on until the player has answered
    // the question.
    Ref<core::ServiceOwner> game(game_.get());
    if (!game || !game->returnToLauncher) {
      std::cout << "[discord] no launcher to return to; ignoring the invite" << std::endl;
      return;
    }
    auto join = [game, invite] { game->returnToLauncher(table({{"tab", "online"}, {"invite", invite}})); };
    // With `askFirst` the player decides whether `join` runs; without it the game is left at once.
    if (game->askFirst)
      game->askFirst(LEAVING, join);
    else
      join();
  } else if (joinHandler) {
    joinHandler(invite);
  } else {
    std::cout << "[discord] online panel unavailable; ignoring the invite" << std::endl;
  }
}

}  // namespace shell

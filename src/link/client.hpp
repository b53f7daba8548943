// `Client`: this program's connection to the relay, and what the relay says of rooms and players. Update it once a frame. It reconnects
// after every error until it is closed with "quit".
#pragma once

#include "link/link.hpp"
#include "link/message_stream.hpp"

namespace links {

class Client {
 public:
  enum class State { Offline, Connecting, Online, Error };
  struct Address {
    std::string host = "127.0.0.1";
    int port;
    bool tls = false;
    static Address of(std::string_view text);  // "tls://host:port"; missing parts get the defaults for a relay on this machine
    std::string text() const;
  };

  // `startRelay`: starts a relay on this machine if none answers there; empty: that is not possible.
  explicit Client(std::function<bool(int port)> startRelay = {}) : startRelay_(std::move(startRelay)) {}
  ~Client() { close("quit"); }

  void connect(const Address& address, std::string_view name);
  void update(double now);
  void close(std::string_view reason);

  State state() const { return state_; }
  const std::string& reason() const { return reason_; }
  const std::string& id() const { return id_; }
  const Address& address() const { return address_; }

  void ask(const Ref<Table>& request);                     // {`op`, …}; the answer appears in the fields below
  Ref<Table> room, rooms, invitation;                      // the latest message of each kind; null: none
  Ref<Table> found;                                        // the room that a "look" request asked for
  std::map<std::string, std::string, std::less<>> trades;  // outcome by trade id
  Ref<Table> gifts;                                        // {`version`, `offer`}: the tickets that the relay's operator gives away
  std::string refusal;                                     // why the last request was refused
  std::shared_ptr<Link> link;                              // of the current match, or of the last one

 private:
  static constexpr double RETRY_DELAY = 3;  // seconds until it reconnects after an error

  void tryConnect();
  void retryOrClose(const std::string& why);
  void handleMessage(const Ref<Table>& message);
  void updateLink(const Ref<Table>& record);

  std::function<bool(int port)> startRelay_;
  Address address_;
  std::string name_, id_, reason_, match_;
  State state_ = State::Offline;
  std::unique_ptr<host::Connecting> connecting_;
  std::unique_ptr<MessageStream> line_;
  double now_ = 0, connectingSince_ = -1, lastSentAt_ = 0, lastReceivedAt_ = 0, retryAt_ = 0;
  bool started_ = false;
};

}  // namespace links

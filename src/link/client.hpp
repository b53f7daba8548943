// `Client`: this program's line to the relay, and what it knows of rooms and players. The shell updates it once a frame. A line that is
// lost, or was never had, is tried again until somebody closes it with "quit".
#pragma once

#include "link/line.hpp"
#include "link/link.hpp"

namespace links {

class Client {
 public:
  enum class State { Offline, Connecting, Online, Error };
  struct Address {
    std::string host = "127.0.0.1";
    int port;
    bool tls = false;
    static Address of(std::string_view text);  // "tls://host:port"; what is left out is this machine's
    std::string text() const;
  };

  // `startRelay`: of this machine, where nobody answers; empty: there is none to be had.
  explicit Client(std::function<bool(int port)> startRelay = {}) : startRelay_(std::move(startRelay)) {}
  ~Client() { close("quit"); }

  void connect(const Address& address, std::string_view name);
  void update(double now);
  void close(std::string_view reason);

  State state() const { return state_; }
  const std::string& reason() const { return reason_; }
  const std::string& id() const { return id_; }
  const Address& address() const { return address_; }

  void ask(const Ref<Table>& request);                     // {`op`, …}; the next states tell what came of it
  Ref<Table> room, rooms, invitation;                      // as the relay told last; null: none
  Ref<Table> found;                                        // the room that was looked for
  std::map<std::string, std::string, std::less<>> trades;  // what became of each
  Ref<Table> gifts;                                        // {`version`, `offer`}: what the relay's keeper gives away
  std::string refusal;                                     // of the last request
  std::shared_ptr<Link> link;                              // of the match that runs, or ran last

 private:
  static constexpr double AGAIN = 3;  // seconds after an error

  void reach();
  void lose(const std::string& why);
  void obey(const Ref<Table>& message);
  void enter(const Ref<Table>& record);

  std::function<bool(int port)> startRelay_;
  Address address_;
  std::string name_, id_, reason_, match_;
  State state_ = State::Offline;
  std::unique_ptr<host::Connecting> way_;
  std::unique_ptr<Line> line_;
  double now_ = 0, since_ = -1, spoken_ = 0, heard_ = 0, retry_ = 0;
  bool started_ = false;
};

}  // namespace links

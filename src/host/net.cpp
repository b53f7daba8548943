/*
 * Carries byte streams over local and TCP sockets and lets one thread wait for many of them. An
 * outgoing TCP connection is looked up and connected on a detached thread, which hands the socket
 * through a channel to an object that the caller polls; with TLS, that object then drives the
 * handshake before it gives the stream away. Incoming connections come from a non-blocking
 * listener. All of them use the same socket stream, which drops its socket after a failed receive
 * but keeps it after a failed send.
 */
#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <cerrno>

#include "host/net_tls.hpp"
#include "host/process.hpp"
#include "host/process_handle.hpp"
#include "host/threads.hpp"

namespace host {
namespace {

std::string reason(const std::string& what) { return what + ": " + std::generic_category().message(errno); }

class SocketStream final : public Stream {
 public:
  // `waits_` holds a flag for `send`, not a truth value: 0 lets a send block as long as the
  // socket's own time limit allows, MSG_DONTWAIT makes it return at once.
  SocketStream(Handle socket, bool waits) : socket_(std::move(socket)), waits_(waits ? 0 : MSG_DONTWAIT) {}

  Result<size_t> send(std::string_view bytes) override {
    if (!socket_) return fail("closed");
    ssize_t count = ::send(socket_.get(), bytes.data(), bytes.size(), MSG_NOSIGNAL | waits_);
    if (count >= 0) return size_t(count);
    // A full send buffer or an interrupting signal counts as nothing sent, and the caller offers
    // the same bytes again. On a waiting socket, EAGAIN means that its time limit ran out.
    if (errno == EAGAIN || errno == EINTR) return 0;
    return fail(reason("the other side is gone"));  // what it sent before can still be read
  }
  Result<std::string> receive(size_t maxBytes, double seconds) override {
    if (!socket_) return fail("closed");
    if (seconds > 0) {
      pollfd waiting{socket_.get(), POLLIN, 0};
      // The cap of an hour keeps the milliseconds within an int. The result is not looked at,
      // since the `recv` below finds out by itself whether something came.
      poll(&waiting, 1, int(std::min(seconds, 3600.0) * 1000));
    }
    std::string bytes(maxBytes, '\0');
    ssize_t count = recv(socket_.get(), bytes.data(), maxBytes, MSG_DONTWAIT);
    // Zero marks the end of the stream only if bytes were asked for: a request for none also gets
    // zero and must not close the socket.
    if (count == 0 && maxBytes > 0) return closed("the other side closed the connection");
    if (count < 0 && errno != EAGAIN && errno != EINTR) return closed(reason("the other side is gone"));
    bytes.resize(size_t(std::max<ssize_t>(count, 0)));
    return bytes;
  }
  bool open() const override { return bool(socket_); }
  int handle() const override { return socket_ ? socket_.get() : -1; }
  std::string from() const override;

 private:
  // From here on `open` is false and `handle` gives -1. The callers have built `why` already, so
  // closing the socket cannot disturb the errno that it was made from.
  tl::unexpected<std::string> closed(std::string why) {
    socket_ = Handle();
    return fail(std::move(why));
  }
  Handle socket_;
  int waits_;
};

// Of an IPv6 address only the network part: one user has a whole network of addresses.
std::string SocketStream::from() const {
  sockaddr_storage address{};
  socklen_t size = sizeof address;
  if (getpeername(handle(), reinterpret_cast<sockaddr*>(&address), &size) != 0) return {};
  char text[INET6_ADDRSTRLEN] = "";
  if (address.ss_family == AF_INET) {
    const in_addr place = reinterpret_cast<const sockaddr_in&>(address).sin_addr;
    // In host order the shift by 24 leaves the first byte; 127 there is the loopback network and
    // counts as this machine.
    return ntohl(place.s_addr) >> 24 == IN_LOOPBACKNET ? "" : inet_ntop(AF_INET, &place, text, sizeof text);
  }
  if (address.ss_family != AF_INET6) return {};
  in6_addr place = reinterpret_cast<const sockaddr_in6&>(address).sin6_addr;
  if (IN6_IS_ADDR_LOOPBACK(&place)) return {};
  // An IPv4 peer on an IPv6 socket has its address in the last four bytes, from 12 on. Written in
  // the plain form, it reads the same whichever kind of socket it came through.
  if (IN6_IS_ADDR_V4MAPPED(&place)) {
    const std::string older = inet_ntop(AF_INET, &place.s6_addr[12], text, sizeof text);
    return older.starts_with("127.") ? "" : older;
  }
  // Bytes 8 to 15 are the lower 64 bits: two addresses that end in 1:2:3:4 and 5:6:7:8 give the
  // same text if their first four groups agree.
  std::fill(place.s6_addr + 8, place.s6_addr + 16, uint8_t(0));
  return inet_ntop(AF_INET6, &place, text, sizeof text);
}

using Addresses = std::unique_ptr<addrinfo, decltype(&freeaddrinfo)>;
// The returned pointer owns the whole list, so entries taken from it are valid only while it
// lives.
Result<Addresses> lookUp(const std::string& name, int port, int flags) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_socktype = SOCK_STREAM;
  wanted.ai_flags = flags | AI_NUMERICSERV;
  if (int error = getaddrinfo(name.c_str(), std::to_string(port).c_str(), &wanted, &found)) return fail(name + ": " + gai_strerror(error));
  return Addresses(found, &freeaddrinfo);
}

std::unique_ptr<Stream> lineOver(Handle socket) {
  int on = 1;
  setsockopt(socket.get(), IPPROTO_TCP, TCP_NODELAY, &on,
             sizeof on);  // the messages of a game are small and must not wait to be sent together
  // An accepted or connected socket is itself in blocking mode; `false` makes each send carry
  // MSG_DONTWAIT instead.
  return std::make_unique<SocketStream>(std::move(socket), false);
}

// Tries the addresses in the order of the list and keeps the first that connects; a socket that
// failed closes at the end of its round. The failure names the error of the last attempt.
// `connect` blocks here, so this must stay on a worker thread.
Result<Handle> reach(const std::string& name, int port) {
  auto addresses = lookUp(name, port, 0);
  if (!addresses) return fail(addresses.error());
  for (addrinfo* at = addresses->get(); at; at = at->ai_next) {
    Handle socket(::socket(at->ai_family, at->ai_socktype | SOCK_CLOEXEC, at->ai_protocol));
    if (socket && ::connect(socket.get(), at->ai_addr, at->ai_addrlen) == 0) return socket;
  }
  return fail(reason(name));
}

// An attempt in two stages: `found_` brings the connected socket from the worker thread, then
// `secured_` holds the TLS stream while its handshake runs. The thread has its own share of the
// channel and can still push after this object is gone.
class TcpConnecting final : public Connecting {
 public:
  using Found = Channel<Result<Handle>>;

  TcpConnecting(const std::string& name, int port, TcpOptions options) : name_(name), tls_(options.tls) {
    // A name look-up cannot be cancelled: its thread is detached, and a connection that comes too late is closed again.
    if (!Thread::startDetached([found = found_, name, port] { found->push(reach(name, port)); }))
      found_->push(fail("no threads to connect on"));
  }

  std::optional<Result<std::unique_ptr<Stream>>> poll() override {
    // The channel gets a single result, so it is asked only until that came; a filled `secured_`
    // sends later calls straight to the handshake.
    if (!secured_) {
      auto found = found_->pop();
      if (!found) return {};
      if (!*found) return fail(found->error());
      auto line = lineOver(std::move(**found));
      if (!tls_) return line;
      auto secured = TlsStream::start(std::move(line), name_);
      if (!secured) return fail(secured.error());
      secured_ = std::move(*secured);
    }
    auto agreed = secured_->continueHandshake();
    if (!agreed) return fail(agreed.error());
    if (!*agreed) return {};
    return std::unique_ptr<Stream>(std::move(secured_));
  }

 private:
  std::string name_;
  bool tls_;
  std::shared_ptr<Found> found_ = std::make_shared<Found>();
  std::unique_ptr<TlsStream> secured_;
};

class TcpListener final : public Listener {
 public:
  explicit TcpListener(Handle socket) : socket_(std::move(socket)) {}
  std::unique_ptr<Stream> accept() override {
    // The listening socket is non-blocking, so with nobody at the door this returns -1 at once,
    // and the caller gets null, just as for an error.
    Handle socket(accept4(socket_.get(), nullptr, nullptr, SOCK_CLOEXEC));
    return socket ? lineOver(std::move(socket)) : nullptr;
  }
  int port() const override {
    sockaddr_in6 address{};  // the port stands at the same place in both families
    socklen_t size = sizeof address;
    // Asks the system instead of keeping the requested number, because a request for port 0 lets
    // the system choose.
    return getsockname(socket_.get(), reinterpret_cast<sockaddr*>(&address), &size) == 0 ? ntohs(address.sin6_port) : 0;
  }
  int handle() const override { return socket_.get(); }

 private:
  Handle socket_;
};

}  // namespace

std::vector<char> waitForInput(const Listener& door, const std::vector<const Stream*>& lines, double seconds) {
  std::vector<pollfd> asked{{door.handle(), POLLIN, 0}};
  // The door has index 0, so `asked[i]` belongs to `lines[i - 1]`. `poll` passes over entries with
  // a negative descriptor.
  for (const Stream* line : lines) asked.push_back({line ? line->handle() : -1, POLLIN, 0});
  poll(asked.data(), asked.size(), int(std::clamp(seconds, 0.0, 3600.0) * 1000));
  std::vector<char> speak;
  // A line without a descriptor is marked each time, because `poll` cannot speak for it: null
  // ones, and TLS streams, which name no handle. Errors and hang-ups count too, so that the caller
  // reads and learns of the end.
  for (size_t i = 1; i < asked.size(); ++i) speak.push_back(asked[i].fd < 0 || asked[i].revents != 0);
  return speak;
}

Result<std::unique_ptr<Stream>> connectLocal(const std::string& path, double timeLimit) {
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  // One byte must remain for the closing zero, which the cleared struct supplies.
  if (path.empty() || path.size() >= sizeof address.sun_path) return fail(path + ": no name for a socket");
  std::copy(path.begin(), path.end(), address.sun_path);
  Handle socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
  // A limit of 1.5 becomes 1 s and 500000 µs. Linux applies this option to `connect` as well, so
  // it has to be set first.
  timeval limit{time_t(timeLimit), suseconds_t((timeLimit - std::floor(timeLimit)) * 1e6)};
  setsockopt(socket.get(), SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
  if (::connect(socket.get(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) return fail(reason(path));
  return std::make_unique<SocketStream>(std::move(socket), true);
}

std::unique_ptr<Connecting> connect(const std::string& name, int port, TcpOptions options) {
  return std::make_unique<TcpConnecting>(name, port, options);
}

Result<std::unique_ptr<Listener>> listen(const std::string& address, int port) {
  // AI_NUMERICHOST takes only a written-out address, so no name server is asked. Of the list, only
  // the first entry is used.
  auto addresses = lookUp(address, port, AI_NUMERICHOST | AI_PASSIVE);
  if (!addresses) return fail(addresses.error());
  const addrinfo& place = **addresses;
  Handle socket(::socket(place.ai_family, place.ai_socktype | SOCK_CLOEXEC | SOCK_NONBLOCK, place.ai_protocol));
  int on = 1;
  // Must come before `bind`: it lets the port be taken again while old connections on it still
  // linger in TIME_WAIT.
  setsockopt(socket.get(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  if (bind(socket.get(), place.ai_addr, place.ai_addrlen) != 0 || ::listen(socket.get(), 64) != 0)
    return fail(reason(address + ":" + std::to_string(port)));
  return std::make_unique<TcpListener>(std::move(socket));
}

}  // namespace host

// `TlsStream`: TLS over any stream. Nothing here waits; the other side must prove its name by the system's certificates.
#pragma once

#include "host/process.hpp"

struct ssl_st;

namespace host {

class TlsStream final : public Stream {
 public:
  static Result<std::unique_ptr<TlsStream>> start(std::unique_ptr<Stream> line, const std::string& name);
  ~TlsStream() override;

  Result<bool> continueHandshake();  // goes on with the handshake; true once it is done, a failure for a side that is not trusted

  Result<size_t> send(std::string_view bytes) override;
  Result<std::string> receive(size_t maxBytes, double seconds) override;
  bool open() const override { return open_ && line_->open(); }

 private:
  TlsStream(std::unique_ptr<Stream> line, ssl_st* tls) : line_(std::move(line)), tls_(tls) {}
  Result<> flush();
  tl::unexpected<std::string> closed(std::string why);
  Result<bool> fetch(double seconds);  // true: something new came

  std::unique_ptr<Stream> line_;
  ssl_st* tls_;
  std::string waiting_;  // encrypted, not sent yet
  bool open_ = true;
};

}  // namespace host

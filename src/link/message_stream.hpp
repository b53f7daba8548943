// `MessageStream`: JSON messages over a byte stream, each preceded by its length. Nothing here blocks, and everything received is limited.
#pragma once

#include "base/table.hpp"
#include "host/process.hpp"

namespace links {

class MessageStream {
 public:
  static constexpr size_t MAX_MESSAGE = 65536;  // bytes of one message
  static constexpr int MAX_DEPTH = 16;

  explicit MessageStream(std::unique_ptr<host::Stream> stream) : stream_(std::move(stream)) {}

  void send(const Ref<Table>& message);
  void forward(std::string_view text);  // for a message that is already encoded
  Ref<Table> receive();                 // null: no complete message has arrived
  void update();                        // sends what is still buffered
  void close(std::string_view reason);
  bool open() const { return reason_.empty(); }
  const std::string& reason() const { return reason_; }
  const std::string& text() const { return text_; }             // the last message received, as JSON
  const host::Stream* stream() const { return stream_.get(); }  // null: closed
  bool sending() const { return !out_.empty(); }

 private:
  static constexpr size_t MAX_UNSENT = 2 << 20;  // bytes that may wait to be sent; beyond that the peer has stopped reading

  std::unique_ptr<host::Stream> stream_;
  std::string in_, out_, text_, reason_;
};

}  // namespace links

// `Line`: whole messages over a stream of bytes, each a JSON object behind its length. Nothing here waits, and whatever comes is limited.
#pragma once

#include "base/table.hpp"
#include "host/process.hpp"

namespace links {

class Line {
 public:
  static constexpr size_t MOST = 65536;  // bytes of one message
  static constexpr int DEPTH = 16;

  explicit Line(std::unique_ptr<host::Stream> stream) : stream_(std::move(stream)) {}

  void send(const Ref<Table>& message);
  void forward(std::string_view text);  // a message that is text already
  Ref<Table> receive();                 // null: nothing whole has come
  void update();                        // what still waits goes out
  void close(std::string_view reason);
  bool open() const { return reason_.empty(); }
  const std::string& reason() const { return reason_; }
  const std::string& text() const { return text_; }             // of the message that came last
  const host::Stream* stream() const { return stream_.get(); }  // null: closed
  bool sending() const { return !out_.empty(); }

 private:
  static constexpr size_t UNREAD = 2 << 20;  // then nobody listens any more

  std::unique_ptr<host::Stream> stream_;
  std::string in_, out_, text_, reason_;
};

}  // namespace links

/*
 * Frames JSON messages with a four-byte length and moves them over a stream that may take or give
 * only part of the bytes at a time. Outgoing frames gather in `out_` until `update` gets them out;
 * incoming bytes gather in `in_` until `receive` finds a whole frame. Both directions share one
 * state: once `close` has recorded a reason, nothing more is sent or received.
 */
#include "link/message_stream.hpp"

#include "base/json.hpp"

namespace links {

void MessageStream::close(std::string_view reason) {
  if (!open()) return;
  // A last try to flush: what the stream does not take now is never sent.
  update();
  reason_ = reason;
  stream_ = nullptr;
}

void MessageStream::send(const Ref<Table>& message) {
  if (auto text = Json::encode(message)) forward(*text);
}

void MessageStream::forward(std::string_view text) {
  if (!open()) return;
  if (text.size() > MAX_MESSAGE || out_.size() + text.size() > MAX_UNSENT) return close(text.size() > MAX_MESSAGE ? "size" : "slow");
  // Lowest byte first, as `receive` reads it: a length of 300 becomes 44, 1, 0, 0.
  for (int i = 0; i < 4; ++i) out_ += char(text.size() >> (8 * i));
  out_ += text;
  update();
}

void MessageStream::update() {
  while (stream_ && !out_.empty()) {
    auto sent = stream_->send(out_);
    if (!sent) out_.clear();  // the peer has closed; what it sent before can still be read
    if (!sent || *sent == 0) return;
    out_.erase(0, *sent);
  }
}

Ref<Table> MessageStream::receive() {
  while (open()) {
    if (in_.size() >= 4) {
      size_t size = 0;
      for (int i = 0; i < 4; ++i) size |= size_t(uint8_t(in_[size_t(i)])) << (8 * i);
      if (size > MAX_MESSAGE) {
        close("size");
        return nullptr;
      }
      if (in_.size() >= 4 + size) {
        text_ = in_.substr(4, size);
        in_.erase(0, 4 + size);
        auto message = Json::decode(text_, MAX_DEPTH);
        if (!message || !message->isTable()) {
          close("form");
          return nullptr;
        }
        return Ref<Table>(message->table());
      }
    }
    auto bytes = stream_->receive(4096);
    if (!bytes) {
      close("lost");
      return nullptr;
    }
    if (bytes->empty()) return nullptr;
    in_ += *bytes;
  }
  return nullptr;
}

}  // namespace links

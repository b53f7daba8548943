/*
 * Runs the client side of TLS over another stream, with OpenSSL working on two memory buffers
 * instead of a socket. `fetch` moves received bytes from the line into the read buffer; `flush`
 * moves what OpenSSL produced into `waiting_` and on to the line, as far as that takes it. The
 * handshake and reading both loop over this: let OpenSSL work, flush, fetch when it wants input.
 * `start` only prepares; the first bytes go out with `continueHandshake`.
 */
#include "host/net_tls.hpp"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace host {
namespace {

// Used twice by `send`: it takes nothing while more than these 65536 encrypted bytes wait, and at
// most as many plain bytes per call, which bounds the backlog.
constexpr size_t MOST_UNSENT = 1 << 16;

std::string failureText(ssl_st* tls) {
  if (long why = SSL_get_verify_result(tls); why != X509_V_OK) return std::string("not trusted: ") + X509_verify_cert_error_string(why);
  const char* text = ERR_reason_error_string(ERR_peek_last_error());
  return std::string("no secure connection: ") + (text ? text : "unknown error");
}

}  // namespace

Result<std::unique_ptr<TlsStream>> TlsStream::start(std::unique_ptr<Stream> line, const std::string& name) {
  std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_client_method()), &SSL_CTX_free);
  if (!context) return fail("no secure connections here");
  SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
  SSL_CTX_set_default_verify_paths(context.get());
  SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
  ssl_st* tls = SSL_new(context.get());  // keeps the context
  if (!tls) return fail("no secure connections here");
  // From here the stream owns `tls`, so an early return frees it, together with the two buffers
  // that it is given next.
  std::unique_ptr<TlsStream> stream(new TlsStream(std::move(line), tls));
  SSL_set_bio(tls, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
  SSL_set_connect_state(tls);
  SSL_set_tlsext_host_name(tls, name.c_str());
  // The host name above only tells the other side which certificate to show; this call makes the
  // verification compare the certificate with the name.
  if (!SSL_set1_host(tls, name.c_str())) return fail(name + ": no name to ask for");
  return stream;
}

TlsStream::~TlsStream() {
  if (SSL_is_init_finished(tls_) && line_->open()) {
    SSL_shutdown(tls_);
    (void)flush();
  }
  SSL_free(tls_);
}

Result<bool> TlsStream::continueHandshake() {
  while (true) {
    // SSL_get_error also looks at this thread's error queue, where an old entry would falsify the
    // verdict on the next call.
    ERR_clear_error();
    int done = SSL_do_handshake(tls_);
    std::string why = done == 1 || SSL_get_error(tls_, done) == SSL_ERROR_WANT_READ ? "" : failureText(tls_);
    (void)flush();  // the other side is told why, too
    if (!why.empty()) return fail(why);
    if (done == 1) return true;
    auto came = fetch(0);
    // `came` already says what the caller needs: the failure of the line, or false for a handshake
    // that is not done yet.
    if (!came || !*came) return came;
  }
}

Result<size_t> TlsStream::send(std::string_view bytes) {
  auto sent = flush();
  if (!sent) return fail(sent.error());
  if (bytes.empty() || waiting_.size() > MOST_UNSENT) return 0;
  ERR_clear_error();
  int taken = SSL_write(tls_, bytes.data(), int(std::min<size_t>(bytes.size(), MOST_UNSENT)));
  if (taken <= 0) return SSL_get_error(tls_, taken) == SSL_ERROR_WANT_READ ? Result<size_t>(0) : fail(failureText(tls_));
  sent = flush();
  if (!sent) return fail(sent.error());
  return size_t(taken);
}

Result<std::string> TlsStream::receive(size_t maxBytes, double seconds) {
  std::string bytes(maxBytes, '\0');
  while (true) {
    ERR_clear_error();
    int count = SSL_read(tls_, bytes.data(), int(std::min<size_t>(maxBytes, 1 << 30)));
    if (count > 0) {
      bytes.resize(size_t(count));
      return bytes;
    }
    int why = SSL_get_error(tls_, count);
    if (why == SSL_ERROR_ZERO_RETURN) return closed("the other side closed the connection");
    if (why != SSL_ERROR_WANT_READ) return closed(failureText(tls_));
    (void)flush();
    // Only the first round may wait. `exchange` leaves 0 for the later ones, so a record that
    // arrives in pieces cannot stretch the time limit.
    auto came = fetch(std::exchange(seconds, 0));
    if (!came) return closed(came.error());
    if (!*came) return std::string();
  }
}

tl::unexpected<std::string> TlsStream::closed(std::string why) {
  open_ = false;
  return fail(std::move(why));
}

Result<> TlsStream::flush() {
  BIO* outgoing = SSL_get_wbio(tls_);
  // New bytes go behind those that the line did not take before, since TLS records must arrive in
  // order.
  size_t had = waiting_.size(), fresh = BIO_ctrl_pending(outgoing);
  waiting_.resize(had + fresh);
  if (fresh) BIO_read(outgoing, waiting_.data() + had, int(fresh));
  while (!waiting_.empty()) {
    auto sent = line_->send(waiting_);
    if (!sent) return fail(sent.error());
    if (*sent == 0) break;
    waiting_.erase(0, *sent);
  }
  return {};
}

Result<bool> TlsStream::fetch(double seconds) {
  auto bytes = line_->receive(65536, seconds);
  if (!bytes) return fail(bytes.error());
  if (!bytes->empty()) BIO_write(SSL_get_rbio(tls_), bytes->data(), int(bytes->size()));
  return !bytes->empty();
}

}  // namespace host

/*
 * Runs real connections against a peer in the same thread: plain TCP, a local socket, and TLS with
 * a home-made certificate. Because one thread plays both sides, calls have to return without
 * waiting for the peer, or after a short time limit, and the tests repeat them until something is
 * decided. An empty answer from receive means that nothing has come yet, while a failure means
 * that the line is gone.
 */
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <filesystem>

#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/process.hpp"
#include "host/threads.hpp"

namespace host {
namespace {

// Until `f` answers something, a few seconds at most.
template <class F>
auto soon(F f) {
  // Asks up to 5001 times with a millisecond between. The last answer comes back even if it is a
  // no, so a caller has to check it.
  auto answer = f();
  for (int i = 0; i < 5000 && !answer; ++i) {
    systemClock().sleep(0.001);
    answer = f();
  }
  return answer;
}

// Asks only for what is still lacking, so bytes beyond `size` are left in the stream. A failure or
// five seconds of silence ends it early, and the caller sees that from the shorter result.
std::string receiveAll(Stream& stream, size_t size) {
  std::string bytes;
  while (bytes.size() < size) {
    auto more = stream.receive(size - bytes.size(), 5);
    if (!more || more->empty()) break;
    bytes += *more;
  }
  return bytes;
}

TEST(Streams, TalkOverTcpUntilOneSideCloses) {
  // Port 0 lets the system choose a free one, which port() then tells.
  auto listener = listen("127.0.0.1", 0);
  ASSERT_TRUE(listener) << listener.error();
  EXPECT_FALSE((*listener)->accept());
  auto connecting = connect("localhost", (*listener)->port());
  // The answer has two layers: the outer one is empty while the connection is undecided, the inner
  // one holds the stream or the reason for failing.
  auto decided = soon([&] { return connecting->poll(); });
  ASSERT_TRUE(decided && *decided) << decided->error();
  auto near = std::move(**decided), far = soon([&] { return (*listener)->accept(); });
  ASSERT_TRUE(far);

  EXPECT_EQ(near->receive(), "");
  EXPECT_EQ(near->send("hello"), 5u);
  EXPECT_EQ(receiveAll(*far, 5), "hello");
  size_t taken = 0;  // a peer that does not read stops the sender, but never makes it wait
  while (size_t now = near->send(std::string(1 << 20, 'x')).value()) taken += now;
  EXPECT_EQ(receiveAll(*far, taken).size(), taken);

  far->send("last words").value();
  far.reset();
  // The first send after the peer has closed may still succeed, as the system learns of the
  // closing only from the reply. So it is repeated until it fails. What the peer said before must
  // be readable even then.
  soon([&] { return !near->send("anybody?"); });  // no signal ends the program
  EXPECT_EQ(receiveAll(*near, 10), "last words");
  EXPECT_FALSE(soon([&] { return !near->receive(); }) && near->open());

  int port = (*listener)->port();
  listener->reset();
  auto refused = connect("127.0.0.1", port);
  EXPECT_FALSE(*soon([&] { return refused->poll(); }));
  auto unknown = connect("no.such.name.invalid", 80);
  unknown.reset();  // does not wait for the look-up
  // Without threads the answer must be there at the first poll, and it must be a failure. The
  // switch has to go back on, or it would stay off for later tests.
  setThreadsAvailable(false);
  EXPECT_FALSE(*connect("127.0.0.1", port)->poll());
  setThreadsAvailable(true);
}

TEST(Streams, TalkOverALocalSocket) {
  sockaddr_un address{AF_UNIX, {}};
  std::string path = std::filesystem::temp_directory_path() / ("tarnwick-socket-" + std::to_string(getpid()));
  // The address starts as zeros and the copy leaves the last byte alone, so the path always has
  // its end.
  path.copy(address.sun_path, sizeof address.sun_path - 1);
  EXPECT_FALSE(connectLocal(path));
  int server = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  // From here on the system completes connections by itself, so connectLocal can succeed before
  // accept is called.
  ASSERT_EQ(::listen(server, 1), 0);
  auto stream = connectLocal(path, 0.02);
  ASSERT_TRUE(stream) << stream.error();
  int peer = accept(server, nullptr, nullptr);
  EXPECT_EQ((*stream)->send("ping"), 4u);
  EXPECT_EQ((*stream)->receive(8, 0.001), "");
  size_t most = size_t(1) << 22;
  EXPECT_LT((*stream)->send(std::string(most, 'x')).value_or(0), most);  // the peer does not read: the time limit ends the call
  close(peer);
  EXPECT_FALSE((*stream)->send("ping"));
  EXPECT_FALSE((*stream)->receive());
  EXPECT_FALSE((*stream)->open());
  close(server);
  unlink(path.c_str());
  EXPECT_FALSE(connectLocal(std::string(200, 'p')));
}

// A server with a certificate of its own making for "localhost", served from this very thread.
struct Secure {
  std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context{SSL_CTX_new(TLS_server_method()), &SSL_CTX_free};
  std::string certificate = std::filesystem::temp_directory_path() / ("tarnwick-certificate-" + std::to_string(getpid()));
  std::unique_ptr<Listener> listener = std::move(listen("127.0.0.1", 0).value());
  std::unique_ptr<Stream> line;
  // Belongs to this struct and goes with `line`: serve() makes a new one only when there is no
  // line, so whoever drops the line to meet another client must free this, too.
  SSL* tls = nullptr;

  // Subject and issuer are the same name and the key signs its own certificate, so a client trusts
  // it only when told to. The file written here is what a client can be pointed to.
  Secure() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* x = X509_new();
    // Versions count from zero: 2 means version 3, the one that has extensions such as the names
    // below.
    X509_set_version(x, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(x), 1);
    X509_gmtime_adj(X509_getm_notBefore(x), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x), 3600);
    X509_set_pubkey(x, key);
    X509_NAME* name = X509_get_subject_name(x);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    X509_set_issuer_name(x, name);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
    X509_add_ext(x, names, -1);
    X509_sign(x, key, EVP_sha256());
    SSL_CTX_use_certificate(context.get(), x);
    SSL_CTX_use_PrivateKey(context.get(), key);
    BIO* file = BIO_new_file(certificate.c_str(), "w");
    PEM_write_bio_X509(file, x);
    BIO_free(file);
    X509_EXTENSION_free(names);
    X509_free(x);
    EVP_PKEY_free(key);
  }
  ~Secure() {
    SSL_free(tls);
    unlink(certificate.c_str());
  }
  // One round: sends back whatever it receives.
  void serve() {
    if (!line) {
      line = listener->accept();
      if (!line) return;
      tls = SSL_new(context.get());
      // TLS reads and writes memory only, and serve() carries the bytes between that and the
      // socket. SSL_free releases both buffers.
      SSL_set_bio(tls, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
      SSL_set_accept_state(tls);
    }
    auto bytes = line->receive();
    if (bytes && !bytes->empty()) BIO_write(SSL_get_rbio(tls), bytes->data(), int(bytes->size()));
    char buffer[4096];
    // Reading also drives the handshake. Its replies wait in the outgoing buffer even when no text
    // has come, so the next loop must run in either case.
    for (int count; (count = SSL_read(tls, buffer, sizeof buffer)) > 0;) SSL_write(tls, buffer, count);
    for (int count; (count = BIO_read(SSL_get_wbio(tls), buffer, sizeof buffer)) > 0;) (void)line->send({buffer, size_t(count)});
  }
  Result<std::unique_ptr<Stream>> meet(const std::string& name) {
    // Without this, serve() would go on with the old line and never accept the new client.
    SSL_free(std::exchange(tls, nullptr));
    line.reset();
    auto connecting = connect(name, listener->port(), {.tls = true});
    auto decided = soon([&] {
      serve();
      return connecting->poll();
    });
    return decided ? std::move(*decided) : fail("never decided");
  }
};

TEST(Streams, TrustOnlyWhoCanProveTheName) {
  Secure server;
  auto stranger = server.meet("localhost");
  ASSERT_FALSE(stranger);
  EXPECT_TRUE(stranger.error().starts_with("not trusted: self")) << stranger.error();

  // OpenSSL takes its trusted certificates from the file named here. The certificate is now known,
  // but it names only "localhost", so the numeric address must still fail.
  setenv("SSL_CERT_FILE", server.certificate.c_str(), 1);
  auto wrongName = server.meet("127.0.0.1");
  ASSERT_FALSE(wrongName);
  EXPECT_TRUE(wrongName.error().starts_with("not trusted: IP address mismatch")) << wrongName.error();

  auto trusted = server.meet("localhost");
  unsetenv("SSL_CERT_FILE");
  ASSERT_TRUE(trusted) << trusted.error();
  EXPECT_EQ((*trusted)->send("hello"), 5u);
  auto answer = soon([&] {
    server.serve();
    auto bytes = (*trusted)->receive();
    // An empty answer would count as a success and end the waiting, so it is turned into a
    // failure.
    return bytes && !bytes->empty() ? bytes : fail("nothing yet");
  });
  EXPECT_EQ(answer, "hello");
  server.line.reset();
  EXPECT_TRUE(soon([&] { return !(*trusted)->receive(); }));
  EXPECT_FALSE((*trusted)->open());
}

}  // namespace
}  // namespace host

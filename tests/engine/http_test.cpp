/*
 * Checks the HTTP client against servers on this machine: what goes over the wire, which failure
 * is reported as what, on which thread answers arrive, and how cookies, proxies, certificates and
 * open connections are treated. Three kinds of servers take part: Peer for ordinary handlers, Wire
 * for the exact bytes of one request, and WireServer for canned or broken answers. Requests go out
 * either through send(), which gives a task, or through exchange(), which holds the calling
 * thread, and several tests demand the same of both. A reset of the world or cancelRequests() ends
 * whatever is still open.
 */
#include "engine/http/http.h"

#include <httplib.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <set>
#include <thread>

#include "test_world.h"
#include "wire_server.h"

namespace {

/// A server of its own on a free port of this machine.
template <class Server>
class Peer {
 public:
  template <class... Arguments>
  explicit Peer(Arguments... arguments) : server(arguments...) {
    server.set_keep_alive_max_count(1);  // or its end waits for silent connections
    // Bound before the thread starts, so the port is known and address() can be used once the
    // constructor returns.
    _port = server.bind_to_any_port("127.0.0.1");
    _thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
  }
  ~Peer() {
    // Joining works only after the stop, which ends the listening. Whatever the handlers refer to
    // must outlive this object, so tests declare it before the peer.
    server.stop();
    _thread.join();
  }
  std::string address(const std::string& path, const std::string& scheme = "http") const {
    return scheme + "://127.0.0.1:" + std::to_string(_port) + path;
  }
  Server server;

 private:
  int _port = 0;
  std::thread _thread;
};

/// Reads one raw request from a socket, so that a test sees exactly what went over the wire.
class Wire {
 public:
  explicit Wire(const std::string& answer =
                    "HTTP/1.1 418 I'm a teapot\r\nX-One: 1\r\nContent-Length: 0\r\n"
                    "Connection: close\r\n\r\n")
      : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    // The port stays 0, which lets the system choose a free one; getsockname then tells which.
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(_socket, reinterpret_cast<sockaddr*>(&place), sizeof place);
    // Listening begins before the thread does, so a client may connect as soon as the constructor
    // is done.
    listen(_socket, 1);
    socklen_t size = sizeof place;
    getsockname(_socket, reinterpret_cast<sockaddr*>(&place), &size);
    port = ntohs(place.sin_port);
    _thread = std::thread([this, answer] {
      int peer = accept(_socket, nullptr, nullptr);
      char bytes[4096];
      // Reads up to the empty line that ends the headers and doesn't wait for a body.
      while (seen.find("\r\n\r\n") == seen.npos) {
        ssize_t got = read(peer, bytes, sizeof bytes);
        if (got <= 0) break;
        seen.append(bytes, size_t(got));
      }
      [[maybe_unused]] ssize_t put = write(peer, answer.data(), answer.size());
      close(peer);
    });
  }
  std::string finish() {
    // The thread writes to seen without a lock, so it may be read only after the join. Somebody
    // has to connect once, or accept never returns and this waits for good.
    if (_thread.joinable()) _thread.join();
    return seen;
  }
  ~Wire() {
    finish();
    close(_socket);
  }
  int port;
  std::string seen;

 private:
  int _socket;
  std::thread _thread;
};

// Gives the kind of failure, or nothing when the answer came. Exceptions other than HttpError pass
// through, so a refused request isn't mistaken for a failed one.
std::optional<HttpError::Kind> failure(const Task<HttpResponse>& task) {
  try {
    task.wait();
  } catch (const HttpError& error) {
    return error.kind;
  }
  return {};
}

}  // namespace

class HttpTest : public TestWorld {};

TEST_F(HttpTest, SendsAddressesAndHeadersUnchangedAndAddsNone) {
  Wire wire;
  // The double slash, the dots and the brackets are there because a tidying client would rewrite
  // them.
  HttpRequest request{.method = "POST", .address = fmt::format("http://127.0.0.1:{}//a/../b?t[x]=1", wire.port)};
  request.headers = {{"X-Game", "12 "}, {"A-Second", "b"}, {"X-Game", "c"}, {"X-Empty", ""}};
  HttpResponse response = httpClient().send(request).wait();
  // The space after 12, the order and the repeated X-Game survive. Beyond the given headers there
  // are just Host and the length of the missing body: no agent and no accepted types.
  EXPECT_EQ(wire.finish(), fmt::format("POST //a/../b?t[x]=1 HTTP/1.1\r\nHost: 127.0.0.1:{}\r\nX-Game: 12 \r\n"
                                       "A-Second: b\r\nX-Game: c\r\nX-Empty:\r\nContent-Length: 0\r\n\r\n",
                                       wire.port));
  EXPECT_EQ(response.status, 418);
  EXPECT_EQ(response.reason, "I'm a teapot");
  EXPECT_EQ(response.headers.at(0), std::make_pair(std::string("X-One"), std::string("1")));
}

TEST_F(HttpTest, TheSystemsProxyIsForTheWayOutAlone) {
  WireServer here, proxy;
  here.answer("here");
  proxy.answer("far away");
  for (const char* name : {"http_proxy", "https_proxy"}) setenv(name, proxy.address().c_str(), 1);
  // Keeps the colon, so it can be put straight behind either name of this machine.
  const std::string port = here.host().substr(here.host().find(':'));
  auto answer = [](const std::string& address) { return httpClient().send({.address = address}).wait().body; };
  for (const char* name : {"127.0.0.1", "localhost"}) EXPECT_EQ(answer("http://" + (name + port)), "here") << name;
  // Names ending in .invalid never resolve, so only the proxy can have answered.
  EXPECT_EQ(answer("http://game.invalid/?id=1"), "far away");
  // Just the one request: those to this machine went past the proxy.
  EXPECT_EQ(proxy.takeRequests().size(), 1u);
  HttpClient own;
  own.setProxy(proxy.address());
  EXPECT_EQ(own.send({.address = here.address()}).wait().body, "far away") << "whoever names one, means it";
  // The environment belongs to the whole process; left set, it would send later tests through a
  // proxy that is gone.
  for (const char* name : {"http_proxy", "https_proxy"}) unsetenv(name);
}

TEST_F(HttpTest, RunsManyAtOnceAndKeepsCookiesApartByClient) {
  Peer<httplib::Server> peer;
  std::atomic<int> waiting = 0;
  peer.server.Post("/echo", [&](const httplib::Request& request, httplib::Response& response) {
    ++waiting;  // answers only once all four have arrived
    // Gives the others up to 500 * 2 ms, about a second. A client that sent one request after
    // another would leave the first alone here, and it would answer 500.
    for (int tries = 0; waiting < 4 && tries < 500; ++tries) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    response.status = waiting >= 4 ? 200 : 500;
    response.set_content(request.body, "application/octet-stream");
  });
  peer.server.Get("/login", [](const httplib::Request&, httplib::Response& response) {
    response.set_header("Set-Cookie", "token=t1; Path=/shop");
    response.set_redirect("/elsewhere");
  });
  peer.server.Get("/shop/list", [](const httplib::Request& request, httplib::Response& response) {
    response.set_content(request.get_header_value("Cookie"), "text/plain");
  });

  // The length is given because the text holds a zero byte, at which a plain string literal would
  // end.
  std::string body("a\0b\r\n", 5);
  body.append(300000, 'x');
  std::vector<Task<HttpResponse>> tasks;
  for (int i = 0; i < 4; ++i) {
    tasks.push_back(httpClient().send({.method = "POST", .address = peer.address("/echo"), .body = body}));
  }
  for (const auto& task : tasks) {
    EXPECT_EQ(task.wait().status, 200);
    EXPECT_EQ(task.wait().body, body);
  }

  HttpClient shopper, stranger;
  EXPECT_EQ(shopper.send({.address = peer.address("/login")}).wait().status, 302) << "follows no redirect";
  shopper.addCookie({.name = "mine", .value = "m", .domain = "127.0.0.1"});
  HttpResponse list = shopper.send({.address = peer.address("/shop/list")}).wait();
  // The cookie was kept although it came with a redirect, and goes out together with the one added
  // by hand.
  EXPECT_EQ(list.body, "token=t1; mine=m");
  // This answer sets no cookie itself, so the list holds those the client has for the address.
  EXPECT_EQ(list.cookies.size(), 2u);
  // /shopping merely begins with the same letters as /shop and doesn't lie below it, so only the
  // cookie without a path remains.
  EXPECT_EQ(shopper.cookies(peer.address("/shopping")).size(), 1u);
  EXPECT_EQ(stranger.send({.address = peer.address("/shop/list")}).wait().body, "");
}

TEST_F(HttpTest, TellsWhyThereIsNoAnswer) {
  Peer<httplib::Server> peer;
  peer.server.Get("/slow", [](const httplib::Request&, httplib::Response&) {
    std::this_thread::sleep_for(std::chrono::milliseconds(400));
  });
  std::string slow = peer.address("/slow?token=secret");
  // The server takes 400 ms to answer, the request waits 50 ms at most.
  auto late = httpClient().send({.address = slow, .secondsAtMost = 0.05});
  EXPECT_EQ(failure(late), HttpError::Kind::TimeOut);
  try {
    late.get();
  } catch (const HttpError& error) {
    // Error texts end up in logs, so what the query carries must not appear in them.
    EXPECT_EQ(std::string(error.what()).find("secret"), std::string::npos) << error.what();
  }

  HttpRequest given{.address = slow};
  auto cancelled = httpClient().send(given);
  // The cancelling reaches the request that was already sent, through the caller's own copy.
  given.cancel.cancel();
  EXPECT_EQ(failure(cancelled), HttpError::Kind::Cancelled);
  EXPECT_EQ(failure(httpClient().send({.address = "http://127.0.0.1:1/"})), HttpError::Kind::NoConnection);

  Wire mail("220 ready for your letters\r\n");
  EXPECT_EQ(failure(httpClient().send({.address = fmt::format("http://127.0.0.1:{}/", mail.port)})),
            HttpError::Kind::NoAnswer)
      << "the address is good, but nobody speaks HTTP there";

  // These are mistakes of the caller and so no HttpError. A line break in a header or in the
  // method would otherwise add lines of its own to the request.
  for (const HttpRequest& broken : {HttpRequest{.address = "file:///etc/hostname"}, HttpRequest{.address = "http://"},
                                    HttpRequest{.address = slow, .headers = {{"A", "b\r\nC: d"}}},
                                    HttpRequest{.method = "GET / HTTP/1.1\r\nX", .address = slow}}) {
    EXPECT_THROW(httpClient().send(broken).wait(), std::invalid_argument) << broken.address;
  }

  auto open = httpClient().send({.address = slow});
  // Ends open requests at once: the task has failed without anybody waiting for it, and none is
  // counted any more.
  resetWorld();
  EXPECT_TRUE(open.hasFailed());
  EXPECT_EQ(countOpenRequests(), 0);
}

TEST_F(HttpTest, SendsNothingTwiceAlsoWhenAnOpenConnectionEndsWithoutAnAnswer) {
  WireServer server;
  HttpClient client;
  // A score is the kind of request that must not be repeated: the server may have counted it even
  // though its answer got lost.
  const HttpRequest score{.method = "POST", .address = server.address() + "/scores?value=5"};
  auto onOwnThread = [&](const HttpRequest& request) { return failure(client.send(request)); };
  auto onThisThread = [&](const HttpRequest& request) -> std::optional<HttpError::Kind> {
    try {
      client.exchange(request);
    } catch (const HttpError& error) {
      return error.kind;
    }
    return {};
  };
  // Both ways of sending must keep the rule, so each is brought to the same form: a failure or
  // nothing.
  for (const std::function<std::optional<HttpError::Kind>(const HttpRequest&)>& send :
       {std::function(onOwnThread), std::function(onThisThread)}) {
    server.answer("fine");
    EXPECT_EQ(send(score), std::nullopt);
    EXPECT_EQ(send(score), std::nullopt) << "over the same connection";
    server.takeRequests();
    // The connection ends before the first byte, within the headers, and after three of nine
    // promised bytes. Each time the server must have seen exactly one request.
    for (const char* answer :
         {"", "HTTP/1.1 200 OK\r\nContent-Le", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc"}) {
      server.answerRaw(answer, true);
      EXPECT_EQ(send(score), HttpError::Kind::NoAnswer) << answer;
      EXPECT_EQ(server.takeRequests().size(), 1u) << answer;
      server.answer("fine");
      // A good exchange in between, so that the next broken answer again meets a client that has
      // just been served.
      EXPECT_EQ(send(score), std::nullopt);
      server.takeRequests();
    }
    server.answer(std::string(1000, 'x'));
    EXPECT_EQ(send({.address = server.address(), .bytesAtMost = 500}), HttpError::Kind::TooLong);
  }
}

TEST_F(HttpTest, WhoeverFollowsARequestCantStopTheOthers) {
  std::atomic<bool> isFollowed = false;  // who follows a finished request is called here, where waiting is allowed
  Peer<httplib::Server> peer;
  peer.server.Get("/", [&](const httplib::Request&, httplib::Response& response) {
    while (!isFollowed) std::this_thread::yield();
    response.set_content("fine", "text/plain");
  });
  HttpClient client;
  Task<std::string> told;
  Task<HttpResponse> first = client.send({.address = peer.address("/")});
  // The first follower throws, and the second must be called all the same.
  first.onFinished([] { throw std::runtime_error("a follower with a fault"); });
  first.onFinished([&] {
    try {
      // Followers run on the thread that finishes requests. Waiting there for another request
      // would block the thread that has to finish it, so it is refused instead of hanging.
      client.send({.address = peer.address("/")}).wait();
    } catch (const std::logic_error& refused) {
      told.set(refused.what());
    }
  });
  isFollowed = true;
  EXPECT_EQ(told.wait(), "A task can't be waited for on the thread that finishes it");
  // The client still works after both the fault and the refusal.
  EXPECT_EQ(client.send({.address = peer.address("/")}).wait().body, "fine");
}

TEST_F(HttpTest, AnswersOnTheMainThreadWithinAFewSteppedFrames) {
  Peer<httplib::Server> peer;
  peer.server.Get("/", [](const httplib::Request&, httplib::Response& response) {
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    response.set_content("late", "text/plain");
  });
  std::string body;
  std::thread::id thread;
  httpClient().send({.address = peer.address("/")}).then([&](const auto& task) {
    body = task.get().body;
    // A thread id starts out as that of no thread, so the comparison below also fails if this was
    // never called.
    thread = std::this_thread::get_id();
  });
  EXPECT_EQ(body, "") << "never inside the call";
  // The server needs 30 ms, far longer than stepped frames take by themselves, so the steps have
  // to wait for the answer.
  step(3);
  EXPECT_EQ(body, "late");
  EXPECT_EQ(thread, std::this_thread::get_id());
}

TEST_F(HttpTest, AResetEndsNoRequestThatComesAfterIt) {
  Peer<httplib::Server> peer;
  peer.server.Get("/", [](const httplib::Request&, httplib::Response&) {});
  // A reset that went on cancelling after its return would hit the next round's request only now
  // and then, hence the many rounds.
  for (int i = 0; i < 100; ++i) {
    ASSERT_EQ(failure(httpClient().send({.address = peer.address("/")})), std::nullopt) << i;
    resetWorld();
  }
}

TEST_F(HttpTest, AnExchangeHoldsItsThreadAndWaitsForNoOther) {
  Peer<httplib::Server> peer;
  std::atomic<int> endless = 0;
  peer.server.Get("/endless", [&](const httplib::Request&, httplib::Response& response) {
    ++endless;
    response.set_chunked_content_provider("text/plain", [](size_t, httplib::DataSink& sink) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      return sink.write("x", 1);
    });
  });
  peer.server.Get("/", [](const httplib::Request& request, httplib::Response& response) {
    response.set_header("Set-Cookie", "a=b");
    response.set_content(request.get_header_value("Cookie") + std::string(1000, 'x'), "text/plain");
  });
  HttpClient client;
  EXPECT_EQ(client.exchange({.address = peer.address("/")}).cookies.size(), 1u);
  EXPECT_TRUE(client.exchange({.address = peer.address("/")}).body.starts_with("a=b"));
  // The second visit sent the cookie back, so the body now has 3 + 1000 bytes, three more than
  // allowed.
  EXPECT_THROW(client.exchange({.address = peer.address("/"), .bytesAtMost = 1000}), HttpError);
  // The body never ends, so the limit has to apply while it is still arriving.
  EXPECT_THROW(client.exchange({.address = peer.address("/endless"), .bytesAtMost = 200}), HttpError);
  EXPECT_THROW(client.exchange({.address = "http://127.0.0.1:1/"}), HttpError);
  EXPECT_THROW(client.exchange({.address = "ftp://127.0.0.1/"}), std::invalid_argument);
  EXPECT_THROW(client.exchange({.address = "ranks/list"}), std::invalid_argument) << "no machine is called ranks";

  Task<int> inside;  // even on the thread that all other requests run on
  // The follower runs on the thread that serves send(). Waiting for a task is refused there, but
  // exchange() does its work on the calling thread and needs no other.
  client.send({.address = peer.address("/")}).onFinished([&] {
    inside.set(client.exchange({.address = peer.address("/")}).status);
  });
  EXPECT_EQ(inside.wait(), 200);

  std::optional<HttpError::Kind> kind;
  std::thread waiting([&] {
    try {
      client.exchange({.address = peer.address("/endless")});
    } catch (const HttpError& error) {
      kind = error.kind;
    }
  });
  while (endless < 2) std::this_thread::yield();
  cancelRequests();
  EXPECT_EQ(countOpenRequests(), 0);
  // The other thread writes kind, so it may be read only after the join.
  waiting.join();
  EXPECT_EQ(kind, HttpError::Kind::Cancelled);
}

/// Each frame of the stepped clock waits for all answers: one that never comes must not hold up every frame.
TEST_F(HttpTest, WhoNeverAnswersIsWaitedForOnce) {
  std::atomic<bool> isEnding = false;  // outlives the server that asks it
  Peer<httplib::Server> peer;
  peer.server.Get("/never", [&](const httplib::Request&, httplib::Response&) {
    while (!isEnding) std::this_thread::yield();
  });
  peer.server.Get("/soon", [](const httplib::Request&, httplib::Response&) {});
  httpClient().send({.address = peer.address("/never")});
  // Gives up after 10 ms. From then on the request counts as waited for and may hold up nobody
  // again.
  waitForRequests(0.01);
  constexpr double Long = 60;
  const auto begun = std::chrono::steady_clock::now();
  // Must return at once, although the first request is still open.
  waitForRequests(Long);
  Task<HttpResponse> soon = httpClient().send({.address = peer.address("/soon")});
  waitForRequests(Long);
  EXPECT_TRUE(soon.isDone());
  // Half of a single long wait: had either call waited for the silent request, 60 seconds would
  // have passed.
  EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(30));
  // Lets the handler return; otherwise the peer's destructor would wait for it for ever.
  isEnding = true;
  cancelRequests();
}

/// For servers on this machine. It vouches for itself.
struct OwnCertificate {
  OwnCertificate() {
    // Versions count from zero, so 2 means version 3, which extensions need.
    X509_set_version(certificate.get(), 2);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("here"), -1, -1, 0);
    // Issuer and subject are the same name, which makes it its own authority.
    X509_set_issuer_name(certificate.get(), name);
    // The tests reach the server by its number, so the certificate has to name the address; the
    // common name "here" wouldn't match.
    std::unique_ptr<X509_EXTENSION, decltype(&X509_EXTENSION_free)> place(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1"), X509_EXTENSION_free);
    X509_add_ext(certificate.get(), place.get(), -1);
    X509_set_pubkey(certificate.get(), key.get());
    // Comes last, because the signature covers all that was set before.
    X509_sign(certificate.get(), key.get(), EVP_sha256());
  }
  std::string text() const {
    std::unique_ptr<BIO, decltype(&BIO_free)> memory(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_X509(memory.get(), certificate.get());
    char* letters = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &letters);
    // Copies the text while the buffer that owns it still lives.
    return {letters, size_t(size)};
  }
  std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{EVP_RSA_gen(2048), EVP_PKEY_free};
  std::unique_ptr<X509, decltype(&X509_free)> certificate{X509_new(), X509_free};
};

TEST_F(HttpTest, RefusesACertificateThatNobodyVouchesFor) {
  OwnCertificate own;
  Peer<httplib::SSLServer> peer(own.certificate.get(), own.key.get());
  // Nobody told this client to trust the certificate, so the handshake fails before any request is
  // sent.
  EXPECT_EQ(failure(httpClient().send({.address = peer.address("/", "https")})), HttpError::Kind::NoConnection);
}

TEST_F(HttpTest, AConnectionThatItsServerHasEndedTakesNoRequest) {
  OwnCertificate own;
  Peer<httplib::SSLServer> peer(own.certificate.get(), own.key.get());
  // Replaces the single request per connection that Peer sets, as this test is about connections
  // that stay open.
  peer.server.set_keep_alive_max_count(100);
  peer.server.set_keep_alive_timeout(1);  // seconds
  std::set<int> connections;
  std::atomic<int> scores = 0;
  peer.server.Post("/score", [&](const httplib::Request& request, httplib::Response&) {
    // The client's port tells connections apart: one more port means one more connection.
    connections.insert(request.remote_port);
    ++scores;
  });
  HttpClient client;
  client.trust(own.text());
  const HttpRequest score{.method = "POST", .address = peer.address("/score", "https")};
  const std::function<void()> ways[] = {[&] { client.send(score).wait(); }, [&] { client.exchange(score); }};
  for (const auto& send : ways) {
    connections.clear(), scores = 0;
    for (int i = 0; i < 5; ++i) EXPECT_NO_THROW(send());
    EXPECT_EQ(connections.size(), 1u) << "what follows at once needs no new one";
    // Longer than the second for which the server keeps a silent connection, so it has ended this
    // one by now.
    std::this_thread::sleep_for(std::chrono::milliseconds(1300));
    // The client has to notice the end before it sends. Using the old connection would fail, and a
    // repeated score could count twice.
    EXPECT_NO_THROW(send());
    EXPECT_EQ(connections.size(), 2u);
    // Five and one: each score arrived exactly once.
    EXPECT_EQ(scores, 6);
  }
}

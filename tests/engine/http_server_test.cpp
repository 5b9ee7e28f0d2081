/*
 * Checks the HTTP server from both sides: with the engine's own client for routes and answers, and
 * with raw sockets for peers that send nonsense, promise too much or say nothing. The routes
 * answer with a line naming the route and all they received, so one comparison covers matching,
 * decoding, headers and body. Well-behaved requests are made while the rude connections are still
 * open, to show that these block nobody.
 */
#include "engine/http/http_server.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <list>

#include "test_world.h"

namespace {

/// A peer that says whatever it likes.
class RudePeer {
 public:
  explicit RudePeer(const HttpServer& server) : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    std::string address = server.address();
    // The port is whatever follows the last colon of the server's address; the socket wants it in
    // network byte order.
    place.sin_port = htons(uint16_t(std::stoi(address.substr(address.rfind(':') + 1))));
    connect(_socket, reinterpret_cast<sockaddr*>(&place), sizeof place);
  }
  ~RudePeer() { close(_socket); }
  /// Says it `times` over, as long as somebody listens.
  void say(const std::string& text, int times = 1) {
    // MSG_NOSIGNAL turns writing to a closed connection into a failed send; without it the signal
    // would end the whole test program. The first failure stops the repeating.
    while (times-- > 0 && send(_socket, text.data(), text.size(), MSG_NOSIGNAL) > 0) {
    }
  }

 private:
  int _socket;
};

}  // namespace

class HttpServerTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    auto tell = [](const char* route) {
      return [route](const ReceivedRequest& request) {
        std::string text = route;
        for (const auto& [name, value] : request.places) text += " " + name + "=" + value;
        for (const auto& [name, value] : request.query) text += " ?" + name + "=" + value;
        // The header is asked for in small letters though ask() sends X-One, so names must match
        // in either case. Without a body the line ends in a space.
        return jsonResponse(text + " " + request.header("x-one").value_or("-") + " " + request.body);
      };
    };
    // Stands before /configs/all, which it matches as well: a server that took the first fit would
    // answer "one" there.
    server.on("GET", "/configs/{tag}", tell("one"));
    server.on("GET", "/configs/all", tell("all"));
    server.on("POST", "//boatrace/join", tell("join"));
    server.on("GET", "/broken", [](const ReceivedRequest&) -> HttpResponse { throw std::runtime_error("no idea"); });
    server.start();
  }
  HttpResponse ask(const std::string& method, const std::string& address, std::optional<std::string> body = {}) {
    return httpClient()
        .send({.method = method, .address = server.address() + address, .headers = {{"X-One", "1"}}, .body = body})
        .wait();
  }
  HttpServer server;
};

TEST_F(HttpServerTest, FindsTheRouteThatSaysMost) {
  struct Case {
    const char *method, *address, *answer;
  };
  // The path is split before it is decoded, so %2F gives a slash inside the tag rather than
  // another part. A query name without a value counts as empty.
  for (const Case& asked :
       {Case{"GET", "/configs/all", "all 1 "}, Case{"GET", "/configs/a%2Fb%20c", "one tag=a/b c 1 "},
        Case{"GET", "/configs/x?a=1&b=%26&c", "one tag=x ?a=1 ?b=& ?c= 1 "}}) {
    EXPECT_EQ(ask(asked.method, asked.address).body, asked.answer) << asked.address;
  }
  std::string body(300000, 'x');
  EXPECT_EQ(ask("POST", "//boatrace/join", body).body, "join 1 " + body);
  for (const char* unknown : {"/configs/", "/configs", "/configs/a/b", "/boatrace/join"}) {
    EXPECT_EQ(ask("GET", unknown).status, 404) << unknown;
  }
  EXPECT_EQ(ask("GET", "/broken").status, 500);
  // Only the handler that threw is logged; the unknown addresses before it are not.
  EXPECT_EQ(logged().size(), 1u);
}

TEST_F(HttpServerTest, SilentConnectionsKeepNobodyOutForLong) {
  // A list never moves its elements. A growing vector would copy the peers, and the destructors of
  // the old ones would close the sockets that the copies share.
  std::list<RudePeer> silent;
  for (int i = 0; i < 400; ++i) silent.emplace_back(server);
  auto begun = std::chrono::steady_clock::now();
  EXPECT_EQ(ask("GET", "/configs/all").body, "all 1 ");
  EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(15));
}

TEST_F(HttpServerTest, OutlivesRubbishAndSilence) {
  // These two peers are temporaries: their connections close as soon as they have spoken, while
  // the five below stay open until the test ends.
  RudePeer(server).say("\x16\x03\x01 what?\r\n\r\n");
  RudePeer(server).say(std::string(1 << 16, 'x'), 16);
  RudePeer endless(server), large(server), chunked(server), half(server), silent(server);
  endless.say("GET /configs/all HTTP/1.1\r\n");
  // Up to 600 KB of header lines without the empty line that would end them.
  endless.say("A: b\r\n", 100000);
  large.say("POST //boatrace/join HTTP/1.1\r\nHost: a\r\nContent-Length: 99999999999\r\n\r\n");
  large.say(std::string(1 << 16, 'x'), 64);
  chunked.say("POST //boatrace/join HTTP/1.1\r\nHost: a\r\nTransfer-Encoding: chunked\r\n\r\n");
  // 10000 is hexadecimal for 65536, the length of the text, so each chunk is valid. Up to 4 MB
  // come, and never the empty chunk that ends a body.
  chunked.say("10000\r\n" + std::string(1 << 16, 'x') + "\r\n", 64);
  // Promises ten bytes and sends three, so the server is left waiting for the rest.
  half.say("POST //boatrace/join HTTP/1.1\r\nHost: a\r\nContent-Length: 10\r\n\r\nabc");
  EXPECT_EQ(ask("GET", "/configs/all").body, "all 1 ");

  auto begun = std::chrono::steady_clock::now();
  server.stop();
  EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::milliseconds(500)) << "waits for nobody";
}

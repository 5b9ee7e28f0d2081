/*
 * Runs a small HTTP server on the loopback interface so that tests can see the exact bytes a
 * client sends. One thread accepts connections and starts another for each, which gathers a whole
 * request, stores it and sends the current answer. The test's thread sets answers and takes
 * requests, so both are guarded by one mutex.
 */
#pragma once

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// A server on a free port of this machine that keeps every request as it came over the wire, byte by byte, and always
/// gives the answer that it was told last.
class WireServer {
 public:
  // The port is left at zero, which makes the system choose a free one; getsockname then tells
  // which. The thread starts last, when the socket is listening.
  WireServer() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(_socket, reinterpret_cast<sockaddr*>(&place), sizeof place);
    listen(_socket, 64);
    socklen_t size = sizeof place;
    getsockname(_socket, reinterpret_cast<sockaddr*>(&place), &size);
    _port = ntohs(place.sin_port);
    _accepting = std::thread([this] { accept(); });
  }
  ~WireServer() {
    // The shutdown wakes the blocked accept, and after the join no more peers can be added. Each
    // peer is woken, joined and only then closed, so that no thread uses a descriptor that may
    // have been given out again.
    shutdown(_socket, SHUT_RDWR);
    _accepting.join();
    close(_socket);
    for (auto& [peer, thread] : _peers) {
      shutdown(peer, SHUT_RDWR);
      thread.join();
      close(peer);
    }
  }

  std::string host() const { return "127.0.0.1:" + std::to_string(_port); }
  std::string address() const { return "http://" + host(); }

  // Extra headers must each end in "\r\n", because Content-Length follows directly. A body "hi"
  // gives a length of 2.
  void answer(const std::string& body, const std::string& status = "200 OK", const std::string& headers = "") {
    answerRaw("HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
              body);
  }
  /// Whole, headers and all; `thenHangUp` for an answer that is cut.
  void answerRaw(const std::string& answer, bool thenHangUp = false) {
    std::lock_guard lock(_mutex);
    _answer = answer;
    _hangUp = thenHangUp;
  }
  // Requests are handed over once: the next call returns just those that came since.
  std::vector<std::string> takeRequests() {
    std::lock_guard lock(_mutex);
    return std::exchange(_requests, {});
  }

 private:
  void accept() {
    for (int peer; (peer = ::accept(_socket, nullptr, nullptr)) >= 0;) {
      int yes = 1;
      setsockopt(peer, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
      _peers.emplace_back(peer, std::thread([this, peer] { serve(peer); }));
    }
  }

  // The length of the whole request: with the headers ending at 60 and a Content-Length of 5 it is
  // 60 + 4 + 5 = 69, the 4 being the blank line. Without that header, find returns npos, which is
  // not below headersEnd, and the body counts as 0.
  static size_t lengthOf(const std::string& request, size_t headersEnd) {
    size_t place = request.find("Content-Length: ");
    size_t body = place < headersEnd ? std::stoul(request.substr(place + 16)) : 0;
    return headersEnd + 4 + body;
  }

  void serve(int peer) {
    std::string seen;
    char bytes[1 << 14];
    for (ssize_t got; (got = read(peer, bytes, sizeof bytes)) > 0;) {
      seen.append(bytes, size_t(got));
      size_t end = seen.find("\r\n\r\n");
      // A request may arrive in several pieces, so reading goes on until headers and body are
      // complete.
      if (end == seen.npos || seen.size() < lengthOf(seen, end)) continue;
      std::string answer;
      bool hangUp;
      {
        std::lock_guard lock(_mutex);
        // Stored before the answer is sent, so a client that has its answer can count on its
        // request being in the list. The emptied buffer is ready for the next request on the same
        // connection.
        _requests.push_back(std::exchange(seen, {}));
        answer = _answer;
        hangUp = _hangUp;
      }
      for (size_t sent = 0; sent < answer.size();) {
        // send may take only a part, hence the loop. MSG_NOSIGNAL keeps a client that has gone
        // from ending the process with SIGPIPE.
        ssize_t put = send(peer, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
        if (put <= 0) return;
        sent += size_t(put);
      }
      // This only ends the traffic, and the next read then ends the loop. The descriptor is closed
      // by the destructor.
      if (hangUp) shutdown(peer, SHUT_RDWR);
    }
  }

  int _socket, _port = 0;
  std::mutex _mutex;
  std::string _answer;
  bool _hangUp = false;
  std::vector<std::string> _requests;
  std::list<std::pair<int, std::thread>> _peers;  // only the accepting thread adds to them
  std::thread _accepting;
};

/*
 * Answers the game's account requests over HTTP and keeps the results in a database. A device
 * first registers and receives an access token and a refresh token; every player route then passes
 * through answerPlayer, which turns the access token into a player id before the handler runs.
 * Tokens aren't stored: they are signed with a secret that is kept in the database, and ownerOf
 * checks them by computing the signature again. The database and the secret are loaded together by
 * the first call to state().
 */
#include "local_servers/backend_server/backend_server.h"

#include "engine/ciphers/ciphers.h"
#include "engine/data/json.h"
#include "engine/store/database.h"

// The tables are created only where they don't exist, so opening a file that is already filled
// keeps its rows.
struct BackendServer::State {
  explicit State(const std::string& file) : database(file) {
    database.runAll(R"(
      CREATE TABLE IF NOT EXISTS secrets (name TEXT PRIMARY KEY, value) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS players (id TEXT PRIMARY KEY, game, device, advertising, UNIQUE (game, device)) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS profiles (player TEXT PRIMARY KEY, profile) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS tags (player TEXT PRIMARY KEY, tag, company) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS progress (player, type, value, time);
      CREATE TABLE IF NOT EXISTS purchases (purchase TEXT PRIMARY KEY, player, product, price, currency, time) WITHOUT ROWID;
    )");
    // Random bytes are drawn at each opening, but OR IGNORE drops them when a secret is already
    // there. Tokens given out before a restart therefore stay valid. The insert also ensures that
    // the query below finds a row.
    database.run("INSERT OR IGNORE INTO secrets VALUES ('tokens', ?)", toHexadecimal(randomBytes(32)));
    auto secrets = database.run("SELECT value FROM secrets WHERE name = 'tokens'");
    secrets.next();
    tokenSecret = secrets.text(0);
  }
  Database database;
  // Used for signing as the hexadecimal text itself, 64 characters for 32 bytes; it isn't decoded
  // first.
  std::string tokenSecret;
};

BackendServer::BackendServer(BackendServerOptions options) : _options(std::move(options)) {}
BackendServer::~BackendServer() = default;

BackendServer::State& BackendServer::state() {
  // _state is assigned only after State has been fully built, so an exception in its constructor
  // leaves it empty and a later call tries again.
  if (!_state) openOrStartAnew(_options.file, [this] { _state = std::make_unique<State>(_options.file); });
  return *_state;
}

namespace {

constexpr const char* NotSound = "The request is not as it should be.";
HttpResponse refuse(int status, const std::string& why) { return {.status = status, .body = why}; }
HttpResponse done(const std::string& text = "") { return {.status = 200, .body = text}; }

}  // namespace

void BackendServer::answerOn(HttpServer& server) {
  // These routes can't ask for an access token: a new device has none yet, and a refresh is needed
  // when the old one has ended. refreshTokens checks its own token instead.
  struct ForAnybody {
    const char *verb, *path;
    Handler handler;
  };
  for (const ForAnybody& route : {ForAnybody{"POST", "/v1/users", &BackendServer::registerDevice},
                                  {"POST", "/token/refresh", &BackendServer::refreshTokens}}) {
    // The handler is copied into the lambda, because the route table is gone once this method
    // returns.
    server.on(route.verb, route.path,
              [this, handler = route.handler](const ReceivedRequest& request) { return (this->*handler)(request); });
  }
  struct ForPlayers {
    const char *verb, *path;
    PlayerHandler handler;
  };
  for (const ForPlayers& route : {ForPlayers{"GET", "/v1/profiles", &BackendServer::tellProfile},
                                  {"PUT", "/v1/profiles", &BackendServer::keepProfile},
                                  {"GET", "/v1/user-tags", &BackendServer::tellTag},
                                  {"POST", "/v1/user-tags", &BackendServer::keepTag},
                                  {"POST", "/v2/progress", &BackendServer::hearProgress},
                                  {"POST", "/v1/verification/google", &BackendServer::hearPurchase}}) {
    server.on(route.verb, route.path, [this, handler = route.handler](const ReceivedRequest& request) {
      return answerPlayer(request, handler);
    });
  }
}

// "Bearer abc" yields the token "abc"; a missing header becomes an empty text, which fails the
// prefix test and ends in 401. Handlers get the player's id from the token and not from the
// request, so a new player route should be added to the table that leads through here.
HttpResponse BackendServer::answerPlayer(const ReceivedRequest& request, PlayerHandler handler) {
  const std::string key = request.header("Authorization").value_or("");
  constexpr std::string_view Scheme = "Bearer ";
  std::string player = key.starts_with(Scheme) ? ownerOf(key.substr(Scheme.size()), TokenKind::Access) : "";
  return player.empty() ? refuse(401, "Log in first.") : (this->*handler)(request, player);
}

// --- who is asking ---

HttpResponse BackendServer::registerDevice(const ReceivedRequest& request) {
  const Json asked = parseJson(request.body);
  const std::string game = request.header("X-GAME-ID").value_or(""), device = readText(asked, "deviceId"),
                    advertising = readText(asked, "vendorAdId");
  // The game and the device together identify a player, so neither may be empty. The advertising
  // id may be.
  if (game.empty() || device.empty()) return refuse(400, NotSound);
  Database& database = state().database;
  // For a known pair of game and device the fresh UUID is dropped and only the advertising id
  // changes. The id must therefore be read back below, as the one just made may not be the
  // player's.
  database.run("INSERT INTO players VALUES (?, ?, ?, ?) ON CONFLICT (game, device) DO UPDATE SET advertising = ?",
               makeUuid(), game, device, advertising, advertising);
  auto found = database.run("SELECT id FROM players WHERE game = ? AND device = ?", game, device);
  found.next();
  const std::string player = found.text(0);
  Json user = {
      {"id", player}, {"username", "player-" + player.substr(0, 8)}, {"deviceId", device}, {"vendorAdId", advertising}};
  // makeTokens returns finished JSON text. Joining the parts by hand keeps it an object; as a
  // value in a Json it would become a quoted string.
  return jsonResponse("{\"user\":" + writeJson(user) + ",\"token\":" + makeTokens(player) + "}");
}

// Both tokens are made anew, so the 90 days of the refresh token start again with each renewal.
HttpResponse BackendServer::refreshTokens(const ReceivedRequest& request) {
  std::string player = ownerOf(request.queried("refreshToken").value_or(""), TokenKind::Refresh);
  return player.empty() ? refuse(401, "This token is not good for another one.") : jsonResponse(makeTokens(player));
}

// Builds a JWT: header, payload and signature, each in base64url and joined by dots. The signature
// covers the first two parts with the dot between them. At second 1000000 an access token gets exp
// 1086400 and a refresh token 8776000.
std::string BackendServer::makeToken(const std::string& player, TokenKind kind) {
  Json payload = {{"sub", player},
                  {"use", kind == TokenKind::Access ? "access" : "refresh"},
                  {"exp", now() + (kind == TokenKind::Access ? TokenLasts : RefreshTokenLasts)}};
  std::string text = toBase64Url(R"({"alg":"HS256","typ":"JWT"})") + "." + toBase64Url(writeJson(payload));
  return text + "." + toBase64Url(signSha256(text, state().tokenSecret));
}

std::string BackendServer::makeTokens(const std::string& player) {
  return writeJson({{"access_token", makeToken(player, TokenKind::Access)},
                    {"refresh_token", makeToken(player, TokenKind::Refresh)}});
}

std::string BackendServer::ownerOf(const std::string& token, TokenKind kind) {
  // In "aa.bb.cc" the dots are at 2 and 5: "aa.bb" is the signed text, "bb" the payload and "cc"
  // the signature. Without any dot, first + 1 wraps to 0 and the second search finds nothing
  // either.
  size_t first = token.find('.'), second = token.find('.', first + 1);
  if (first == token.npos || second == token.npos) return "";
  // The algorithm named in the token's header isn't consulted; the signature is computed the same
  // way for each token.
  const std::string text = token.substr(0, second), expected = toBase64Url(signSha256(text, state().tokenSecret));
  // The payload is parsed only after the signature has matched, so what is read below was written
  // by makeToken.
  if (!isSameSecret(token.substr(second + 1), expected)) return "";
  const Json payload = parseJson(fromBase64Url(token.substr(first + 1, second - first - 1)));
  // Both kinds carry the same signature scheme, and only "use" keeps a long-lived refresh token
  // from serving as an access token.
  bool fits = readText(payload, "use") == (kind == TokenKind::Access ? "access" : "refresh");
  // A token has already ended in the very second that exp names.
  return fits && readInteger(payload, "exp") > now() ? readText(payload, "sub") : "";
}

// --- what a player asks ---

HttpResponse BackendServer::tellProfile(const ReceivedRequest&, const std::string& player) {
  auto kept = state().database.run("SELECT profile FROM profiles WHERE player = ?", player);
  if (kept.next()) return jsonResponse(kept.text(0));
  // The default isn't stored. Its name uses the first 8 characters of the id, just as
  // registerDevice does, so both answers agree.
  return jsonResponse(writeJson({{"displayName", "player-" + player.substr(0, 8)},
                                 {"avatarIconUrl", ""},
                                 {"gender", "UNKNOWN"},
                                 {"age", 0},
                                 {"region", "OTHER"},
                                 {"platform", "ANDROID"},
                                 {"avatarIconIndex", 0},
                                 {"backgroundIndex", 0},
                                 {"frameIndex", 0},
                                 {"data", Json::object()}}));
}

HttpResponse BackendServer::keepProfile(const ReceivedRequest& request, const std::string& player) {
  const Json profile = parseJson(request.body);
  if (!profile.is_object()) return refuse(400, NotSound);
  // The new profile replaces the old one whole; nothing is merged, so a field that the request
  // leaves out is lost.
  state().database.run("INSERT OR REPLACE INTO profiles VALUES (?, ?)", player, writeJson(profile));
  return jsonResponse(writeJson(profile));
}

HttpResponse BackendServer::tellTag(const ReceivedRequest&, const std::string& player) {
  auto kept = state().database.run("SELECT tag, company FROM tags WHERE player = ?", player);
  if (!kept.next()) return done();  // nobody has given this player a tag
  return jsonResponse(writeJson({{"id", player}, {"tag", kept.text(0)}, {"company", kept.text(1)}}));
}

HttpResponse BackendServer::keepTag(const ReceivedRequest& request, const std::string& player) {
  Database& database = state().database;
  // Makes sure there is a row for the updates to hit. Each update touches one column, so sending a
  // tag first and a company later keeps both.
  database.run("INSERT OR IGNORE INTO tags VALUES (?, '', '')", player);
  if (auto tag = request.queried("tag")) database.run("UPDATE tags SET tag = ? WHERE player = ?", *tag, player);
  if (auto company = request.queried("company")) {
    database.run("UPDATE tags SET company = ? WHERE player = ?", *company, player);
  }
  return done("saved");
}

HttpResponse BackendServer::hearProgress(const ReceivedRequest& request, const std::string& player) {
  const Json report = parseJson(request.body);
  if (!report.is_object()) return refuse(400, NotSound);
  // The table has no key, so every report adds a row, a repeated one too.
  state().database.run("INSERT INTO progress VALUES (?, ?, ?, ?)", player, readText(report, "levelType"),
                       readInteger(report, "level"), now());
  return done("saved");
}

/// The same purchase may be told more than once.
HttpResponse BackendServer::hearPurchase(const ReceivedRequest& request, const std::string& player) {
  const Json report = parseJson(request.body);
  const std::string purchase = readText(report, "transactionId");
  if (purchase.empty()) return refuse(400, NotSound);
  // The transaction id alone is the key: the first report keeps its player, price and time, and a
  // repeated one changes nothing but is still answered with 200.
  state().database.run("INSERT OR IGNORE INTO purchases VALUES (?, ?, ?, ?, ?, ?)", purchase, player,
                       readText(report, "productId"), readNumber(report, "price"),
                       readText(report, "priceCurrencyCode"), now());
  return done();
}

/*
 * Keeps the log-in's tokens and user data as small text files in one folder, and renews an access
 * token once it has ended. Token and user questions read their file again through the shared
 * FileStorage, so a save or delete shows at the next question. Renewal runs from the expiry check
 * to the refresh request and on to saving the reply; a failure there clears the stored tokens and
 * is thrown on. Missing or unreadable files read as empty text, which callers turn into empty
 * tokens or a default user.
 */
#include "zorbel/api/login_files.h"

#include <cstdio>
#include <filesystem>

#include "engine/ciphers/ciphers.h"
#include "engine/files/files.h"
#include "engine/log/log.h"
#include "engine/time/clock.h"
#include "zorbel/rest/client_utils.h"
#include "zorbel/rest/json_reader.h"

namespace ZorbelApiClient {

void ConsoleLogger::Log(const std::string& message) { std::fprintf(stdout, "%s\n", shortened(message).c_str()); }
// The prefix is added before Log shortens the text, so it counts towards the shortened length.
// LogError puts its prefix on afterwards, outside the shortening.
void ConsoleLogger::LogWarning(const std::string& message) { Log("WARNING: " + message); }
void ConsoleLogger::LogError(const std::string& message) {
  std::fprintf(stderr, "ERROR: %s\n", shortened(message).c_str());
}

}  // namespace ZorbelApiClient

namespace AuthClient {

// --- files ---

FileStorage::FileStorage(std::string dataDirectory, std::shared_ptr<ILogger> logger)
    : _dataDirectory(std::move(dataDirectory)), _logger(std::move(logger)) {
  // The parameters have been moved from by now, so the checks must read the members. A folder name
  // of nothing but blanks is refused like an empty one.
  if (_dataDirectory.find_first_not_of(" \t\r\n") == std::string::npos) {
    throw ArgumentError("Data directory cannot be null or empty.", "dataDirectory");
  }
  if (!std::filesystem::is_directory(_dataDirectory)) {
    throw std::runtime_error("The specified data directory does not exist: " + _dataDirectory);
  }
}

std::string FileStorage::ReadData(const std::string& fileName) const {
  auto text = readFile(pathOf(fileName));
  // A file that isn't there is ordinary and gives empty text without a log line. One that exists
  // but gave no text is logged, yet the caller gets the same empty text and can't tell the two
  // apart.
  if (!text && std::filesystem::exists(pathOf(fileName))) {
    _logger->LogError("Error reading file " + fileName + ": it can't be opened");
  }
  return text.value_or("");
}

void FileStorage::WriteData(const std::string& fileName, const std::string& data) const {
  // A failed write throws, while ReadData and DeleteFile only log: a caller must not go on
  // believing that its data was kept.
  if (!writeFile(pathOf(fileName), data)) throw std::runtime_error("File " + fileName + " can't be written");
}

void FileStorage::DeleteFile(const std::string& fileName) const {
  std::error_code problem;
  // With an error code, removing a file that isn't there is no problem, so clearing twice does no
  // harm.
  std::filesystem::remove(pathOf(fileName), problem);
  if (problem) _logger->LogError("Error deleting file " + fileName + ": " + problem.message());
}

void FileStorage::Copy(const std::string& sourceName, const std::string& targetName) const {
  // This reads past ReadData on purpose: there a missing source would come back as empty text, and
  // the copy would overwrite a good target with nothing.
  auto text = readFile(pathOf(sourceName));
  if (!text) throw std::runtime_error("File " + sourceName + " can't be copied: it is not there");
  WriteData(targetName, *text);
}

// --- tokens ---

TokenManager::TokenManager(std::shared_ptr<FileStorage> storage, std::shared_ptr<ILogger> logger,
                           ApiProvider tokenApiProvider)
    : _fileStorage(std::move(storage)), _logger(std::move(logger)), _tokenApiProvider(std::move(tokenApiProvider)) {}

// Missing, unreadable and malformed files all end as two empty tokens, so IsAuthenticated then
// says no and nothing is thrown.
TokenData TokenManager::Tokens() const {
  std::string text = _fileStorage->ReadData(File);
  if (text.empty()) return {};
  if (auto tokens = readRecord<TokenData>(text)) return *tokens;
  _logger->LogError("Failed to deserialize token data: it is no JSON");
  return {};
}

bool TokenManager::IsTokenExpired(int64_t moment, const std::string& token) {
  // The payload stands between the first two dots: in "aa.bbb.cc" they are at 2 and 6, so
  // substr(3, 3) takes "bbb". Without a dot, first + 1 wraps round to 0 and the second search
  // finds nothing either. The signature isn't checked here.
  size_t first = token.find('.'), second = token.find('.', first + 1);
  if (first == token.npos || second == token.npos) return true;
  try {
    Json payload = parseJson(fromBase64Url(token.substr(first + 1, second - first - 1)));
    const Json& end = memberOf(payload, "exp");
    // "exp" counts seconds and the moment milliseconds: an exp of 1700000000 ends the token at
    // 1700000000000, and that very millisecond already counts as ended. An exp that is no number
    // counts as ended too.
    return !end.is_number() || double(moment) >= end.get<double>() * 1000;
  } catch (const std::runtime_error&) {
    return true;
  }
}

bool TokenManager::IsTokenExpired() const {
  // Read once, so that both tests judge the same token. A refusal is tied to the token's text:
  // once a different token is saved it no longer matches, and _refused needs no reset.
  const std::string token = AccessToken();
  return token == _refused || IsTokenExpired(gameClock().utcMilliseconds(), token);
}
bool TokenManager::IsRefreshTokenExpired() const {
  return IsTokenExpired(gameClock().utcMilliseconds(), Tokens().RefreshToken);
}

void requireTokens(const Nullable<Model::TokenResponse>& response) {
  // Only the access token is required. A reply without a refresh token passes and is stored with
  // an empty one.
  if (!response || response->AccessToken.value_or("").empty()) throw std::runtime_error("the reply holds no token");
}

void TokenManager::SaveTokenResponse(const Nullable<Model::TokenResponse>& response) {
  // This has to come before the write, so that a useless reply doesn't overwrite the stored pair.
  requireTokens(response);
  TokenData tokens{response->AccessToken.value_or(""), response->RefreshToken.value_or("")};
  constexpr bool Indented = true;
  _fileStorage->WriteData(File, writeRecord(tokens, Indented));
  _logger->Log("TokenData is persisted successfully.");
}

/// A token that has ended is an ordinary thing after a long pause, and no error.
void TokenManager::tellFailure(const std::string& what, const std::exception& problem) const {
  // The cast gives null for anything but an ApiException, so network, parse and file errors are
  // logged as errors, and only a refused token as a warning.
  const auto* refusal = dynamic_cast<const ApiException*>(&problem);
  const std::string text = what + problem.what();
  refusal && refusal->RefusesToken() ? _logger->LogWarning(text) : _logger->LogError(text);
}

Routine TokenManager::EnsureValidToken() {
  try {
    // Without an access token there is nothing to renew, and the routine ends without an error;
    // whoever needs a log-in has to ask IsAuthenticated.
    if (!IsAuthenticated() || !IsTokenExpired()) co_return;
    _logger->LogWarning("Access Token expired, refreshing...");
    co_await RefreshTokens();
  } catch (const std::exception& problem) {
    tellFailure("Failed to ensure valid token: ", problem);
    // RefreshTokens has usually cleared the file already, but not when it throws for want of a
    // refresh token, which happens before its own try block. Throwing on tells the awaiting caller
    // that the session is gone.
    ClearTokens();
    throw;
  }
}

namespace {

/// The token stands in the address, and a server may repeat the address in its answer: no part of that may reach a log.
std::exception_ptr tellStatusAlone(const std::string& operation, const IApiResponse& reply) {
  // A null pointer means no error. From 400 on, the exception carries just the operation and the
  // status, not the reply's text.
  if (reply.StatusCode < 400) return nullptr;
  return std::make_exception_ptr(
      ApiException(reply.StatusCode, fmt::format("Error calling {}: status {}", operation, reply.StatusCode)));
}

}  // namespace

Routine TokenManager::RefreshTokens() {
  // The copy has to live in the routine, because the request still uses it while the routine is
  // suspended.
  const std::string refreshToken = Tokens().RefreshToken;
  if (refreshToken.empty()) throw InvalidOperation("No refresh token available");
  try {
    auto tokenApi = _tokenApiProvider();
    // Set before the call, since the failure's text is later logged by tellFailure.
    tokenApi->ExceptionFactory = tellStatusAlone;
    // Saving stands inside the try: a reply without a token or a failed write clears the tokens
    // just as a refused request does.
    SaveTokenResponse(co_await tokenApi->GrantTokenByRefreshTokenAsync(refreshToken));
  } catch (const std::exception& problem) {
    tellFailure("Failed to refresh tokens: ", problem);
    ClearTokens();
    throw;
  }
}

// --- the user ---

UserManager::UserManager(std::shared_ptr<FileStorage> storage, std::shared_ptr<ILogger> logger)
    : _fileStorage(std::move(storage)), _logger(std::move(logger)) {}

Model::User UserManager::CreateDefaultUser() {
  Model::User user;
  user.Username = "username";
  user.DeviceId = "user-device-id";
  user.VendorAdId = "user-vendor-ad-id";
  return user;
}

Model::User UserManager::DeserializeUserDataWithFallback(const std::string& text) const {
  if (text.empty()) {
    _logger->Log("User data not found, returning default user.");
    return CreateDefaultUser();
  }
  try {
    // JSON null parses well but holds no user, so it gets a warning and falls through to the
    // default. Malformed text throws a JsonError and ends there as well; other exceptions pass
    // through.
    if (auto user = readJsonAs<Nullable<Model::User>>(text)) return *user;
    _logger->LogWarning("Deserialized user is null, returning default user.");
  } catch (const JsonError& problem) {
    _logger->LogError(std::string("Failed to deserialize user data: ") + problem.what());
  }
  return CreateDefaultUser();
}

std::optional<Provider> UserManager::GetSocialProvider() const {
  const std::string name = _fileStorage->ReadData(ProviderFile);
  for (Provider provider : {Provider::GOOGLE, Provider::FACEBOOK, Provider::APPLE}) {
    // The stored text has to equal the provider's wire name exactly, as written by
    // SaveUserWithSocialProvider; even a trailing line break would make it unknown.
    if (name == ClientUtils::GetEnumMemberAttrValue(provider)) return provider;
  }
  _logger->LogWarning("Unexpected error getting user data: \"" + name + "\" is no social provider");
  return {};
}

void UserManager::SaveUser(const Model::User& user) {
  constexpr bool Indented = false;
  _fileStorage->WriteData(File, writeJson(viewOf(user), Indented));
}

void UserManager::SaveUserWithSocialProvider(const Model::User& user, Provider provider) {
  // The user goes first: if that write throws, the provider file keeps its earlier content.
  // SaveUser alone never touches the provider.
  SaveUser(user);
  _fileStorage->WriteData(ProviderFile, *ClientUtils::GetEnumMemberAttrValue(provider));
}

void UserManager::ClearUserData() {
  // DeleteFile logs a failed removal, so the second file is still tried. The backup stays.
  _fileStorage->DeleteFile(File);
  _fileStorage->DeleteFile(ProviderFile);
}

}  // namespace AuthClient

#pragma once

#include <functional>
#include <memory>

#include "engine/time/routine.h"
#include "zorbel/api/logger.h"
#include "zorbel/services/auth.h"

namespace ZorbelApiClient {

struct TokenData {
  std::string AccessToken, RefreshToken;
  template <class F>
  void fields(F& f) {
    f("access_token", AccessToken), f("refresh_token", RefreshToken);
  }
};

}  // namespace ZorbelApiClient

/// What the log-in keeps on the device: small files that only the player can read, looked into at every question.
namespace AuthClient {

using namespace Zorbel::BAuthServer;
using ZorbelApiClient::ILogger;
using ZorbelApiClient::TokenData;
using Provider = Model::SocialLoginRequest::ProviderEnum;

class FileStorage {
 public:
  /// The folder has to be there already.
  FileStorage(std::string dataDirectory, std::shared_ptr<ILogger> logger);
  std::string ReadData(const std::string& fileName) const;  ///< empty when there is none
  /// Whoever reads, or a crash, meets the old text or the new one.
  void WriteData(const std::string& fileName, const std::string& data) const;
  void DeleteFile(const std::string& fileName) const;
  void Copy(const std::string& sourceName, const std::string& targetName) const;

 private:
  std::string pathOf(const std::string& fileName) const { return _dataDirectory + "/" + fileName; }
  std::string _dataDirectory;
  std::shared_ptr<ILogger> _logger;
};

/// Throws unless a reply really logs somebody in.
void requireTokens(const Nullable<Model::TokenResponse>& response);

class TokenManager {
 public:
  /// Gives a client of the token service without any keys.
  using ApiProvider = std::function<std::shared_ptr<Api::TokenControllerApi>()>;
  TokenManager(std::shared_ptr<FileStorage> storage, std::shared_ptr<ILogger> logger, ApiProvider tokenApiProvider);

  TokenData Tokens() const;
  std::string AccessToken() const { return Tokens().AccessToken; }
  bool IsAuthenticated() const { return !AccessToken().empty(); }
  bool IsTokenExpired() const;
  bool IsRefreshTokenExpired() const;
  /// A service has refused the access token: it has ended, whatever stands in it.
  void Refused() { _refused = AccessToken(); }
  /// Whether a token has ended at a moment in UTC milliseconds. One that can't be read has.
  static bool IsTokenExpired(int64_t moment, const std::string& token);

  void SaveTokenResponse(const Nullable<Model::TokenResponse>& response);
  /// Renews an access token that has ended. When that fails the tokens are gone, and the next log-in registers anew.
  Routine EnsureValidToken();
  Routine RefreshTokens();
  void ClearTokens() { _fileStorage->DeleteFile(File); }

  // --- not called by this game, but open to whoever builds on it ---
  void Backup() { _fileStorage->Copy(File, BackupFile); }
  void Restore() { _fileStorage->Copy(BackupFile, File); }

 private:
  void tellFailure(const std::string& what, const std::exception& problem) const;

  static constexpr const char *File = "tokenData.dat", *BackupFile = "backupTokenData.dat";
  std::string _refused;
  std::shared_ptr<FileStorage> _fileStorage;
  std::shared_ptr<ILogger> _logger;
  ApiProvider _tokenApiProvider;
};

class UserManager {
 public:
  UserManager(std::shared_ptr<FileStorage> storage, std::shared_ptr<ILogger> logger);

  Model::User CurrentUser() const { return DeserializeUserDataWithFallback(_fileStorage->ReadData(File)); }
  std::optional<Provider> GetSocialProvider() const;
  void SaveUser(const Model::User& user);
  void ClearUserData();

  Model::User DeserializeUserDataWithFallback(const std::string& text) const;
  static Model::User CreateDefaultUser();

  // --- not called by this game, but open to whoever builds on it ---
  bool HasUser() const { return CurrentUser().Id != Uuid(); }
  void SaveUserWithSocialProvider(const Model::User& user, Provider provider);
  void Backup() { _fileStorage->Copy(File, BackupFile); }
  void Restore() { _fileStorage->Copy(BackupFile, File); }

 private:
  static constexpr const char *File = "user.dat", *BackupFile = "backupUser.dat", *ProviderFile = "socialProvider.dat";
  std::shared_ptr<FileStorage> _fileStorage;
  std::shared_ptr<ILogger> _logger;
};

}  // namespace AuthClient

#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

enum class ConsentStatus { Unknown, NotRequired, Required, Obtained };

struct ConsentError {
  int errorCode = 0;
  std::string message;
};

struct ConsentRequest {
  bool tagForUnderAgeOfConsent = false;
  std::vector<std::string> testDevices;
};

/// Asks the player whether ads may be requested. Answers come later, from any thread.
class ConsentService {
 public:
  using Answer = std::function<void(std::optional<ConsentError>)>;
  virtual ~ConsentService() = default;
  virtual void update(const ConsentRequest& request, Answer answer) = 0;
  virtual ConsentStatus status() const = 0;
  virtual bool canRequestAds() const = 0;
  /// Calls back also when no form was shown.
  virtual void showFormIfRequired(Answer dismissed) = 0;
  virtual bool isFormAvailable() const = 0;
  virtual void loadForm(Answer answer) = 0;
  virtual void showPrivacyForm(Answer dismissed) = 0;  ///< the player may change his mind
  virtual void reset() = 0;
};

/// A form of the program's own, and the choice kept in the store. Scripts answer the system screen "consent" with
/// "accept" or "decline".
ConsentService& consentService();
void useConsentService(std::unique_ptr<ConsentService> service);

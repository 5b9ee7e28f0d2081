/*
 * Asks the player for consent with a form of its own and keeps the answer in the store under one
 * key. That entry is the whole state: whether it exists gives the status, and what it says decides
 * about ads. Callers get their answer through the main queue or when the form is answered, with no
 * error in either case.
 */
#include "services/consent.h"

#include "engine/lifetime/world_value.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/main_queue.h"
#include "services/system_form.h"

namespace {

constexpr const char *Choice = "consent.choice", *Accepted = "accept", *Declined = "decline";

class LocalConsent final : public ConsentService {
 public:
  void update(const ConsentRequest&, Answer answer) override { succeed(std::move(answer)); }
  ConsentStatus status() const override {
    // A refusal counts as obtained too, since the player has been asked. Whether ads may be
    // requested is told by canRequestAds alone.
    return store().has(Choice) ? ConsentStatus::Obtained : ConsentStatus::Required;
  }
  bool canRequestAds() const override { return store().text(Choice) == Accepted; }
  void showFormIfRequired(Answer dismissed) override {
    status() == ConsentStatus::Required ? showPrivacyForm(std::move(dismissed)) : succeed(std::move(dismissed));
  }
  bool isFormAvailable() const override { return true; }
  void loadForm(Answer answer) override { succeed(std::move(answer)); }
  void showPrivacyForm(Answer dismissed) override {
    SystemForm form{.title = systemWords("system_consent_title"),
                    .text = systemWords("system_consent_text"),
                    .choices = {{Accepted, systemWords("system_consent_agree")},
                                {Declined, systemWords("system_consent_decline")}}};
    openSystemScreen({"consent", [form](Object& canvas) { buildSystemForm(canvas, form); },
                      [dismissed = std::move(dismissed)](const std::string& answer) {
                        // Stored before the callback, which may ask canRequestAds at once and must
                        // find the new choice.
                        store().set(Choice, answer);
                        dismissed({});
                      }});
  }
  // Without the entry the status is Required again, so showFormIfRequired asks anew.
  void reset() override { store().remove(Choice); }

 private:
  static void succeed(Answer answer) {
    mainQueue().push([answer = std::move(answer)] { answer({}); });
  }
};

ServiceSlot<ConsentService> current(&makeLocal<ConsentService, LocalConsent>);

}  // namespace

ConsentService& consentService() { return *current; }
void useConsentService(std::unique_ptr<ConsentService> service) { current = std::move(service); }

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
    return store().has(Choice) ? ConsentStatus::Obtained : ConsentStatus::Required;
  }
  bool canRequestAds() const override { return store().text(Choice) == Accepted; }
  void showFormIfRequired(Answer dismissed) override {
    status() == ConsentStatus::Required ? showPrivacyForm(std::move(dismissed)) : succeed(std::move(dismissed));
  }
  bool isFormAvailable() const override { return true; }
  void loadForm(Answer answer) override { succeed(std::move(answer)); }
  void showPrivacyForm(Answer dismissed) override {
    SystemForm form{.title = "Your privacy",
                    .text =
                        "This game can show ads, some of them for a reward. It asks for ads only if you agree. "
                        "You can change your mind in the settings.",
                    .choices = {{Accepted, "Agree"}, {Declined, "No ads"}}};
    openSystemScreen({"consent", [form](Object& canvas) { buildSystemForm(canvas, form); },
                      [dismissed = std::move(dismissed)](const std::string& answer) {
                        store().set(Choice, answer);
                        dismissed({});
                      }});
  }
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

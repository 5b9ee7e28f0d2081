#pragma once

#include <string_view>

/// Decides whether a server's certificate is accepted: as the platform does, by the authorities that it trusts.
class CertHandler {
 public:
  // --- not called by this game, but open to whoever builds on it ---
  /// `certificateData`: one certificate in its binary form.
  bool ValidateCertificate(std::string_view certificateData) const;
};

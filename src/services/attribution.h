#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

struct AttributionRecord {
  std::string trackerName, network, campaign;
};

/// Tells where an install came from. Every answer comes later, on any thread, once.
class AttributionService {
 public:
  virtual ~AttributionService() = default;
  virtual void getId(std::function<void(std::string)> answer) = 0;  ///< empty while there is none yet
  virtual void getGoogleAdId(std::function<void(std::string)> answer) = 0;
  virtual void getIdfa(std::function<void(std::string)> answer) = 0;
  virtual void getAttribution(std::function<void(std::optional<AttributionRecord>)> answer) = 0;
};

/// One random id for each install, kept in the data folder, and no record: nothing brought this player.
std::unique_ptr<AttributionService> makeLocalAttribution();
AttributionService& attributionService();
void useAttributionService(std::unique_ptr<AttributionService> service);

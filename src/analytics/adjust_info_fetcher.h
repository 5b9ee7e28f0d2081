/*
 * Passes the backend library's questions about identifiers and campaign on to AdjustHelper and
 * keeps no state of its own.
 */
#pragma once

#include "analytics/adjust_helper.h"
#include "zorbel/api/zorbel_api.h"

/// What the maker's backend asks about this install.
class AdjustInfoFetcher final : public Zorbel::Attribution::Adjust::Core::IAttributionFetcher {
 public:
  Task<std::string> GetAdjustIdAsync() override { return AdjustHelper::GetCachedOrFetchAdjustIdAsync(); }
  // The result is set before the task is handed over, so whoever awaits it has an answer at once.
  Task<std::string> GetAdjustIdfvAsync() override {
    Task<std::string> none;
    none.set("");
    return none;
  }
  Task<std::string> GetVendorIdAsync() override { return AdjustHelper::GetVendorIdAsync(); }
  std::string GetNetworkInfo() override { return AdjustHelper::NetworkInfo(); }
  std::string GetCampaignInfo() override { return AdjustHelper::CampaignInfo(); }
  std::string GetChannelInfo() override { return AdjustHelper::TrackerNameInfo(); }
};

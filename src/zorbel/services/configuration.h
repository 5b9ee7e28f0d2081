#pragma once

#include "zorbel/services/shared.h"

/// Builds of the game, remote configuration by tag, uploaded texts, performance logs, and versions of libraries.
namespace Zorbel::BConfigApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BConfigApi", "21.0.0", &ServiceAddresses::configuration};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct BuildInfo : Record<BuildInfo> {
  using PlatformEnum = BothPlatformsEnum;
  Text VersionName;
  int VersionCode = 0;
  PlatformEnum Platform{};
  bool Published = false;
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("versionName", VersionName), f("versionCode", VersionCode), f("platform", Platform), f("published", Published);
    f("data", Data);
  }
};

struct GameConfig : Record<GameConfig> {
  Text Tag;
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("tag", Tag), f("data", Data);
  }
};

/// The versions of one library that are accepted.
struct LibraryVersion : Record<LibraryVersion> {
  using PlatformEnum = BothPlatformsEnum;
  enum class SdkGroupEnum { COMMON, APPLOVINMAX, ADMOB };
  friend Members membersOf(SdkGroupEnum) { return {{"COMMON", "APPLOVIN_MAX", "ADMOB"}}; }
  Uuid Id;
  PlatformEnum Platform{};
  Text Name, MinVersion, MaxVersion;
  bool Active = false;
  SdkGroupEnum SdkGroup{};
  List<std::string> ExcludedVersions, Recommended, Exact;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("platform", Platform), f("name", Name), f("minVersion", MinVersion);
    f("maxVersion", MaxVersion), f("active", Active), f("sdkGroup", SdkGroup);
    f("excludedVersions", ExcludedVersions), f("recommended", Recommended), f("exact", Exact);
  }
};

struct LocalizationData : Record<LocalizationData> {
  Text Name, Category;
  int Level = 0;
  template <class F>
  void fields(F& f) {
    f("name", Name), f("category", Category), f("level", Level);
  }
};

/// One sample of a performance log.
struct PerformanceLogEntry : Record<PerformanceLogEntry> {
  int Time = 0, Fps = 0;
  float FrameTime = 0;
  int SystemMemory = 0, GcMemory = 0, TotalUsedMemory = 0;
  template <class F>
  void fields(F& f) {
    f("time", Time), f("fps", Fps), f("frameTime", FrameTime), f("systemMemory", SystemMemory);
    f("gcMemory", GcMemory), f("totalUsedMemory", TotalUsedMemory);
  }
};

struct EventDataLogEntry : Record<EventDataLogEntry> {
  int Time = 0;
  Text Name;
  template <class F>
  void fields(F& f) {
    f("time", Time), f("name", Name);
  }
};

struct ProfilerLog : Record<ProfilerLog> {
  using PlatformEnum = BothPlatformsEnum;
  Text VersionName;
  int VersionCode = 0;
  PlatformEnum Platform{};
  Text Device;
  double Ram = 0;
  DateTime ProfiledAt;
  List<PerformanceLogEntry> ProfilerData;
  List<EventDataLogEntry> EventData;
  template <class F>
  void fields(F& f) {
    f("versionName", VersionName), f("versionCode", VersionCode), f("platform", Platform), f("device", Device);
    f("ram", Ram), f("profiledAt", ProfiledAt), f("profilerData", ProfilerData), f("eventData", EventData);
  }
};

/// The body of `Save1` as one record.
struct Save1Request : Record<Save1Request> {
  Nullable<FileParameter> File;
  template <class F>
  void fields(F& f) {
    f("file", File);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct BuildInfoRestControllerApi : Base {
  using Base::Base;
  OPERATION(Get, Model::BuildInfo(Model::BuildInfo), "GET /v1/buildinfo/{info}", {path("info")});
  OPERATION(Save2, Model::BuildInfo(Model::BuildInfo), "POST /v1/buildinfo", {body("buildInfo")});
  OPERATION(Update, Model::BuildInfo(Model::BuildInfo, Model::BuildInfo), "PUT /v1/buildinfo/{info}",
            {path("info"), body("buildInfo")});
};

struct GameConfigRestControllerApi : Base {
  using Base::Base;
  OPERATION(GameConfig, Model::GameConfig(Text), "GET /configs/{tag}", {path("tag")}, Keys::GameId);
  OPERATION(GetAllConfigs, Map<Map<Json>>(), "GET /configs/all", {}, Keys::GameId);
  OPERATION(ListConfigs, List<Model::GameConfig>(), "GET /configs/", {}, Keys::GameId);
};

struct LibraryVersionRestControllerApi : Base {
  using Base::Base;
  OPERATION(GetAllLibraryVersions, List<Model::LibraryVersion>(Uuid), "GET /v1/library-version/{gameId}",
            {path("gameId")}, Keys::None);
};

struct LocalizationDataRestControllerApi : Base {
  using Base::Base;
  OPERATION(Save1, Model::LocalizationData(Text, Text, int, Nullable<FileParameter>), "POST /v1/localization-data",
            {query("name"), query("category"), query("level"), file("file")});
};

struct ProfilerLogRestControllerApi : Base {
  using Base::Base;
  OPERATION(Save, Text(Model::ProfilerLog), "POST /v1/profiler-log", {body("profilerLog")});
};

}  // namespace Api

}  // namespace Zorbel::BConfigApi

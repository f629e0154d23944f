#pragma once

#include "net/commands/server_command.hpp"

// What the start of the game sends: who plays, on which device, and which tests and content packs concern him.
namespace ServerBase {
// Fetches the player's record. After every answer OnAfterGetMe is raised, then comes the callback.
void GetMe(Callback callback = {}, bool sendTabulonEvents = true);

void LogSession(float latency, Callback callback = {});  // with the seconds that signing in took
void LogRunParameters(const Text& parameters, Callback callback = {});
inline const Command<Text> LogAdvertisingId("LogAdvertisingId", {"adId"}, Way::InPassing);
inline const Command<Text> LogVendorId("LogVendorId", {"vendor_id"}, Way::InPassing);
inline const Command<Text> InstallAttributionMap("InstallAttributionMap", {"attributionId"}, Way::InPassing);
inline const Command<Text> LangSet("LangSet", {"lang"}, Way::Batched);

// What is kept on the device, to the server; CloudLoad brings it back. Where there is nothing to send, as in a build
// without cloud save, the callback gets a request without an answer at once.
void CloudSave(Callback callback = {});

inline const Command<int32_t> AssetBundlesInvoked("AssetBundlesInvoked", {"assetBundleInvocationType"});
inline const Command<> AssetBundlesInvokerExpired("AssetBundlesInvokerExpired");
inline const Command<int32_t> ContentAlarm("ContentAlarm", {"contentAlarmType"});

void BucketTestingUpdate(const std::vector<Text>& dirty, Callback callback = {});  // the metrics that have changed
void SegmentationsGroupsUpdate(const Text& segmentGroupId, const Text& segmentId);

// Today's game never sends these.
void CloudLoad(Callback callback);
}  // namespace ServerBase

namespace Server {
// Today's game never sends these.
inline const Command<int32_t> SetTieredSegmentationId("SetTieredSegmentationId", {"liveopId"});
inline const Command<Text> DevMapDevice("DevMapDevice", {"adminName"});
}  // namespace Server

#include "sync/experiments/bucket_testing.hpp"

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/templates/templates.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/server_command.hpp"
#include "sync/detail/reading.hpp"

namespace {
using BucketTesting::BucketJoin;

struct AppliedBuckets {
    Text player = {};
    BucketJoin current{-1, -1};
    std::vector<BucketJoin> joins = {};
};
const PerWorld<AppliedBuckets> appliedBuckets;

// None where nothing is said.
std::optional<Value> overridesIn(const TypeRow& bucket, std::string_view column) {
    Text text = mirrors::optionalText(bucket, column);
    if (text.empty() || text == "0" || text == "{}") return {};
    return Json::read(text);
}

void applyBucket(BucketJoin join, void (*overrideTables)(const Value&)) {
    appliedBuckets->current = join;
    TypeRowPtr bucket = join.test && join.bucket ? TypeSelect::Select("bucket_test_buckets", join.bucket) : nullptr;
    if (!bucket) return;
    if (auto tables = overridesIn(*bucket, "type_overrides")) overrideTables(*tables);
    Value templates = overridesIn(*bucket, "prefab_overrides").value_or(Value());
    Helpers::SetPrefabOverrides(templates.ifMap() ? std::optional(*templates.ifMap()) : std::nullopt);
}

// Another player's tests are not this one's.
void followPlayer() {
    if (appliedBuckets->player == mirrors::myId()) return;
    if (appliedBuckets->current.test != -1) {
        TypeSelect::ClearOverrides();
        Helpers::SetPrefabOverrides({});
    }
    *appliedBuckets = {mirrors::myId()};
}

const StartUp::Wiring followBuckets([] { ServerBase::OnRecheckBucketTests->add(BucketTesting::AfterGetMe); });
}  // namespace

std::vector<BucketJoin> BucketTesting::joinsOfPlayer() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    Value stored = personal ? (*personal)["bucket_joins"] : Value();
    if (stored.ifText()) stored = Json::read(stored.text());
    std::vector<BucketJoin> joins;
    for (const Value& join : listIn(stored)) joins.push_back({mirrors::whole(join[0]), mirrors::whole(join[1])});
    return joins;
}

void BucketTesting::AfterGetMe() {
    followPlayer();
    std::vector<BucketJoin> joins = joinsOfPlayer();
    BucketJoin current = appliedBuckets->current;
    if (!joins.empty() && (joins[0].test != current.test || joins[0].bucket != current.bucket)) AddNewOverrides();
}

void BucketTesting::AddNewOverrides() {
    followPlayer();
    std::vector<BucketJoin> joins = joinsOfPlayer();
    if (joins.empty()) {
        TabulonRowPtr personal = Game::Me()->personal();
        return applyBucket({personal->getInt("bucket_test"), personal->getInt("bucket_id")}, TypeSelect::SetOverrides);
    }
    for (BucketJoin join : joins)
        if (std::ranges::count(appliedBuckets->joins, join.test, &BucketJoin::test) == 0)
            appliedBuckets->joins.push_back(join);
    for (BucketJoin join : appliedBuckets->joins)
        applyBucket(join, [](const Value& tables) { TypeSelect::SetMultiOverrides(List{tables}); });
}

int32_t BucketTesting::MyBucket(int32_t testId) {
    auto found = std::ranges::find(appliedBuckets->joins, testId, &BucketJoin::test);
    return found == appliedBuckets->joins.end() ? -1 : found->bucket;
}

#pragma once

#include <cstdint>
#include <vector>

// Experiments: the server puts the player into one bucket of a test, and a bucket may change tables and templates for
// him. This applies these changes whenever his record has come.
namespace BucketTesting {
struct BucketJoin {
    int32_t test, bucket;
};
std::vector<BucketJoin> joinsOfPlayer();  // as his record has them now

void AfterGetMe();
void AddNewOverrides();
int32_t MyBucket(int32_t testId);  // the first that he was in since the game started; -1 for none
}  // namespace BucketTesting

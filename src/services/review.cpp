/*
 * Stands in where there is no store to ask for a review: both steps fail with the same named
 * error.
 */
#include "services/review.h"

#include <stdexcept>

#include "engine/lifetime/world_value.h"

namespace {

class NoReviewService final : public ReviewService {
 public:
  Task<bool> request() override { return refuse(); }
  Task<bool> launch() override { return refuse(); }

 private:
  static Task<bool> refuse() {
    Task<bool> task;
    // Fails through the queue, so that the caller holds the task before the error arrives.
    mainQueue().push([task] { task.fail(std::runtime_error("PLAY_STORE_NOT_FOUND")); });
    return task;
  }
};

ServiceSlot<ReviewService> current(&makeLocal<ReviewService, NoReviewService>);

}  // namespace

ReviewService& reviewService() { return *current; }
void useReviewService(std::unique_ptr<ReviewService> service) { current = std::move(service); }

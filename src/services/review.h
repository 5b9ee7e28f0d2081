#pragma once

#include <memory>

#include "engine/time/task.h"

/// The store's way of asking for a review inside the game.
class ReviewService {
 public:
  virtual ~ReviewService() = default;
  virtual Task<bool> request() = 0;  ///< fails with a named error where there is no store
  virtual Task<bool> launch() = 0;
};
ReviewService& reviewService();
void useReviewService(std::unique_ptr<ReviewService> service);

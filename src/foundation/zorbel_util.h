#pragma once

#include "engine/time/task.h"
#include "foundation/thread_dispatcher.h"

/// Small things that the maker's library asks of its platform.
struct ZorbelUtil {
  static bool IsEditor() { return false; }
  static bool IsAndroid() { return true; }
  static bool IsIOS() { return false; }
  /// Without blanks, ten characters at most.
  static std::string GetShortenedAndCleanedGameName();

  /// A task that the first answer to a callback completes.
  template <class T, class Register>
  static Task<T> ConvertToTask(Register registerCallback) {
    Task<T> task;
    registerCallback([task](T value) { task.set(std::move(value)); });
    return task;
  }
  /// The same, completed on the main thread whatever thread answers.
  template <class T, class Register>
  static Task<T> ConvertToTaskOnMainThread(Register registerCallback) {
    Task<T> task;
    registerCallback(
        [task](T value) { ThreadDispatcher::AddAction([task, value = std::move(value)] { task.set(value); }); });
    return task;
  }
};

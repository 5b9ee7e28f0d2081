#pragma once

#include "engine/time/task.h"
#include "foundation/thread_dispatcher.h"

/// Small things that the maker's library asks of its platform.
struct ZorbelUtil {
  static bool IsAndroid() { return true; }
  static bool IsIOS() { return false; }

  /// A task that the first answer to a callback completes, on the main thread whatever thread answers.
  template <class T, class Register>
  static Task<T> ConvertToTaskOnMainThread(Register registerCallback) {
    Task<T> task;
    registerCallback(
        [task](T value) { ThreadDispatcher::AddAction([task, value = std::move(value)] { task.set(value); }); });
    return task;
  }

  // --- not called by this game, but open to whoever builds on it ---
  static bool IsEditor() { return false; }
  /// Without blanks, ten characters at most.
  static std::string GetShortenedAndCleanedGameName();
  /// The same, completed on the thread that answers.
  template <class T, class Register>
  static Task<T> ConvertToTask(Register registerCallback) {
    Task<T> task;
    registerCallback([task](T value) { task.set(std::move(value)); });
    return task;
  }
};

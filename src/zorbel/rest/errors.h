#pragma once

#include <stdexcept>
#include <string>

namespace Zorbel::Client {

/// A caller gave something that can't be used; `parameter` tells which.
class ArgumentError : public std::invalid_argument {
 public:
  ArgumentError(const std::string& message, std::string parameter)
      : std::invalid_argument(message), parameter(std::move(parameter)) {}
  const std::string parameter;
};

/// Asked for at a moment, or of an object, that can't do it.
class InvalidOperation : public std::logic_error {
  using std::logic_error::logic_error;
};

/// An operation that a type has in name only.
class NotImplemented : public std::logic_error {
  using std::logic_error::logic_error;
};

/// A text is no JSON, or not the JSON that was expected. Its message never quotes the text, which may hold tokens.
class JsonError : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

}  // namespace Zorbel::Client

#pragma once

#include <istream>

#include "zorbel/rest/shapes.h"

namespace Zorbel::Client {

/// A file to upload, or one that came as a reply.
struct FileParameter {
  FileParameter() = default;
  FileParameter(std::string content) : Content(std::move(content)) {}
  FileParameter(std::string filename, std::string content) : Name(std::move(filename)), Content(std::move(content)) {}
  FileParameter(std::string filename, std::string contentType, std::string content)
      : Name(std::move(filename)), ContentType(std::move(contentType)), Content(std::move(content)) {}
  /// A file of this machine, under the name that it was opened by. Throws when it can't be read.
  static FileParameter open(const std::string& path);
  bool operator==(const FileParameter&) const = default;

  std::string Name = "no_name_provided", ContentType = "application/octet-stream", Content;
};

template <>
const Shape& plainShapeOf<FileParameter>();

/// The body of a reply as bytes, and as a stream that is read bit by bit.
struct Bytes {
  std::string bytes;
};
using ByteStream = std::shared_ptr<std::istream>;

template <>
const Shape& plainShapeOf<Bytes>();
template <>
const Shape& plainShapeOf<ByteStream>();

}  // namespace Zorbel::Client

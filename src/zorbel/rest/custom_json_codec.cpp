#include "zorbel/rest/custom_json_codec.h"

#include <fstream>
#include <sstream>

#include "engine/files/files.h"
#include "zorbel/rest/api_response.h"
#include "zorbel/rest/client_utils.h"
#include "zorbel/rest/texts.h"

namespace Zorbel::Client {

namespace {

/// The name that a reply gives its file, without any folder: of `attachment; filename="a/report.txt"` the last part.
/// The line may be as long as its sender likes.
std::optional<std::string> fileName(const HttpResponse& response) {
  constexpr std::string_view Mark = "filename=";
  for (const auto& [header, value] : response.headers) {
    const size_t place = lowerCase(value).rfind(Mark);
    if (lowerCase(header) != "content-disposition" || place == value.npos) continue;
    std::string name = value.substr(place + Mark.size());
    std::erase_if(name, [](char c) { return c == '"' || c == '\''; });
    if (!name.empty() && name.find_first_of(" \t") == name.npos) return ClientUtils::SanitizeFilename(name);
  }
  return {};
}

}  // namespace

FileParameter FileParameter::open(const std::string& path) {
  auto content = readFile(path);
  if (!content) throw std::runtime_error("File " + path + " can't be read");
  return {path, *content};
}

namespace {

/// Files and bytes are no JSON: they travel beside it. Whoever shows one gets a short text.
template <class T>
struct BesideJsonShape final : Shape {
  explicit BesideJsonShape(std::string (*shown)(const T&)) : shown(shown) {}
  void write(const void* value, JsonText& out) const override { out.text(text(value)); }
  std::string text(const void* value) const override { return shown(*static_cast<const T*>(value)); }
  std::string (*shown)(const T&);
};

}  // namespace

template <>
const Shape& plainShapeOf<FileParameter>() {
  static const BesideJsonShape<FileParameter> shape([](const FileParameter& file) { return file.Name; });
  return shape;
}
template <>
const Shape& plainShapeOf<Bytes>() {
  static const BesideJsonShape<Bytes> shape(
      [](const Bytes& body) { return fmt::format("{} bytes", body.bytes.size()); });
  return shape;
}
template <>
const Shape& plainShapeOf<ByteStream>() {
  static const BesideJsonShape<ByteStream> shape([](const ByteStream&) { return std::string("a stream"); });
  return shape;
}

FileParameter CustomJsonCodec::file(const HttpResponse& response) const {
  auto name = fileName(response);
  return name ? FileParameter(*name, response.body) : FileParameter(response.body);
}

ByteStream CustomJsonCodec::stream(const HttpResponse& response) const {
  auto name = fileName(response);
  if (!name) return std::make_shared<std::istringstream>(response.body);
  std::string path = _configuration.TempFolderPath() + *name;
  if (!writeFile(path, response.body)) throw std::runtime_error("File " + path + " can't be written");
  return std::make_shared<std::ifstream>(path, std::ios::binary);
}

void CustomJsonCodec::read(const std::string& body, Slot target) const {
  if (body.empty()) return;
  try {
    readJson(body, target, _settings);
  } catch (const JsonError& problem) {
    throw ApiException(500, problem.what());
  }
}

}  // namespace Zorbel::Client

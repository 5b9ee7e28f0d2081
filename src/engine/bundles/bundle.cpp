/*
 * Opens packed bundles, finds assets in them by kind and name, and puts new bundles together. A
 * bundle's index is checked and kept when it is opened; an asset is unpacked and handed to the
 * reader of its kind when it is first asked for, and then remembered. Readers, inner kinds and the
 * list of open bundles are shared by the whole program, so a reader must be registered before its
 * kind is looked up. resolveAsset() searches across bundles, and BundleWriter must lay out exactly
 * what readIndex() reads.
 */
#include "engine/bundles/bundle.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/data/bytes.h"
#include "engine/data/compression.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"

// A bundle is: mark, size of the index, fingerprint of the index, index, assets. The index lists kind, name, offset,
// packed size and true size of each asset. Assets are packed one by one, with a checksum each, so that damage is
// noticed before anybody reads them; equal ones lie there once.

namespace {

constexpr uint64_t Mark = 0x32444E55'42574453;  // "SDWBUND2"
/// Bytes of all assets in one bundle, unpacked. The largest today have 35 million.
constexpr uint64_t LargestContent = 256 << 20;

std::map<std::string, AssetReader>& readers() {
  static std::map<std::string, AssetReader> readers;
  return readers;
}

struct Inner {
  std::string outerKind;
  InnerAsset find;
};
std::map<std::string, Inner>& innerKinds() {
  static std::map<std::string, Inner> kinds;
  return kinds;
}

// Never deleted, so a bundle that dies during the program's static destruction can still take
// itself off the list. The pointers do not own: a bundle enters in readIndex() and leaves in its
// destructor.
std::vector<Bundle*>& openBundles() {
  static auto* bundles = new std::vector<Bundle*>();
  return *bundles;
}

}  // namespace

WorldValue<std::function<std::shared_ptr<Bundle>(const std::string&, FolderSearch)>> openFolder;
WorldValue<std::function<void(const std::string&)>> onDamagedBundle([](const std::string&) {});

Json readPackedJson(std::string_view bytes) {
  Json json = parseJson(bytes);
  if (!json.is_object() && !json.is_array()) throw std::runtime_error("it is no JSON");
  return json;
}

void addAssetReader(const std::string& kind, AssetReader reader) { readers()[kind] = std::move(reader); }

void addInnerAsset(const std::string& kind, const std::string& outerKind, InnerAsset find) {
  innerKinds()[kind] = {outerKind, std::move(find)};
}

/// The bundle's bytes: a mapped file or its own copy.
class Bundle::Memory {
 public:
  explicit Memory(std::string bytes) : _own(std::move(bytes)), _bytes(_own) {}
  explicit Memory(const std::string& file, bool& opened) {
    int handle = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat about{};
    opened = handle >= 0 && fstat(handle, &about) == 0 && about.st_size > 0;
    if (opened) {
      void* start = mmap(nullptr, size_t(about.st_size), PROT_READ, MAP_PRIVATE, handle, 0);
      opened = start != MAP_FAILED;
      if (opened) _bytes = {static_cast<const char*>(start), size_t(about.st_size)}, _mapped = true;
    }
    // The mapping outlives its descriptor, so the file can be closed on either outcome.
    if (handle >= 0) ::close(handle);
  }
  ~Memory() {
    if (_mapped) munmap(const_cast<char*>(_bytes.data()), _bytes.size());
  }
  std::string_view bytes() const { return _bytes; }
  std::string unpack(const Place& place) const {
    // Compared by subtraction because offset + packedSize could wrap around. With 100 bytes,
    // offset 90 and packed size 20, only 10 remain and it throws.
    if (place.offset > _bytes.size() || place.packedSize > _bytes.size() - place.offset) {
      throw std::runtime_error("it is cut short");
    }
    return uncompress(_bytes.substr(place.offset, place.packedSize), place.size);
  }

 private:
  std::string _own;
  std::string_view _bytes;
  bool _mapped = false;
};

std::shared_ptr<Bundle> Bundle::open(const std::string& file) {
  std::shared_ptr<Bundle> bundle(new Bundle());
  bundle->_name = file;
  bool opened = false;
  bundle->_memory = std::make_shared<const Memory>(file, opened);
  if (!opened) {
    logError("Bundle {} can't be opened", file);
  } else if (bundle->readIndex()) {
    return bundle;
  }
  // Reached by both failures, after their log line. The handler may throw, and then the caller
  // gets that instead of null; read() does not call it.
  onDamagedBundle(file);
  return nullptr;
}

std::shared_ptr<Bundle> Bundle::read(std::string bytes, const std::string& name) {
  std::shared_ptr<Bundle> bundle(new Bundle());
  bundle->_name = name;
  bundle->_memory = std::make_shared<const Memory>(std::move(bytes));
  return bundle->readIndex() ? bundle : nullptr;
}

Bundle::~Bundle() { std::erase(openBundles(), this); }

bool Bundle::readIndex() {
  try {
    ByteReader reader(_memory->bytes());
    if (reader.read<uint64_t>() != Mark) throw std::runtime_error("it is no bundle");
    auto size = reader.read<uint64_t>(), print = reader.read<uint64_t>();
    std::string_view index = reader.take(size);
    if (fingerprint(index) != print) throw std::runtime_error("its index is damaged");
    ByteReader entries(index);
    uint64_t room = LargestContent;
    while (!entries.atEnd()) {
      std::string kind(entries.readText()), name(entries.readText());
      const Place place = _places[{kind, name}] = entries.read<Place>();
      // Compared before subtracting, since room is unsigned and would wrap. Sizes count per name:
      // two names for the same 20 million bytes use up 40 million.
      if (place.size > room) throw std::runtime_error("it unpacks to more than a device can hold");
      room -= place.size;
    }
  } catch (const std::exception& problem) {
    logError("Bundle {} can't be read: {}", _name, problem.what());
    return false;
  }
  openBundles().push_back(this);
  return true;
}

std::vector<std::pair<std::string, std::string>> Bundle::list() const {
  std::vector<std::pair<std::string, std::string>> result;
  for (const auto& [key, place] : _places) result.push_back(key);
  return result;
}

std::string Bundle::bytesOf(const std::string& kind, const std::string& name) const {
  auto place = _places.find({kind, name});
  return place == _places.end() ? std::string() : _memory->unpack(place->second);
}

std::function<std::string()> Bundle::later(const std::string& kind, const std::string& name) const {
  auto found = _places.find({kind, name});
  if (found == _places.end()) throw std::runtime_error(fmt::format("{} {} is missing", kind, name));
  // The function shares the memory and copies the place, so it needs no living bundle. A missing
  // asset has thrown above, at the time of asking; damage shows only when the function is called.
  return [memory = _memory, place = found->second, what = kind + " " + name, bundle = _name] {
    try {
      return memory->unpack(place);
    } catch (const std::exception& problem) {
      logError("{} of bundle {} can't be read: {}", what, bundle, problem.what());
    }
    guarded("damage", [&] { onDamagedBundle(bundle); });
    return std::string();
  };
}

void Bundle::unloadUnused() {
  // A count of one means that only this map holds the asset. Remembered failures are null with a
  // count of zero, so they stay and are not read and logged again.
  std::erase_if(_loaded, [](const auto& asset) { return asset.second.use_count() == 1; });
}
void unloadUnusedAssets() {
  for (Bundle* bundle : openBundles()) bundle->unloadUnused();
}

std::shared_ptr<const void> Bundle::findAny(const std::string& kind, const std::string& name) {
  auto key = std::pair(kind, name);
  if (auto loaded = _loaded.find(key); loaded != _loaded.end()) return loaded->second;
  if (!contains(kind, name)) return nullptr;
  std::shared_ptr<const void> asset;
  try {
    auto reader = readers().find(kind);
    if (reader == readers().end()) throw std::runtime_error("nobody reads this kind");
    asset = reader->second(bytesOf(kind, name), *this);
  } catch (const std::exception& problem) {
    logError("{} {} of bundle {} can't be read: {}", kind, name, _name, problem.what());
    // Stored before the handler is told, because a throw from there would skip the last line, and
    // the next request would read and report the damage again.
    _loaded[key] = nullptr;  // asked again it says nothing new
    onDamagedBundle(_name);
  }
  return _loaded[key] = asset;
}

// For "icons/star" the folder is "icons" and the own name "star"; without a slash both are the
// whole name. An inner kind first resolves its outer asset under the folder's name and then looks
// inside it, and a missing outer asset ends the search.
std::shared_ptr<const void> resolveAsset(Bundle* bundle, const std::string& kind, const std::string& name) {
  size_t slash = name.find('/');
  std::string folder = name.substr(0, slash), own = slash == std::string::npos ? name : name.substr(slash + 1);
  if (auto inner = innerKinds().find(kind); inner != innerKinds().end()) {
    auto outer = resolveAsset(bundle, inner->second.outerKind, folder);
    return outer ? inner->second.find(outer, own) : nullptr;
  }
  auto in = [&](Bundle& place) -> std::shared_ptr<const void> {
    return place.contains(kind, name) ? place.findAny(kind, name) : place.findAny(kind, own);
  };
  auto inItsFolder = [&](FolderSearch search) -> std::shared_ptr<const void> {
    auto opened = openFolder ? openFolder(folder, search) : nullptr;
    return opened ? in(*opened) : nullptr;
  };
  if (bundle) {
    if (auto found = in(*bundle)) return found;
  }
  if (auto found = inItsFolder(FolderSearch::IfThere)) return found;
  // Counted by index because a bundle opened meanwhile may make the vector move its elements,
  // which would break an iterator.
  for (size_t i = 0; i < openBundles().size(); ++i) {  // reading an asset may open more
    Bundle* other = openBundles()[i];
    if (other == bundle) continue;
    if (auto found = in(*other)) return found;
  }
  return inItsFolder(FolderSearch::LastResort);
}

std::string BundleWriter::write() const {
  size_t indexSize = 0;
  // Sized in advance, because offsets count from the start of the file and the index lies before
  // the assets. The eight bytes must equal what two writeText() calls add to the characters. A
  // single entry "text", "intro" makes 8 + 4 + 5 + 24 = 41, so its asset starts at 24 + 41 = 65.
  for (const auto& [key, bytes] : _assets) indexSize += 8 + key.first.size() + key.second.size() + 24;
  ByteWriter index;
  std::string packedAssets;
  std::map<std::string_view, std::pair<uint64_t, uint64_t>> known;  // where equal bytes lie
  for (const auto& [key, bytes] : _assets) {
    auto [place, isNew] = known.try_emplace(bytes);
    if (isNew) {
      std::string packed = compress(bytes);
      place->second = {24 + indexSize + packedAssets.size(), packed.size()};
      packedAssets += packed;
    }
    index.writeText(key.first);
    index.writeText(key.second);
    for (uint64_t number : {place->second.first, place->second.second, uint64_t(bytes.size())}) index.write(number);
  }
  ByteWriter whole;
  for (uint64_t number : {Mark, uint64_t(indexSize), fingerprint(index.bytes)}) whole.write(number);
  return whole.bytes + index.bytes + packedAssets;
}

namespace {

/// Templates find their assets in the open bundles, and say what is wrong in the log.
struct BundleSource : TemplateSource {
  explicit BundleSource(Bundle& bundle) : bundle(bundle) {}
  std::shared_ptr<const void> asset(const char* kind, const std::string& name) override {
    return resolveAsset(&bundle, kind, name);
  }
  void problem(const std::string& text) override { logWarning("{}: {}", bundle.name(), text); }
  Bundle& bundle;
};

}  // namespace

// Until this has run, a lookup of a text or template fails as a kind nobody reads, and the bundle
// remembers that failure.
void registerBundleAssets() {
  addAssetReader("text", [](std::string_view bytes, Bundle&) {
    return std::make_shared<const TextAsset>(TextAsset{std::string(bytes)});
  });
  addAssetReader("template", [](std::string_view bytes, Bundle& bundle) {
    Json json = readPackedJson(bytes);
    BundleSource source(bundle);
    return Template::read(json, source);
  });
}

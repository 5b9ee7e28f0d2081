/*
 * Builds the templates of the packed bundles through a source that writes down which folders they
 * ask for and refuses what the game would not have open. Each one made is then instantiated under
 * an inactive holder, where its animators, labels and buttons are checked, and destroyed before
 * the next. Problems from all steps go into one list, with the bundle and template in front.
 */
#include "packer/reference_checks.h"

#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/format/format.h"
#include "engine/object/world.h"
#include "packer/label_checks.h"

namespace {

using Bundles = std::vector<std::shared_ptr<Bundle>>;

// Lives for one template. It keeps references to the bundles and the problem list, so both must
// outlast it; the file name is its own copy.
struct CheckingSource : TemplateSource {
  CheckingSource(const Bundles& all, Bundle& bundle, std::string file, std::vector<std::string>& problems)
      : all(all), bundle(bundle), file(std::move(file)), problems(problems) {}
  std::shared_ptr<const void> asset(const char* kind, const std::string& name) override {
    // Noted before the reach is tested, so a folder that is out of reach is still told to the
    // caller.
    folders.insert(name.substr(0, name.find('/')));
    return isInReach(kind, name) ? resolveAsset(&bundle, kind, name) : nullptr;
  }
  /// Here all bundles are open, and any may hold something of that name. In the game a folder of ui/ is open for
  /// whoever names it; only fonts and what all share always are.
  bool isInReach(const std::string& kind, const std::string& name) const {
    // For "shop/Cell" the folder is "shop" and the rest "Cell"; it is looked for in "UI/shop.ab"
    // and in bundles outside "UI/". A name without a slash is looked for whole, and the template's
    // own bundle counts as open too. A sprite is in reach when the atlas named by its folder is.
    const size_t slash = name.find('/');
    const bool namesFolder = slash != std::string::npos;
    const std::string folder = name.substr(0, slash), own = namesFolder ? name.substr(slash + 1) : name;
    if (kind == "sprite") return isInReach("atlas", folder);
    if (kind == "font") return true;
    return std::ranges::any_of(all, [&](const std::shared_ptr<Bundle>& each) {
      const bool isOpen = !each->name().starts_with("UI/") || each->name() == "UI/" + lowerCase(folder) + ".ab" ||
                          (!namesFolder && each.get() == &bundle);
      return isOpen && each->contains(kind, own);
    });
  }
  void problem(const std::string& text) override { problems.push_back(file + ": " + text); }
  const Bundles& all;
  Bundle& bundle;
  std::string file;
  std::vector<std::string>& problems;
  std::set<std::string> folders;  ///< whose assets it names
};

void checkAnimator(const Animator& animator, const std::string& file, std::vector<std::string>& problems) {
  // An empty name asks for no clip and passes.
  auto requireClip = [&](const std::string& name) {
    if (!name.empty() && !animator.find(name)) problems.push_back(file + ": no clip " + name);
  };
  auto check = [&](const std::string& name, const Clip& clip) {
    auto report = [&](const std::string& text) { problems.push_back(file + ": clip " + name + ": " + text); };
    for (const std::string& text : clip.problems()) report(text);
    for (const Clip::Track& track : clip.tracks) {
      // Track paths start at the animator's own object, not at the template's root.
      if (!animator.object().find(track.path)) report("no object at " + track.path);
    }
    for (const Clip::Moment& event : clip.events) {
      // An event needs a method on the animator's object unless its name is listed as awaited.
      bool awaited = std::count(animator.awaited.begin(), animator.awaited.end(), event.method);
      if (!awaited && !findMethodOn(animator.object(), event.method)) {
        report("no method " + event.method + "; an event that code waits for stands in \"awaited\"");
      }
    }
    requireClip(clip.next);
  };
  for (const auto& [name, clip] : animator.clips) check(name, clip);
  if (animator.set) {
    for (const auto& [name, clip] : *animator.set) {
      // An own clip of the same name has been checked above, so the one in the set is passed over.
      if (!animator.clips.contains(name)) check(name, clip);
    }
  }
  requireClip(animator.entry);
  for (const auto& [trigger, clip] : animator.triggers) requireClip(clip);
  for (const auto& [parameter, choices] : animator.choices) {
    for (const auto& [value, clip] : choices) requireClip(clip);
  }
}

/// A finger touches what is drawn: the button's own picture or one below it, unless that belongs to another button.
/// Code that wakes a sleeping button sees to its picture, too.
bool canBeTouched(const Button& button) {
  if (!button.isInteractable()) return true;
  const std::vector<Graphic*> drawn = button.object().allBelow<Graphic>(true);
  // The nearest click handler at or above the picture must be this button; a picture under an
  // inner button counts for that one, and can't save the outer.
  return std::ranges::any_of(drawn, [&](const Graphic* graphic) {
    return graphic->takesHits && graphic->object().getInParents<ClickHandler>() == &button;
  });
}

void checkButton(const Button& button, const std::string& file, std::vector<std::string>& problems) {
  const std::string place = file + ": " + button.object().name;
  // The method is looked for upwards from the button, so it may belong to an object further up in
  // the same template; a button that names none passes.
  if (!button.method().empty() && !findMethodUpwards(button.object(), button.method()))
    problems.push_back(place + ": no method " + button.method());
  if (!canBeTouched(button)) problems.push_back(place + ": a button whose picture takes no \"hits\"");
}

}  // namespace

std::map<std::string, std::set<std::string>> checkReferences(const Bundles& bundles,
                                                             const std::shared_ptr<Bundle>& fonts,
                                                             const ContentOverview& content,
                                                             std::vector<std::string>& problems) {
  std::map<std::string, std::set<std::string>> named;
  std::optional<LabelCheck> labels;
  // Without fonts the texts can't be measured, so the label check is left out and the others still
  // run.
  if (fonts) labels.emplace(content, *fonts);
  Object& holder = world().create("checked");
  holder.setActive(false);
  for (const auto& bundle : bundles) {
    for (const auto& [kind, name] : bundle->list()) {
      if (kind != "template") continue;
      std::string file = bundle->name() + "/" + name;
      CheckingSource source(bundles, *bundle, file, problems);
      auto made = Template::read(parseJson(bundle->bytesOf(kind, name)), source);
      // Merged before the template is known to be made, so a failed one still tells its folders.
      // Templates of one bundle add to the same set.
      named[bundle->name()].merge(source.folders);
      if (!made) continue;
      Object& object = made->instantiate(&holder);
      for (auto* animator : object.allBelow<Animator>(true)) checkAnimator(*animator, file, problems);
      if (labels) labels->check(object, file, problems);
      for (const auto* button : object.allBelow<Button>(true)) checkButton(*button, file, problems);
      destroyNow(&object);
    }
  }
  destroyNow(&holder);
  world().buryDoomed();
  return named;
}

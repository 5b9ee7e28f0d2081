#pragma once

#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_popup.h"

/// A chest flies to the middle of the screen and waits for a tap; then it opens, and what leaps out of it waits for
/// another. A world's own chest derives from it and gives its template, which names the parts as the fields are named:
///
///   class PearlChest : public ChestPopup {
///    public:
///     static void createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, std::function<void()> closed) {
///       openChest<PearlChest>({.from = from, .owed = owed, .closed = closed});
///     }
///   };
class ChestPopup : public RewardPopup {
 public:
  Ref<Object> boxNode;    ///< its animator answers "idle" and "open"
  Ref<Object> dropNoe;    ///< where it lands
  Ref<Object> titleNode;  ///< may be absent
  template <class F>
  void fields(F& f) {
    RewardPopup::fields(f);
    f("boxNode", boxNode), f("dropNoe", dropNoe), f("titleNode", titleNode, Presence::WhenSet);
  }
  void Open() override;
  void onClickCollect() override;

  struct Arguments {
    glm::vec3 from{0};
    std::shared_ptr<OwedReward> owed;
    std::function<void()> closed;
    std::vector<Item> shown = {};  ///< in place of what is owed: it was given before
    bool opensByItself = false;
  };

 protected:
  template <class T>
  static Ref<T> openChest(Arguments arguments, const std::function<void(T&)>& dress = {}) {
    return UIManager::Instance()->OpenPopup<T>([&](T& popup) {
      popup.fill(std::move(arguments));
      if (dress) dress(popup);
    });
  }
  /// Each shown while the chest stands open: rewards in their grid, unless a world has something else in it.
  virtual void spill();
  void readyToClaim();

 private:
  enum class Stage { Flying, Waiting, Opening, Spilled, Collecting };
  void fill(Arguments arguments);
  void fly();
  void openBox();
  void trigger(const char* clip);

  Stage _stage = Stage::Flying;
  glm::vec3 _from{0};
  bool _opensByItself = false;
};

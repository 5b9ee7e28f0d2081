#pragma once

#include "engine/object/object.h"
#include "engine/text/label.h"

/// What the player would lose in the running events by giving up this level: asked by every popup that offers to leave.
class GiveUpWarnings : public Component {
 public:
  /// One loss: the phrase that names it, and the picture of it.
  struct ActivityTip {
    std::string content;
    std::vector<Ref<Object>> activityObj;
  };

  Ref<Object> templeRunNode, questFailIcon, winStreakNode, collectNode, collectRoot, collectContent, collectFull,
      collectRewardNode, passFullNode, passRewardNode;
  Ref<Label> templeRunLabel, questLabel, winStreakLabel, collectLabel, collectTipLabel, progressLabel,
      passProgressLabel;
  template <class F>
  void fields(F& f) {
    f("templeRunNode", templeRunNode), f("questFailIcon", questFailIcon), f("winStreakNode", winStreakNode);
    f("collectNode", collectNode), f("collectRoot", collectRoot), f("collectContent", collectContent);
    f("collectFull", collectFull), f("collectRewardNode", collectRewardNode), f("passFullNode", passFullNode);
    f("passRewardNode", passRewardNode), f("templeRunLabel", templeRunLabel), f("questLabel", questLabel);
    f("winStreakLabel", winStreakLabel), f("collectLabel", collectLabel), f("collectTipLabel", collectTipLabel);
    f("progressLabel", progressLabel), f("passProgressLabel", passProgressLabel);
  }

  bool _showCollect = false;    ///< something would be lost
  bool _passEnough = false;     ///< one more win would fill the battle pass's stage
  bool _collectEnough = false;  ///< the keys of this level would fill the collect event's section

  enum class Scope { All, WithoutLevelGoods };
  /// Finds out and fills the pictures; shows none of its three panels yet.
  void build(Scope scope = Scope::All);
  void hideAll();

  void showLosses() { showOnly(collectRoot); }
  void showPass() { showOnly(passFullNode); }
  void showSection() { showOnly(collectFull); }

  /// True while leaving would cost something in an event.
  static bool anythingAtStake();

 private:
  void showOnly(const Ref<Object>& panel);
  std::vector<ActivityTip> collectTips(Scope scope, bool& withMerge);
};

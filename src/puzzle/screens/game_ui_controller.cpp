/*
 * Runs the interface around a level: booster slots, level label, the offers and lessons at the
 * start, and the counters for keys, merge pieces and screws. refreshLevel resets the display,
 * while showInGameCheckQueue runs its checks one at a time and ends in checkGuide, which may teach
 * a booster. A booster click passes mayUse and then the stock; it either takes effect or opens
 * BoosterSupple, whose result comes back through useSupplied. Booster::all ties each booster to
 * its slot. _owedHammer holds a hammer paid for by an ad until it strikes or is put away.
 */
#include "puzzle/screens/game_ui_controller.h"
#include "foundation/event_params.h"

#include "activities/jungle_quest/quest_activity.h"
#include "activities/merge/merge_activity.h"
#include "ads/ad_manager.h"
#include "analytics/achievement_manager.h"
#include "analytics/log_manager.h"
#include "assets/asset_packs.h"
#include "assets/atlas_loader.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/input/input.h"
#include "engine/store/store.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/happenings.h"
#include "foundation/ui_util.h"
#include "foundation/view_extension_methods.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/unlock_popups.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "shop/offers.h"
#include "shop/store_manager.h"
#include "shop/store_popup_controller.h"
#include "ui/core/audio_manager.h"
#include "ui/core/home_landings.h"
#include "ui/core/listen_once_seen.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/soft_change.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

/// What the four boosters differ in, in the order of their slots.
struct GameUIController::Booster {
  ItemType itemType;
  EnumTextKey name = EnumTextKey::none, description = EnumTextKey::none, lesson = EnumTextKey::none;
  GuideStep step{};
  // Runs the lesson once the player has touched the highlighted slot. Null means that checkGuide
  // passes the booster over, as it does for Rocket.
  void (GameUIController::*teach)() = nullptr;

  static constexpr size_t Count = 4;
  static const Booster all[Count];
};

// The position in this table is the index into itemNodeList, lockNode, unlockLabel and the other
// lists with one entry per slot: AddHole is 0, Hammer 1, Cleaner 2, Rocket 3. Reordering it means
// reordering those lists as well.
const GameUIController::Booster GameUIController::Booster::all[] = {
    {ItemType::AddHole, EnumTextKey::item_drill, EnumTextKey::drill_desc, EnumTextKey::drill_guide_desc,
     GuideStep::GuideDrill, &GameUIController::teachDrill},
    {ItemType::Hammer, EnumTextKey::item_hammer, EnumTextKey::hammer_guide_desc2, EnumTextKey::hammer_guide_desc1,
     GuideStep::GuideHammer, &GameUIController::teachHammer},
    {ItemType::Cleaner, EnumTextKey::item_broom, EnumTextKey::broom_desc, EnumTextKey::broom_guide_desc,
     GuideStep::GuideBroom, &GameUIController::teachBroom},
    {ItemType::Rocket},
};

// An item that is no booster also gets 0, the slot of AddHole. Whoever may be handed such an item
// has to compare the entry's itemType, as RefreshBooster and ShowBoosterTip do.
int GameUIController::slotOf(ItemType itemType) {
  for (size_t slot = 0; slot < Booster::Count; ++slot) {
    if (Booster::all[slot].itemType == itemType) return int(slot);
  }
  return 0;
}

const GameUIController::Booster& GameUIController::boosterOf(ItemType itemType) {
  return Booster::all[size_t(slotOf(itemType))];
}

// --- life ---

void GameUIController::created() {
  SingletonOnce::created();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::ItemChanged, this, &GameUIController::onItemChanged);
  events.AddListener(EventKeys::ScrewChanged, this, &GameUIController::onScrewChanged);
  events.AddListener(EventKeys::PreferenceValueComplete, this, &GameUIController::onLevelMoved);
  events.AddListener(EventKeys::ScrewBoxUp, this, &GameUIController::onScrewBoxUp);
  events.AddListener(EventKeys::EnterGameMain, this, &GameUIController::onEnterGameMain);
  UIManager::AddButtonClickSound(object());
  for (const Booster& booster : Booster::all) toolLandings[booster.itemType] = getItemNode(booster.itemType);
}

void GameUIController::update() {
  // The back key acts as the settings button, but not while panels refuse touches or a guide runs,
  // so it cannot cut into a lesson.
  if (_canPause && input().backPressed() && UIManager::Instance()->canTouchPanel() && !ScrewGame::Instance()->InGuide())
    onClickSetting();
}

// Showing pushes a logic scene and hiding pops one without asking whether the UI was visible, so
// the calls have to alternate. When hiding, the game may already be gone, hence the check before
// OnHome.
void GameUIController::show(bool show) {
  object().setActive(show);
  if (show) {
    StoreManager::Instance().pushLogicScene("game");
    coinController->ChangeCoinNode();
  } else {
    StoreManager::Instance().popLogicScene();
    if (ScrewGame::Instance()) ScrewGame::Instance()->OnHome();
    coinController->ResetCoinNode();
  }
}

void GameUIController::adaptUI() {
  DeviceHelper& device = *DeviceHelper::Instance();
  if (AdManager::Instance().CanShowBanner()) {
    // The banner's height and the safe area are added to the position bottomNode has now, so a
    // second call would lift it once more. The height is worked out before the loop, because the
    // loop moves bottomNode itself.
    float y =
        AdManager::Instance().GetBannerUIHeight() + device.getSafeAreaOffset(-1).y + bottomNode->anchoredPosition().y;
    for (const Ref<Object>& node : {bottomNode, bottomLeftNode})
      node->setAnchoredPosition({node->anchoredPosition().x, y});
  }
  if (!device.isNonPadShortScreen()) return;
  float ratio = device.shortScreenRatio();
  // The bottom row shrinks less than the top and never grows beyond its normal size: a ratio of
  // 0.8 gives 0.888, while 0.95 would give 1.05 and is held at 1.
  bottomNode->setLocalScale(std::min(1.11f * ratio, 1.0f));
  for (const Ref<Object>& node : {topLeftNode, topRightNode, levelNode}) node->setLocalScale(ratio);
}

void GameUIController::refreshLevel() {
  static const char* const LevelColours[] = {"#FFFFFF", "#EC1010", "#CE0AEB"};
  static const char* const LevelRims[] = {"#3A2A5E", "#FFFFFF", "#FFFFFF"};
  int level = ProfileManager::Instance().getCurLevel();
  levelLabel->setText(LocaleManager::LFormat(EnumTextKey::level_number, level));
  int difficult = TableManager::GetLevelInfoItem(level).difficult;
  hardIcon->object().setActive(difficult != 0);
  if (difficult != 0)
    hardIcon->setSprite(AtlasLoader::Instance()->commonAtlas->find(format("hard_icon{0}", difficult)));
  // The colour tables have three entries, so a difficulty above 2 takes the last colours. The
  // icon's name above uses the value as it is.
  int kind = std::clamp(difficult, 0, 2);
  levelLabel->setColour(UIUtil::hexColorToColor(LevelColours[kind]));
  // The style is changed in a copy and set as a whole, so everything but the outline and underlay
  // colours stays as it was.
  LetterStyle style = levelLabel->style();
  style.outlineColour = style.underlayColour = UIUtil::hexColorToColor(LevelRims[kind]);
  levelLabel->setStyle(style);
  timeLabel->object().setActive(false);
  appearSoftly(bottomNode);  // a booster's show may have ended with its level
  for (const Booster& booster : Booster::all) refreshSlot(booster.itemType);
  HideBoosterTip();
  _owedHammer = nullptr;  // it goes into the stock
  keyNode->setActive(false);
  SetKeyCount(0);
  // Hidden for every level at first; InitShowMerge or RecoverMerge brings it back when a merge
  // activity is there.
  mergeNode->setActive(false);
  gameUIScrollBar->Init();
}

// --- the steps of a level's start ---

void GameUIController::showInGameCheckQueue() {
  constexpr double LoadingFades = 0.3, Stops = 0.5;
  keepToolsUntilSeen(LoadingFades);
  // An empty timer used as a clock, of which only isRunning is asked. For 0.8 s (0.3 + 0.5) a tap
  // still extends the wait in clicked; after that, taps no longer do.
  _stillTapsPlay = after(this, LoadingFades + Stops, [] {}).unscaled();
  // Each check must lead to checkOfferNext exactly once, directly or when its popup closes. One
  // that forgot would keep the later checks and the booster lesson from coming.
  inGameCheckQueue = {[this] { checkQuestFail(); }, [this] { checkRemoveAds(); }};
  checkOfferNext();
}

/// Who still taps home's "Play" has not seen the tools that lie there now. Who goes on after that wants one.
void GameUIController::clicked(const PointerEvent&) {
  if (_untilToolsSeen.isRunning() && _stillTapsPlay.isRunning()) keepToolsUntilSeen();
}

void GameUIController::keepToolsUntilSeen(double covered) {
  // The earlier wait is cancelled first, so that it cannot open the tools to touches while the new
  // one still runs.
  _untilToolsSeen.cancel();
  _untilToolsSeen = listenOnceSeen(bottomNode->get<CanvasGroup>(), covered);
}

void GameUIController::checkOfferNext() {
  if (inGameCheckQueue.empty()) return checkGuide();
  // The check is taken out of the queue before it runs, because it may call checkOfferNext at
  // once. If it were still at the front then, it would be started again.
  Action check = std::move(inGameCheckQueue.front());
  inGameCheckQueue.pop_front();
  check();
}

/// The level before was lost, and the player did not go home: he sees the river here.
void GameUIController::checkQuestFail() {
  // Only a lost quest that still has a result to show opens here. The banner is hidden meanwhile,
  // and the closing callback brings it back before the queue goes on.
  QuestActivity* quest = QuestActivity::getQuestActivity();
  if (!quest || quest->getStatus() != QuestActivity::Lost || !quest->hasResult()) return checkOfferNext();
  AdManager::Instance().hideBanner();
  quest->openActivityMain(
      [this] {
        AdManager::Instance().showBanner();
        checkOfferNext();
      },
      "auto");
}

void GameUIController::checkRemoveAds() {
  // Asking counts as having offered it.
  if (!AdManager::Instance().checkShowRemoveAds("game")) return checkOfferNext();
  RemoveAdsController::createAndPopup([this] { checkOfferNext(); });
}

// Teaches the first booster that unlocks at exactly this level and whose guide step is not
// finished. Its popup comes first, then the guide on its slot, then its teach method; with no
// match nothing happens.
void GameUIController::checkGuide() {
  int level = ProfileManager::Instance().getCurLevel();
  for (const Booster& booster : Booster::all) {
    if (!booster.teach || level != TableManager::getGameConfig().getItemUnlockLevel(booster.itemType) ||
        GuideUtil::IsGuideFinished(booster.step))
      continue;
    // The level stays still during popup and guide; the teach methods switch the rotation on
    // again.
    ScrewGame::Instance()->enableAutoRotate = false;
    // booster refers to an element of the static table, so it is still valid when the callbacks
    // run, long after this loop has returned.
    return BoosterUnlockController::createAndPopup(booster.itemType, [this, &booster] {
      const int slot = slotOf(booster.itemType);
      GuideBooster(itemNodeList[size_t(slot)], LocaleManager::L(booster.lesson), slot,
                   [this, &booster] { (this->*booster.teach)(); });
    });
  }
}

// Darkens the screen and points at one slot until the player touches it. The dialog has slots of
// its own: the one at index is laid exactly over the real one, which is made invisible meanwhile.
void GameUIController::GuideBooster(const Ref<Object>& node, const std::string& text, int index, Action callback) {
  UIGuider& guider = UIGuider::Instance();
  glm::vec2 place(0, DeviceHelper::Instance()->IsPad() ? -200 : -300);
  auto dialog = guider.getOrCreateDialogGuide2();
  dialog->Show(text, place, index, true, 220, {});
  dialog->itemNodeList[size_t(index)]->setPosition(node->position());  // bright, above the darkness
  Ref<Object> target = node;
  Ref<CanvasGroup> slot = itemCanvasGroupList[size_t(index)];
  guider.Guide(target,
               [slot, callback = std::move(callback)] {
                 // The slot becomes visible before the callback, so that a refreshSlot during the
                 // lesson can still dim it. The guide is hidden first too, because the lesson
                 // clicks the booster and mayUse refuses while InGuide() holds.
                 slot->alpha = 1;
                 UIGuider::Instance().Hide();
                 callback();
                 AdManager::Instance().showBanner();
               },
               {.maskType = UIGuider::MaskType::RectHole,
                .showHand = true,
                .offset = {42, -40},  // beside what it points at
                .touchToHide = true,
                .transparentMask = true});
  slot->alpha = 0;  // it keeps its seat: the others would close the gap under the bright one
  AdManager::Instance().hideBanner();
}

void GameUIController::teachDrill() {
  GuideUtil::SetGuideFinished(GuideStep::GuideDrill);
  AchievementManager::Instance().guideAddHole = true;
  // The drill is given before the click, since onClickAddHole offers a supply when the stock is
  // empty. The click then spends it: a stock of 0 goes to 1 and back to 0.
  ProfileManager::Instance().addAddHoleCount(1, "guide", "", true);
  // Set only around this one call, so that code reached from it can tell the lesson from an
  // ordinary use.
  isTeaching = true;
  onClickAddHole();
  isTeaching = false;
  ScrewGame::Instance()->enableAutoRotate = true;
}

void GameUIController::teachHammer() {
  AchievementManager::Instance().guideHammer = true;
  // This comes before the click, because onClickHammer switches the rotation off again once the
  // hammer is in hand.
  ScrewGame::Instance()->enableAutoRotate = true;
  GuideUtil::SetGuideFinished(GuideStep::GuideHammer);
  onClickHammer();
  ProfileManager::Instance().addHammerCount(1, "guide", "", true);
  UIGuider::Instance().Hide();
}

/// Three screws that no open box wants are taken out first, so that there is something to sweep.
void GameUIController::teachBroom() {
  constexpr int ToSweep = 3;
  GuideUtil::SetGuideFinished(GuideStep::GuideBroom);
  auto game = ScrewGame::Instance();
  // Colours of the unlocked boxes. A screw of another colour has no box to go to, which is what
  // leaves something for the broom.
  std::vector<ScrewColor> wanted;
  for (auto& box : game->screwBoxes) {
    if (box->IsUnlocked()) wanted.push_back(box->Color());
  }
  std::vector<Ref<Screw>> picked;
  if (auto level = game->GetScrewLevel()) {
    for (auto& screw : level->GetScrewList()) {
      if (int(picked.size()) == ToSweep) break;
      // Takes the first three that match, or fewer if the level has no more. Empty entries in the
      // list are skipped.
      if (screw && screw->vo().OutDegree == 1 && !std::ranges::count(wanted, screw->color())) picked.push_back(screw);
    }
  }
  // Clicked only after the search is over, so that nothing a click does to the level's screws can
  // disturb the walk through the list.
  for (auto& screw : picked) screw->OnClicked();
  AchievementManager::Instance().guideCleaner = true;
  ProfileManager::Instance().addCleanerCount(1, "guide", "", true);
  onClickCleaner();
  UIGuider::Instance().Hide();
  game->enableAutoRotate = true;
}

// --- boosters ---

void GameUIController::onItemChanged(const ItemChangeParam& change) { RefreshBooster(change.itemType, true); }

void GameUIController::RefreshBooster(ItemType itemType, bool) {
  // slotOf answers 0 for items that are no boosters. Without this comparison, a change of such an
  // item would redraw the drill's slot with the wrong count.
  if (Booster::all[size_t(slotOf(itemType))].itemType == itemType) refreshSlot(itemType);
}

void GameUIController::refreshSlot(ItemType itemType) {
  constexpr float Dimmed = 0.7f;
  auto slot = size_t(slotOf(itemType));
  auto game = ScrewGame::Instance();
  int unlockLevel = TableManager::getGameConfig().getItemUnlockLevel(itemType);
  int count = ProfileManager::Instance().getBoosterCount(itemType);
  bool locked = ProfileManager::Instance().getCurLevel() < unlockLevel;
  itemNodeList[slot]->setActive(unlockLevel <= AssetPackConfig::maxLevel);  // else no level has it

  // A booster that would do nothing now is dimmed but stays clickable, and the click explains why
  // through keepTool. A locked broom is not dimmed, as its slot shows the lock instead.
  if (itemType == ItemType::AddHole) itemCanvasGroupList[slot]->alpha = game && game->CanAddOneHole() ? 1 : Dimmed;
  if (itemType == ItemType::Cleaner)
    itemCanvasGroupList[slot]->alpha = locked || (game && game->CanClearScrews()) ? 1 : Dimmed;

  lockNode[slot]->setActive(locked);
  markNode[slot]->setActive(!locked);
  boosterImgNodes[slot]->setActive(!locked);
  // A locked slot needs only the level that unlocks it. The stock nodes below are left as they are
  // until the booster is unlocked.
  if (locked) return unlockLabel[slot]->setText(LocaleManager::LFormat(EnumTextKey::booster_unlock_level, unlockLevel));
  // The add sign and the count exclude each other: a stock of 0 shows the sign, 1 or more the
  // number.
  itemAddNodeList[slot]->setActive(count == 0);
  itemCountNodeList[slot]->setActive(count > 0);
  itemLabelList[slot]->setText(std::to_string(count));
  freeNode[slot]->setActive(false);
  adBtnNode[slot]->setActive(false);
}

void GameUIController::ShowBoosterTip(ItemType itemType) {
  // Remembers which booster is in hand; onClickHammer reads it to tell a second click from a
  // first. HideBoosterTip sets it back to None.
  useBoosterType = itemType;
  const Booster& booster = boosterOf(itemType);
  boosterIcon->setSprite(GameUtil::getItemSprite(itemType, "_big"));
  appearSoftly(boosterTipNode);
  // boosterOf falls back to the first entry for an unknown item, and Rocket has no texts. In both
  // cases the labels are emptied instead of showing another booster's words.
  bool known = booster.itemType == itemType && booster.name != EnumTextKey::none;
  boosterNameLabel->setText(known ? LocaleManager::L(booster.name) : "");
  boosterDescLabel->setText(known ? LocaleManager::L(booster.description) : "");
}

void GameUIController::HideBoosterTip() {
  useBoosterType = ItemType::None;
  vanishSoftly(boosterTipNode);
}

// The conditions shared by the three booster buttons: the level has reached the unlock level, no
// guide runs, and the tray has not filled up. Whether the booster would help, and whether there is
// one in stock, the buttons ask themselves.
bool GameUIController::mayUse(ItemType itemType) const {
  auto game = ScrewGame::Instance();
  return ProfileManager::Instance().getCurLevel() >= TableManager::getGameConfig().getItemUnlockLevel(itemType) &&
         !game->InGuide() && !game->extraScrewPanel->holesFilled();
}

/// It is not spent on nothing, and the player reads why it stays.
void GameUIController::keepTool(ItemType itemType) const {
  Tips2Controller::createAndPopup(LocaleManager::L("booster_no_help"), getItemNode(itemType)->position(), true);
}

void GameUIController::onClickAddHole() {
  if (!mayUse(ItemType::AddHole)) return;
  // Asked before the stock, so that a player without a drill is not offered one that could do
  // nothing here.
  if (!ScrewGame::Instance()->CanAddOneHole()) return keepTool(ItemType::AddHole);
  if (ProfileManager::Instance().getAddHoleCount() < 1) return BoosterSupple(ItemType::AddHole);
  ScrewGame::Instance()->AddOneHole(true);
  ProfileManager::Instance().costAddHoleCount(1, "play", "");
  LogManager::Instance().addUsedProps("addHole");
}

void GameUIController::onClickHammer() {
  // The second click puts the hammer away. It is handled before mayUse, so that the hammer can be
  // laid down even when it could not be taken up.
  if (useBoosterType == ItemType::Hammer) return putHammerAway();
  if (!mayUse(ItemType::Hammer)) return;
  if (ProfileManager::Instance().getHammerCount() < 1) return BoosterSupple(ItemType::Hammer);
  // Taking it in hand changes nothing in the stock; spendHammer does that. The rotation stops
  // meanwhile and comes back in putHammerAway.
  ShowBoosterTip(ItemType::Hammer);
  ScrewGame::Instance()->enableAutoRotate = false;
}

/// It has cost nothing yet, and one that an ad has paid for goes into the stock.
void GameUIController::putHammerAway() {
  HideBoosterTip();
  _owedHammer = nullptr;
  ScrewGame::Instance()->enableAutoRotate = true;
}

void GameUIController::onClickCleaner() {
  if (!mayUse(ItemType::Cleaner)) return;
  if (!ScrewGame::Instance()->CanClearScrews()) {
    Logging::Log("没有可以清理的钉子");
    return keepTool(ItemType::Cleaner);
  }
  // As with the drill, the stock is looked at only once it is certain that there is something to
  // sweep. The price is taken after the sweep has been started.
  if (ProfileManager::Instance().getCleanerCount() < 1) return BoosterSupple(ItemType::Cleaner);
  ScrewGame::Instance()->ClearCurrentScrews({});
  ProfileManager::Instance().costCleanerCount(1, "play", "");
  LogManager::Instance().addUsedProps("broom");
}

void GameUIController::BoosterSupple(ItemType itemType) {
  // Read once and kept for the callback, so that the dialog comes back exactly when it was hidden
  // here, even if the guide's state has changed by then.
  bool inGuide = ScrewGame::Instance()->InGuide();
  if (inGuide) UIGuider::Instance().getOrCreateDialogGuide()->Hide();
  BoosterSuppleController::createAndPopup(itemType, [this, inGuide](ItemType paidByAd) {
    useSupplied(paidByAd);
    if (inGuide) UIGuider::Instance().getOrCreateDialogGuide()->comeBack();
  });
}

/// What an ad has paid for is used at once and takes nothing from the stock. While it played the tray may have emptied
/// itself, or the level was lost: then it goes into the stock.
void GameUIController::useSupplied(ItemType itemType) {
  if (itemType == ItemType::None) return;  // no ad was watched
  auto game = ScrewGame::Instance();
  // The hammer is too late only when the game is over. The broom and the drill must also still
  // have something to do, by the same questions their buttons ask.
  const bool isTooLate = game->gameOver() || (itemType == ItemType::Cleaner && !game->CanClearScrews()) ||
                         (itemType == ItemType::AddHole && !game->CanAddOneHole());
  if (isTooLate) return OwedReward({{itemType, 1}}, "ad").give();
  switch (itemType) {
    case ItemType::Hammer:
      // The hammer cannot act until the player picks a target, so its reward is kept open here
      // instead of being used at once like the other two.
      _owedHammer = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Hammer, 1}}, "ad");
      return ShowBoosterTip(ItemType::Hammer);
    case ItemType::Cleaner:
      game->ClearCurrentScrews({});
      tell(QuestTaskDone(WEEKLY_QUEST_USE_CLEANER, 1));
      return LogManager::Instance().addUsedProps("broom");
    case ItemType::AddHole:
      game->AddOneHole(true);
      return LogManager::Instance().addUsedProps("addHole");
    default:
      return;
  }
}

/// One that an ad has paid for goes through the stock: until it strikes it is the player's, whatever happens.
void GameUIController::spendHammer() {
  // An owed hammer is first given and then charged, so a stock of 2 goes to 3 and back to 2.
  // Without one, 2 simply becomes 1. The exchange empties _owedHammer first, so the same reward
  // cannot be given twice.
  if (auto owed = std::exchange(_owedHammer, nullptr)) owed->give();
  ProfileManager::Instance().costHammerCount(1, "play", "");
}

// --- other buttons ---

void GameUIController::onClickSetting() { PauseController::createAndPopup("game", {}); }

void GameUIController::onClickRetry() {
  if (!ScrewGame::Instance()->InGuide()) RetryConfirmController::createAndPopup({});
}

void GameUIController::onClickShop() {
  AdManager::Instance().hideBanner();
  StorePopupController::createAndPopup([] { AdManager::Instance().showBanner(); });
}

void GameUIController::debugWin() {
  after(this, 0.2, [] { ScrewGame::Instance()->OnGameWin(0); });
}

// --- what is gathered in the level ---

void GameUIController::SetKeyCount(int count) {
  // _keyCount is only the number on display, which AddKeyCount raises one by one. GetKeyCount asks
  // the game's own state instead, so the two may differ for a while.
  _keyCount = count;
  keyCountLabel->setText(std::to_string(count));
}

int GameUIController::GetKeyCount() const { return ScrewGame::Instance()->play().state().collect; }
// The reference leads into the running game's state. Copy the list if it has to outlast that game.
const std::vector<int>& GameUIController::GetMergeCollect() const {
  return ScrewGame::Instance()->play().state().mergeCollect;
}

void GameUIController::AddKeyCount() {
  SetKeyCount(_keyCount + 1);
  // A second key may arrive while the icon is still swelling. Ending that and going back to 1 lets
  // each bounce run from 1 to 1.2 and back, in 0.5 s.
  killTweens(keyTarget);
  keyTarget->setLocalScale(1);
  sequence(this).append(scale(keyTarget, 1.2f, 0.2)).append(scale(keyTarget, 1, 0.3));
  AudioManager::Instance().playSound(AudioNames::CollectKey);
}

// Needs a merge activity, which is not checked here: InitShowMerge, RecoverMerge and the landing
// in CollectMergePiece ask for one first.
void GameUIController::SetMergeIcon(int mergeId) {
  mergeIcon->setSprite(MergeActivity::getActivity()->getMergeIcon(mergeId));
  mergeIcon->setNativeSize();
  mergeIcon->object().setLocalScale(MergeActivity::IconScale);
}

// The piece to show before any has been collected: the first in the level's table, or 101 when
// there is no table or it is empty.
static int firstMergeItem() {
  const auto& pieces = ScrewGame::Instance()->play().state().merge;
  return pieces && !pieces->empty() ? pieces->begin()->second : 101;
}

void GameUIController::InitShowMerge() {
  if (!MergeActivity::getActivity()) return;
  mergeNode->setActive(true);
  SetMergeIcon(firstMergeItem());
  mergeCountLabel->setText("0");
}

// Rebuilds the display from what the game state has collected: pieces 4 and 7 give the icon of 7
// and the count 2. With none collected it looks as after InitShowMerge.
void GameUIController::RecoverMerge() {
  if (!MergeActivity::getActivity()) return;
  const std::vector<int>& mergeIds = GetMergeCollect();
  mergeNode->setActive(true);
  SetMergeIcon(mergeIds.empty() ? firstMergeItem() : mergeIds.back());
  mergeCountLabel->setText(std::to_string(mergeIds.size()));
}

void GameUIController::CollectMergePiece(int mergeId, glm::vec3 position) {
  if (!MergeActivity::getActivity()) return;
  constexpr float size = MergeActivity::IconScale;
  mergeAnim->setSprite(MergeActivity::getActivity()->getMergeIcon(mergeId));
  mergeAnim->setNativeSize();
  mergeAnim->object().setLocalScale(size);
  mergeAnim->object().setActive(true);
  mergeAnim->object().setPosition(UIManager::Instance()->WorldToUISpace(position));
  // The count changes only when the piece lands, and is read from the state rather than raised by
  // one. The activity is asked for again, as it may have ended during the 0.75 s of flight.
  move(&mergeAnim->object(), mergeIcon->object().position(), 0.75).onComplete([this, mergeId] {
    mergeCountLabel->setText(std::to_string(GetMergeCollect().size()));
    mergeAnim->object().setActive(false);
    if (MergeActivity::getActivity()) SetMergeIcon(mergeId);
    sequence(this).append(scale(&mergeIcon->object(), 1.2f * size, 0.2)).append(scale(&mergeIcon->object(), size, 0.3));
    AudioManager::Instance().playSound(AudioNames::MergeItemCollect);
  });
}

void GameUIController::refreshScrewCount() {
  auto game = ScrewGame::Instance();
  auto level = game->GetScrewLevel();
  if (!level) return;
  int total = level->getScrewTotal();
  // The moved screws are capped at the total, so 52 moved out of 50 still reads 50/50.
  text_screw->setText(format("{0}/{1}", std::min(game->curMovedScrewCount(), total), total));
}

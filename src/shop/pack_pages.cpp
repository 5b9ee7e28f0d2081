/*
 * Fills the foot of a popup with offer packs as pages that turn by themselves, with a dot for each
 * page. Showing a list picks the keys by whether the player has paid and builds the pages;
 * removing a pack throws the pages away and builds them again from the keys that are left. The
 * frame update only counts time and asks the scroller to move. The scroller's callbacks set the
 * current page and the dots, so a swipe and an automatic turn go the same way.
 */
#include "shop/pack_pages.h"

#include "ads/ad_manager.h"
#include "engine/input/input.h"
#include "engine/time/clock.h"
#include "profile/profile_manager.h"
#include "shop/bottom_packs.h"
#include "shop/store_manager.h"
#include "ui/core/listen_once_seen.h"

void PackPages::created() {
  const Ref<PageScroller> scroller = scrollView->FindScroller();
  scroller->OnPageChangeStarted.add([self = Ref(this)](int, int page) {
    self->_page = page;
    self->refreshPoint();
  });
  // Counting starts again once the turn has ended, so its duration doesn't shorten the new page's
  // time.
  scroller->OnPageChangeEnded.add([self = Ref(this)](int, int) { self->_dt = 0; });
}

void PackPages::show(const std::vector<std::string>& freeKeys, const std::vector<std::string>& payerKeys,
                     const std::string& place, UIPopupBase& popup) {
  _place = place;
  _popup = &popup;
  _packNameList = StoreManager::Instance().formatBottomPackList(
      ProfileManager::Instance().getIapCount() < 1 ? freeKeys : payerKeys);
  refreshBottomPack();
  // The exchange lets the shift happen once: a second show() would otherwise lift the object by
  // another banner height.
  if (AdManager::Instance().isBannerDue() && !std::exchange(_isAboveBanner, true))
    object().setAnchoredPosition(object().anchoredPosition() + glm::vec2(0, BannerArea::uiHeight()));
}

void PackPages::remove(const std::string& key) {
  if (std::erase(_packNameList, key) == 0) return;
  scrollView->Clear();
  refreshBottomPack();
}

void PackPages::refreshBottomPack() {
  _page = _maxPage = 0;
  _dt = 0;
  for (const std::string& key : _packNameList) {
    // _maxPage counts the pages that were made, so a key that yields no page takes up no place.
    if (_maxPage == int(MostPages)) break;
    Ref<Object> page = createBottomView(*bottomNode, *_popup, key, _place);
    if (!page) continue;
    scrollView->AddPage(page);
    ++_maxPage;
  }
  pointNode->setActive(_maxPage > 1);
  pointNode->setLocalScale(0);
  sequence(this).wait(0.4).append(scale(pointNode, 1, 0.2));  // when the packs can be seen
  if (_maxPage > 1) {
    // The last dot is hidden through its parent, which holds the unlit dot as well: with two pages
    // only two places remain.
    pointNodeList.back()->parent()->setActive(_maxPage == int(MostPages));
    scrollView->FindScroller()->setPage(0);
  }
  refreshPoint();
}

void PackPages::refreshPoint() {
  for (size_t i = 0; i < pointNodeList.size(); ++i) pointNodeList[i]->setActive(int(i) == _page);
}

/// No page leaves from under a finger, and one that has just come takes no tap that was meant for the last.
void PackPages::update() {
  _dt = input().isHeld() ? 0 : _dt + float(gameClock().frameTime());
  if (_dt < changePageTime || _maxPage < 2) return;
  _dt = 0;
  // The remainder leads from the last page to the first: with three pages, (2 + 1) % 3 is 0.
  scrollView->FindScroller()->ScrollToPage((_page + 1) % _maxPage);
  listenOnceSeen(scrollView->contentNode->get<CanvasGroup>());
}

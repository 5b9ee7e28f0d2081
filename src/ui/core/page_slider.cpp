/*
 * Lays pages side by side in a scroll view, brings the view to rest on whole pages and tells pages
 * and dots which one is in front. A drag or a direct call gives the scroller a target; it moves
 * there, usually over several frames in update(), and raises one event when a page change starts
 * and another when it ends. The listeners added in start() pass these on. Positions are
 * normalized: 0 is the first page, 1 the last.
 */
#include "ui/core/page_slider.h"

#include <cmath>

#include "engine/canvas/canvas.h"
#include "engine/format/format.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"
#include "foundation/view_extension_methods.h"

// --- one page ---

void PageContainer::AssignContent(const Ref<Object>& content) {
  // Null content still gets a page, so page and dot indexes stay in step. Without a PageView on
  // the object, _page is empty and the calls below do nothing.
  Object& page = content ? *content : world().create("EmptyPage");
  page.setParent(&object(), false);
  page.setAnchoring({.min = {0, 0}, .max = {1, 1}});
  page.setLocalScale(1);
  _page = page.get<PageView>();
}

void PageContainer::OnPageIsBecomingActive() {
  if (_page) _page->OnChangingToActiveState();
}
void PageContainer::OnPageIsBecomingInactive() {
  if (_page) _page->OnChangingToInactiveState();
}
void PageContainer::ChangeActiveState(bool active) {
  if (_page) _page->OnActiveStateChanged(active);
}

// --- dots ---

void PageDot::ChangeActiveState(bool active) {
  IsActive = active;
  if (litMark) litMark->setActive(active);
  OnActiveStateChanged(active);
}

void PageDotsIndicator::Add() {
  if (!dotPrefab) return;
  auto* dot = instantiate(*dotPrefab, &object()).get<PageDot>();
  if (!dot) return;
  dot->Index = int(_dots.size());
  _dots.push_back(dot);
}

void PageDotsIndicator::Clear() {
  _dots.clear();
  ViewExtensionMethods::RemoveAllChildren(object());
}

void PageDotsIndicator::ChangeActiveDot(int from, int to) {
  // Off comes before on: after a snap back both indexes are the same, and the dot must end up lit.
  for (auto [index, active] : {std::pair(from, false), {to, true}}) {
    if (index >= 0 && index < int(_dots.size()) && _dots[size_t(index)])
      _dots[size_t(index)]->ChangeActiveState(active);
  }
}

// --- scrolling ---

void PageScroller::created() {
  _scrollRect = object().getBelow<ScrollView>(true);
  _scrollRect->setGlides(false);
  _scrollRect->onBeginDrag.add([self = Ref(this)] { self->beginDrag(); });
  _scrollRect->onEndDrag.add([self = Ref(this)] { self->endDrag(); });
}

int PageScroller::GetPageCount() const {
  float width = Rect().size().x;
  // Three pages in a view 720 wide make a content of 2160, so 2160 / 720 - 1 = 2. Callers take
  // anything below 1 as nowhere to scroll.
  return width > 0 && Content() ? int(std::nearbyint(Content()->size().x / width)) - 1 : 0;
}

void PageScroller::reset() {
  _currentPage = _targetPage = 0;
  _moveSpeed = _targetNormalizedPosition = _startNormalizedPosition = 0;
}

void PageScroller::ScrollToPage(int page) {
  int last = GetPageCount();
  if (last < 1) return;  // a single page has nowhere to go
  _targetNormalizedPosition = float(page) / float(last);
  _targetPage = page;
  // With three pages, going from page 0 to 1 means a target of 1 / 2 = 0.5 and, over 0.3 seconds,
  // a speed of about 1.67 per second.
  _moveSpeed = (_targetNormalizedPosition - _scrollRect->position()) / _snapDuration;
  if (page != _currentPage) OnPageChangeStarted(_currentPage, page);
  // update() does nothing at speed 0, so a view already at its target has to report the end here.
  if (_moveSpeed == 0 && page != _currentPage) OnPageChangeEnded(std::exchange(_currentPage, page), page);
}

void PageScroller::setPage(int page) {
  int last = GetPageCount();
  if (last < 1) return;
  _targetNormalizedPosition = float(page) / float(last);
  _targetPage = page;
  if (page == _currentPage) return;
  OnPageChangeStarted(_currentPage, page);
  _scrollRect->setPosition(_targetNormalizedPosition);
  OnPageChangeEnded(_currentPage, _targetPage);
  _currentPage = _targetPage;
}

void PageScroller::update() {
  if (_moveSpeed == 0) return;
  float next = _scrollRect->position() + _moveSpeed * float(gameClock().frameTime());
  // The clamp returns the target itself, so the exact comparison below holds on arrival.
  next = _moveSpeed > 0 ? std::min(next, _targetNormalizedPosition) : std::max(next, _targetNormalizedPosition);
  _scrollRect->setPosition(next);
  if (next != _targetNormalizedPosition) return;
  _moveSpeed = 0;
  OnPageChangeEnded(_currentPage, _targetPage);
  _currentPage = _targetPage;
}

void PageScroller::beginDrag() {
  _startNormalizedPosition = _scrollRect->position();
  // A touch during a snap counts that page change as finished, so endDrag() measures from the page
  // that was being approached.
  if (_currentPage != _targetPage) {
    OnPageChangeEnded(_currentPage, _targetPage);
    _currentPage = _targetPage;
  }
  _moveSpeed = 0;
}

void PageScroller::endDrag() {
  int last = GetPageCount();
  if (last < 1) return;
  float position = _scrollRect->position(), own = float(_currentPage) / float(last),
        least = _minDeltaDrag / float(last);
  // With three pages, page 1 rests at 0.5 and least is 0.1 / 2 = 0.05. A drag that raises the
  // position above 0.55 leads to page 2, one that lowers it below 0.45 to page 0; otherwise it
  // snaps back.
  int page = _currentPage;
  if (position > _startNormalizedPosition) {
    if (position > own + least) ++page;
  } else if (position < own - least) {
    --page;
  }
  ScrollToPage(std::clamp(page, 0, last));
}

// --- the whole ---

Ref<PageScroller> PageSlider::FindScroller() { return object().getBelow<PageScroller>(true); }

PageContainer* PageSlider::page(int index) const {
  return index >= 0 && index < int(_pages.size()) ? _pages[size_t(index)].get() : nullptr;
}

void PageSlider::start() {
  if (!_scroller) _scroller = FindScroller();
  _scroller->OnPageChangeStarted.add([self = Ref(this)](int from, int to) {
    PageContainer *old = self->page(from), *next = self->page(to);
    if (!old || !next) return;
    old->OnPageIsBecomingInactive();
    next->OnPageIsBecomingActive();
  });
  _scroller->OnPageChangeEnded.add([self = Ref(this)](int from, int to) {
    PageContainer *old = self->page(from), *next = self->page(to);
    if (!old || !next) return;
    old->ChangeActiveState(false);
    next->ChangeActiveState(true);
    if (self->_dotsIndicator) self->_dotsIndicator->ChangeActiveDot(from, to);
    self->OnPageChanged(*next);
  });
}

void PageSlider::AddPage(const Ref<Object>& content) {
  if (!_scroller) _scroller = FindScroller();
  Object& holder = world().create(format("Page_{0}", _pages.size()), _scroller->Content().get());
  holder.setAnchoring({.size = _scroller->Rect().size()});
  auto& container = holder.add<PageContainer>();
  container.AssignContent(content);
  // The scroller reports only changes, so the first page has to be told directly that it is in
  // front.
  if (_pages.empty()) {
    container.OnPageIsBecomingActive();
    container.ChangeActiveState(true);
  }
  _pages.push_back(&container);
  if (!_dotsIndicator) return;
  _dotsIndicator->Add();
  _dotsIndicator->setVisible(_pages.size() > 1);
}

void PageSlider::Clear() {
  for (auto& page : _pages) {
    if (page) destroy(&page->object());
  }
  _pages.clear();
  // The scroller's reset() doesn't move the view, so the content goes back to x = 0 here.
  if (contentNode) contentNode->setAnchoredPosition({0, contentNode->anchoredPosition().y});
  if (_scroller) _scroller->reset();
  if (_dotsIndicator) _dotsIndicator->Clear();
}

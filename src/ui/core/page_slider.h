#pragma once

#include "engine/canvas/scroll_view.h"
#include "engine/object/template.h"

/// What a page shows; it hears when it comes and goes.
class PageView : public Component {
 public:
  Event<> OnChangingToActiveState, OnChangingToInactiveState;
  Event<bool> OnActiveStateChanged;
};

/// Holds the content of one page.
class PageContainer : public Component {
 public:
  void AssignContent(const Ref<Object>& content);
  void OnPageIsBecomingActive();
  void OnPageIsBecomingInactive();
  void ChangeActiveState(bool active);

 private:
  Ref<PageView> _page;
};

class PageDot : public Component {
 public:
  Event<bool> OnActiveStateChanged;
  Event<int> OnPressed;
  bool IsActive = false;
  int Index = 0;
  Ref<Object> litMark;  ///< shown while its page is
  template <class F>
  void fields(F& f) {
    f("litMark", litMark);
  }
  void start() override { ChangeActiveState(IsActive || Index == 0); }
  virtual void ChangeActiveState(bool active);

  // --- not called by this game, but open to whoever builds on it ---
  void Press() { OnPressed(Index); }
};

class PageDotsIndicator : public Component {
 public:
  std::shared_ptr<const Template> dotPrefab;
  template <class F>
  void fields(F& f) {
    f("dotPrefab", dotPrefab);
  }
  void Add();
  void Clear();
  void ChangeActiveDot(int from, int to);
  void setVisible(bool visible) { object().setActive(visible); }

 private:
  std::vector<Ref<PageDot>> _dots;
};

/// Lets go of a drag only on a whole page.
class PageScroller : public Component {
 public:
  Event<int, int> OnPageChangeStarted, OnPageChangeEnded;
  float _minDeltaDrag = 0.1f, _snapDuration = 0.3f;
  template <class F>
  void fields(F& f) {
    f("minDeltaDrag", _minDeltaDrag), f("snapDuration", _snapDuration);
  }
  void created() override;
  void update() override;

  Object& Rect() const { return _scrollRect->object(); }
  Ref<Object> Content() const { return _scrollRect->content(); }
  int GetPageCount() const;  ///< the last page's index
  void ScrollToPage(int page);
  void setPage(int page);
  void reset();

 private:
  void beginDrag();
  void endDrag();

  Ref<ScrollView> _scrollRect;
  int _currentPage = 0, _targetPage = 0;
  float _startNormalizedPosition = 0, _targetNormalizedPosition = 0, _moveSpeed = 0;
};

/// Pages side by side, one as wide as the view, with dots below.
class PageSlider : public Component {
 public:
  Event<PageContainer&> OnPageChanged;
  Ref<PageDotsIndicator> _dotsIndicator;
  Ref<Object> contentNode;
  template <class F>
  void fields(F& f) {
    f("dotsIndicator", _dotsIndicator, Presence::WhenSet), f("contentNode", contentNode);
  }
  void AddPage(const Ref<Object>& content);
  void Clear();
  Ref<PageScroller> FindScroller();
  void start() override;

 private:
  PageContainer* page(int index) const;
  std::vector<Ref<PageContainer>> _pages;
  Ref<PageScroller> _scroller;
};

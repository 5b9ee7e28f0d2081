#pragma once

#include <memory>
#include <vector>

#include "engine/canvas/scroll_view.h"

/// One row of a recycling list: made once, then shown for one item after the other. Lists derive their own rows to keep
/// what they fill in.
class ListRow {
 public:
  virtual ~ListRow() = default;
  Ref<Object> root;
  int itemIndex = -1;  ///< the item that it shows now
};

/// A vertical list of any length that only has the rows that are on the screen. Whoever derives from it owns the items
/// and says how a row is made and filled; rows may differ in height, and an item's height is known once it was shown.
class RecyclingList : public ScrollView {
 public:
  template <class F>
  void fields(F& f) {
    ScrollView::fields(f);
    f("spacing", _spacing), f("padding", _padding);
  }

  /// Shows nothing before, and scrolls to the top: once, as its page opens. What changes later goes to `resetItems`.
  void startList();
  /// All items are new; every row on the screen is filled again.
  void resetItems(int count);
  int countItems() const { return int(_heights.size()); }

  /// Scrolls until the item lies at the view's start, or as close to it as the list's end allows.
  void scrollToItem(int itemIndex, double seconds);
  /// 0: all of it is in the view; below 0: it lies before the view, above 0: after it, by the share that is hidden.
  /// An item past the end counts as after.
  float visibility(int itemIndex) const;
  ListRow* rowOf(int itemIndex) const;  ///< none while it is not on the screen

  void late() override;

 protected:
  /// Makes a row, below `content()`, that can show this item and others like it.
  virtual std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) = 0;
  /// Fills a row for the item that its `itemIndex` names.
  virtual void UpdateViewsHolder(ListRow& row) = 0;
  /// Gives a filled row its size and returns its height; by default it keeps the one that it has.
  virtual float UpdateItemSizeOnTwinPass(ListRow& row);
  /// Whether a row that nobody sees any more can show this item.
  virtual bool IsRecyclable(const ListRow&, int) { return true; }

  void contentMoved() override { showRows(); }

 private:
  float startOf(int itemIndex) const { return _starts[size_t(itemIndex)]; }
  float endOf(int itemIndex) const { return startOf(itemIndex) + _heights[size_t(itemIndex)]; }
  bool isInView(int itemIndex) const;
  void sumHeights();
  void showRows();
  bool showMissing();
  void fill(int itemIndex);
  void measure(ListRow& row);
  void adopt(ListRow& row);

  std::vector<std::unique_ptr<ListRow>> _rows;
  std::vector<float> _heights, _starts;  // of each item; from the content's top
  float _usualHeight = 100;              // what an item counts as before it was shown
  float _spacing = 0;
  glm::vec2 _padding{0};   // before the first and after the last item
  glm::vec2 _shownFor{0};  // the view's height and the offset
  Tween _travel;
  bool _listStarted = false, _showing = false, _anyMeasured = false, _moves = false;
};

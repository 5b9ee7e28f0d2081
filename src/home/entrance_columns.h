#pragma once

#include "engine/object/object.h"

/// Keeps the columns of icons above the tabs: where one has too many for the screen, all icons become smaller.
/// When one comes or goes while home is seen, the others glide from where they stood to where the layout puts them.
class EntranceColumns : public Component {
 public:
  std::vector<Ref<Object>> columns;
  float top = 172, bottom = 144;  ///< what the screen needs above and below them
  template <class F>
  void fields(F& f) {
    f("columns", columns), f("top", top), f("bottom", bottom);
  }
  void enabled() override { _arriving = 2; }
  void late() override;

 private:
  struct Place {
    Ref<Object> icon;
    float height;
    bool operator==(const Place&) const = default;
  };
  float towards(float goal, float from, float slowest) const;
  std::vector<Place> places() const;
  void glide();
  std::vector<Place> _places;  ///< as they were in the last frame
  bool _moves = false;         ///< not all stand where they belong
  int _arriving = 0;           ///< frames in which icons still find out whether they are shown
};

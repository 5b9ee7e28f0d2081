#pragma once

/// What a finger does to a screw or a piece of the model.
struct TouchObj {
  virtual ~TouchObj() = default;
  virtual void OnTouchDown() {}
  virtual void OnTouchUp() {}
  virtual void OnTouchMoved() {}  ///< the press has become a drag
  virtual void OnClicked() {}
  virtual void OnCancel() {}
};

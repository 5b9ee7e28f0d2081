#pragma once

/// Names a kind of asset that component fields can hold as `std::shared_ptr<const T>`; each kind's header specialises
/// it with its name, as in `template <> struct AssetKind<Sprite> { static constexpr const char* name = "sprite"; };`
template <class T>
struct AssetKind;

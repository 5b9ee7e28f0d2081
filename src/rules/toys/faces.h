#pragma once

#include "rules/toys/toy.h"

/// The faces that are painted on a toy, so that no screw spoils one. What is black on a piece are eyes and mouths.
class Faces {
 public:
  explicit Faces(const Toy& toy);

  /// From a screw's middle to the nearest eye or mouth on its side of the toy; below 0 on it.
  float distanceToFeature(const ToyScrew& screw) const;
  /// The same to all that lies between them.
  float distanceToFace(const ToyScrew& screw) const;
  /// A key that hung from the screw would hang over an eye or a mouth.
  bool isAboveFeature(const ToyScrew& screw) const;

 private:
  struct Face {
    int piece = 0;
    float side = Front;
    std::vector<Outline> features;
    Outline whole;
  };
  bool isOn(const Face& face, const ToyScrew& screw) const;

  const Toy& _toy;
  std::vector<Face> _faces;
};

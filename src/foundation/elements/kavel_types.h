// kavel_types.h: the suite's types of elements by name. element_types.h tells what they are like.
#pragma once

namespace quandel {

// A digit at the end tells the nodes of those that have middle ones.
enum KavelType : int {
  kavelMembraneTriangle = 3,
  kavelMembraneTriangle6 = 6,
  kavelMembrane8 = 8,
  kavelMembrane = 9,
  kavelTruss = 10,
  kavelPointMass = 11,
  kavelTwoNodeMass = 12,
  kavelTwoNodeDamper = 13,
  kavelBeam = 15,
  kavelAxialSpring = 16,
  kavelAxialDamper = 17,
  kavelGroundSpring = 18,
  kavelGroundDamper = 19,
  kavelHexahedron20 = 20,
  kavelHexahedron = 21,
  kavelCurvedBeam = 23,
  kavelQuadrilateral = 24,
  kavelTriangle = 25,
  kavelTriangle6 = 26,
  kavelQuadrilateral8 = 28,
  kavelPrism15 = 30,
  kavelTetrahedron10 = 31,
  kavelPrism = 32,
  kavelTetrahedron = 33,
  kavelTwoNodeSpring = 40,
  kavelDrillingTriangle = 59,
  kavelDrillingQuadrilateral = 60
};
constexpr bool isBeam(int kavelType) {
  return kavelType == kavelBeam || kavelType == kavelCurvedBeam;
}
constexpr bool isShell(int kavelType) {
  return kavelType == kavelQuadrilateral || kavelType == kavelTriangle ||
         kavelType == kavelTriangle6 || kavelType == kavelQuadrilateral8;
}

}  // namespace quandel

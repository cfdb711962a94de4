// beam_sections.h: the derived properties of beam cross sections from their dimensions.
#pragma once
#include <span>

namespace quandel {

// Positions (from 0) in the property vector; the first 14 in the order of the GBEAMG record.
enum SectionProperty {
  sectionArea,
  torsionalConstant,
  inertiaY,
  inertiaZ,
  productOfInertia,
  torsionalModulus,
  sectionModulusY,
  sectionModulusZ,
  shearAreaY,
  shearAreaZ,
  shearCentreY,
  shearCentreZ,
  firstMomentY,
  firstMomentZ,
  centroidY,
  centroidZ,
  sectionPropertyCount
};

// Each takes the data fields of the section record behind its geometry number (missing ones count
// as 0) and fills as many properties as SECPRP has room for. One that is not finite becomes 0.
void SECBAR(std::span<const float> FIELDS, std::span<float> SECPRP);  // bar
void SECLSC(std::span<const float> FIELDS, std::span<float> SECPRP);  // L
void SECIOR(std::span<const float> FIELDS, std::span<float> SECPRP);  // I or H
void SECCHN(std::span<const float> FIELDS, std::span<float> SECPRP);  // channel
void SECBOX(std::span<const float> FIELDS, std::span<float> SECPRP);  // box
void SECPIP(std::span<const float> FIELDS, std::span<float> SECPRP);  // pipe
void SECUSI(std::span<const float> FIELDS, std::span<float> SECPRP);  // I with unequal flanges
float ONESCL();

}  // namespace quandel

// model_tables.h: the structure that a SACS or StruCAD*3D deck describes, between reading the deck
// and writing the model. Readers fill the tables, the geometry steps complete them, writers read
// them. Everything stands here in mm, N, s and tonnes (densities in t/mm3): readers convert with
// the units of the deck, writers with the output factors.
//
// Row numbers are the numbers of the written model: joint i is node i, member i element i, plate k
// element NMEMB + k, section j geometry j. The comments name a value's column in the documents:
// I and R of members, A of their geometry, G of groups.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "converters/deck/deck_units.h"
#include "converters/deck/names_and_rows.h"

namespace quandel::deck {

using JointName = Name<5>;  // at the right edge: JointName::right(columns)
using GroupLabel = Name<3>;
using SectionName = Name<7>;
using LoadName = Name<4>;  // of load cases and combinations, blanks as on the card
using Vector = std::array<float, 3>;

// --- joints and supports --------------------------------------------------------------------

struct Joint {
  JointName name;
  Vector at{};
};

struct Support {
  JointName name;
  bool spring = false;               // elastic: then the fixities are 0 and the stiffnesses count
  std::array<float, 6> fixity{};     // 1 fixed, 0 free; 4 also occurs in StruCAD*3D decks
  std::array<float, 6> stiffness{};  // N/mm, N mm per radian
};

// --- members --------------------------------------------------------------------------------

struct HydroCoefficients {
  float axialDrag = 0, normalDrag1 = 0, normalDrag2 = 0;
  float axialInertia = 0, normalInertia1 = 0, normalInertia2 = 0;
  bool operator==(const HydroCoefficients&) const = default;
};
inline constexpr std::array hydroValues{
    &HydroCoefficients::axialDrag,      &HydroCoefficients::normalDrag1,
    &HydroCoefficients::normalDrag2,    &HydroCoefficients::axialInertia,
    &HydroCoefficients::normalInertia1, &HydroCoefficients::normalInertia2};

// The drag and inertia that override cards give: coefficients, or where one is 0 a factor on that
// of the CDM table; below 0 there is none.
struct HydroOverride {
  HydroCoefficients coefficients;
  HydroCoefficients factors{-1, -1, -1, -1, -1, -1};
  bool operator==(const HydroOverride&) const = default;
  bool isGiven() const { return *this != HydroOverride{}; }
  // Coefficients that a card leaves open stay as they were, factors are 0 then.
  void take(const HydroCoefficients& given, bool areFactors);
};

struct Member {
  std::array<JointName, 2> end;
  std::array<JointName, 2> cardEnd;  // as its MEMBER card names them: joints may have become one
  JointName referenceJoint;          // blank: none
  GroupLabel group;
  std::array<int, 2> deckEnd{};  // I1-2 rows of the end joints before segmentation
  int segment = 1;               // I3 within the member, from 1; -1: wishbone
  int offsetKind = 0;            // I4 0 none, 1 global, 2 local (global from the axes step on)
  int orientation = 0;           // I5 0 default, 1 chord angle, 2 reference joint, 3 both
  std::array<std::array<int, 6>, 2> release{};  // I6-17 digits of either end; 1 released
  int nextSegment = -1;                 // I18 row of the next segment of the same member; -1: none
  int gapType = 0;                      // I19 1 N, 2 T, 3 C, 4 F
  bool withoutMarineGrowth = false;     // R1
  std::array<Vector, 2> offset{};       // R2-7 of either end
  float density = -1;                   // R8 -1: that of the group
  int flooding = -1;                    // R9 1 flooded, 0 not; -1: that of the group
  float chordAngle = 0;                 // R10 degrees; radians from the axes step on
  std::array<float, 2> waveWidth{};     // against forces along local y, z; 0: that of the section
  float diameter = 0;                   // R11 for wave loads; 0: that of the section
  HydroOverride hydro;                  // R12-17
  std::array<float, 2> buoyancyArea{};  // R18-19
  std::array<float, 2> lengthFactor{-1, -1};  // R20-21 for code checks; -1: none
  std::array<float, 2> checkLength{-1, -1};   // R22-23 -1: none
  float codeLength = 0;                       // R25 MEMBER columns 60-64; 0: none
};

struct MemberGeometry {
  std::array<Vector, 3> axis{};        // A1-9 unit vectors of local x, y, z
  float jointDistance = 0;             // A10
  std::array<float, 2> endDistance{};  // A11-12 along the axis; positive: the offset shortens
  float flexibleLength = 0;            // A13 between the offset end points
};

// One GRUP row: a segment. The rows of a label follow each other in the order of the segments.
struct Group {
  GroupLabel label;
  SectionName section;  // blank: the tube below
  Name<3> flooding;     // "GF", "F", "N" ...
  bool withoutMarineGrowth = false;
  float youngsModulus = 0;  // G1
  float shearModulus = 0;   // G2
  float yieldStress = 0;    // G3
  float classCode = 0;      // G4 one digit; 9: not in the result sets
  float factor = 0;         // G5
  float density = 0;        // G6 below 0 until the members are segmented: given by a GRUP card
  float segmentLength = 0;  // G7
  float tubeDiameter = 0;   // G8
  float tubeThickness = 0;  // G9
  std::array<float, 2> waveWidth{};           // as those of members
  float diameter = 0;                         // G10 for wave loads
  HydroOverride hydro;                        // G11-16
  std::array<float, 2> buoyancyArea{};        // G17-18
  std::array<float, 2> lengthFactor{-1, -1};  // G19-20 -1: none
  int gapType = 0;                            // G21
  std::array<float, 4> checkLength{};         // G23-26 on the first row of a label
};

// --- sections, plates, materials ------------------------------------------------------------

struct Section {
  SectionName name;
  SectionName kind;                  // "TUB", "WF" ...; "GRTUB": a tube with an inner tube
  std::array<float, 6> dimension{};  // d1-d6 in the order of the kind's SECT card
  float area = 0, torsionConstant = 0, inertiaY = 0, inertiaZ = 0;  // 0: not given
};

struct SectionSizes {  // kept for SectionsBySize (reader/section_match.h)
  RowsBySize rows;
  int known = 0;  // rows of SECTIONLIST that are in it
};

struct PlateGroup {
  GroupLabel label;  // blank: made for a plate that carries its own properties
  Name<3> type;
  float thickness = 0, youngsModulus = 0, poissonsRatio = 0, yieldStress = 0, density = 0;
};

struct PlateGroupAlias {  // a PGRUP card that was merged with an earlier one
  GroupLabel merged, kept;
};

struct Plate {
  std::array<JointName, 4> corner;  // the fourth blank: three corners
  JointName name;
  GroupLabel group;
  int groupRow = 0;           // of a plate without label
  bool isDegenerate = false;  // then it is no element
};

struct Material {
  float youngsModulus = 0;  // wishboneSpring: the others are the fixity codes of end 1 and end 2
  float yieldStress = 0;
  float density = 0;
  float poissonsRatio = 0.3F;
};
inline constexpr float wishboneSpring = -9999.0F;

struct ReleaseCode {
  Name<6> digits;  // one per degree of freedom; the row is the fixity number
};

// --- load cases -----------------------------------------------------------------------------

// Names of load cases or combinations, by number from 1. They are found at once, also after one was
// changed; equal names are allowed, and the first one counts.
class LoadNames {
 public:
  int add(LoadName name);
  void rename(int number, LoadName name);
  int size() const { return names_.size(); }
  const LoadName& operator()(int number) const { return names_.at(number - 1); }
  int findExact(const LoadName& name) const;      // blanks as they stand; 0: none
  int findJustified(const LoadName& name) const;  // without leading blanks; 0: none
  int countJustified(const LoadName& name) const;

 private:
  using Numbers = std::unordered_map<LoadName, std::set<int>, NameHash>;
  void enter(int number);
  std::vector<LoadName> names_;
  Numbers exact_, justified_;
};

enum class LoadKind : std::int8_t { none, joint, concentrated, distributed, moment };

// Places of a member load's six numbers (documents: columns 3 to 8). Those of a joint load are its
// three forces and three moments.
enum LoadValue {
  loadStart,
  loadIntensity,
  loadLength,
  loadEndIntensity,
  momentPosition,
  loadMoment
};

struct Load {
  std::array<JointName, 2> joint;
  std::array<float, 6> value{};    // length 0: to the end of the member
  std::int8_t reference = 1;       // 1 global axes, 2 member axes
  LoadKind kind = LoadKind::none;  // none: not carried over
  std::int8_t direction = 3;       // 1 X, 2 Y, 3 Z
  int card = -1;                   // its place among the cards of lists::loads
  int member = 0;                  // the row of the loaded member, from the matching step on
};

struct DeadCard {
  bool given = false;
  bool isBare = false;                             // it has nothing but its name
  Name<2> direction;                               // columns 11-12, such as "-Z"
  Name<3> buoyancyMethod;                          // column 45
  Name<3> belowMudline;                            // columns 47-49
  float waterDepth = 0, mudline = 0, density = 0;  // 0: not given

  bool isRational() const {  // else the marine method
    return std::string_view("RAP").find(buoyancyMethod.left().view()[0]) != std::string_view::npos;
  }
  bool hasBelowMudline() const { return belowMudline == "BML"; }
};

struct WaveCard {
  bool accepted = false;                    // a refused card keeps its numbers
  float kinematicsFactor = 0;               // 1
  float theory = 0;                         // 2 AIRY 1.1, STOK 5.0, STRE and STRN 6 + order / 100
  float height = 0, depth = 0, period = 0;  // 3-5
  float length = 0;                         // given instead of the period, or 0
  float direction = 0;                      // 6
  float mudline = 0;                        // 7; 0: none, as the depth
  int crestUnit = 0;                        // 8 1 length, 2 degrees, 3 time
  float crestStart = 0, crestStep = 0;      // 9-10
  float stepCount = 0;                      // 11
  int criterion = 0;                        // 13 0 AL, 2 MS, 3 MM, 4 NS, 5 NM
};

struct CurrentPoint {
  float elevation = 0, velocity = 0, direction = 0;
};
struct CurrentProfile {
  std::vector<CurrentPoint> points;
  std::array<Name<2>, 4> option;  // the second "CN" or blank, the third "AW", the fourth "WD"
  float factor = 1;
};

struct WindCard {
  float velocity = 0;
  float pressure = 0;  // by the code also a height (AP.., blank) or a factor (21AP)
  float direction = 0;
  std::array<char, 3> option{' ', ' ', ' '};  // columns 6-8
  Name<4> code;
  bool hasCode(std::string_view pattern) const;  // "AP&&": of any year
};

struct LoadCase {
  std::array<float, 5> factor{1, 1, 1, 1, 1};  // f1-f5 of the LOADCN card
  std::vector<Load> loads;
  DeadCard dead;
  WaveCard wave;
  CurrentProfile current;
  std::optional<WindCard> wind;
};

struct LoadCombination {
  struct Component {
    LoadName name;     // SACS: a load case or an earlier combination
    int loadCase = 0;  // StruCAD*3D: the number of a load case
    float factor = 0;
    int position = 0;  // one of those of the load case's wave; 0: all of them
  };
  std::vector<Component> components;
};

struct StressModifiers {  // one AMOD card
  struct Pair {
    LoadName name;
    float factor = 0;  // 0: none
    int position = 0;  // as that of a component
  };
  std::array<Pair, 7> pairs;
};

// --- hydrodynamic data ----------------------------------------------------------------------

// Coefficients that hold for the wave direction of one load case.
struct DirectionalCoefficients {
  int loadCase = 0;
  HydroOverride hydro;
  float waveDirection = 0;
};

// Those of group or member rows, in the order of their load cases. One card may hold for thousands
// of members in thousands of load cases: rows share a list until one of them is changed.
class DirectionalTable {
 public:
  using Entries = std::vector<DirectionalCoefficients>;
  void set(int row, const DirectionalCoefficients& entry);  // replaces that of the same load case
  void share(int row, const DirectionalTable& from, int fromRow);  // takes over all it has
  const Entries& of(int row) const;  // the same object for rows that share it
  DirectionalCoefficients find(int row, int loadCase) const;  // without values when there is none
  int rows() const { return rows_.size(); }                   // the last row that was set
  void clear() { rows_.clear(); }

 private:
  std::vector<std::shared_ptr<Entries>> rows_;  // null: no entries
};

struct MarineGrowthZone {
  float level = 0, topLevel = 0;  // above the mudline; top 0: varies up to the next zone's level
  float thickness = 0, roughness = 0, density = 0, coefficient1 = 0, coefficient2 = 0;
};

struct DragInertiaRow {  // one CDM line
  struct Set {
    float normalDrag = 0, axialDrag = 0, normalInertia = 0, axialInertia = 0;
  };
  float diameter = 0;
  Set clean, fouled;
};
// The diameter of the only row when the deck asks for the wave-load program's own table (option
// WE).
inline constexpr float ownDragTable = -9876543.0F;

struct WindShield {
  float lower = 0, upper = 0;
};

// --- areas, sets, wave-load cases ------------------------------------------------

struct Area {
  Name<2> identifier;
  std::array<Name<4>, 7> joint;  // as written, blank: none
};

struct DummySet {  // one DUMMY card with its KEEP and DELETE cards
  Name<8> label;
  std::vector<Name<4>> keep, remove;  // as written
};

// The load cases that a SACS load case has in the wave-load input; -1: none.
struct SeastateCases {
  int wave = -1, stillWater = -1, repeated = -1, wind = -1, current = -1;
};

// --- the model ------------------------------------------------------------------------------

inline constexpr int mostLoadCases = 2000;  // also of the wave-load program
inline constexpr int mostLoads = 4000000;

struct DeckModel {
  explicit DeckModel(int limit = mostEntities);  // of every table of joints, members ...

  NamedTable<Joint, &Joint::name> JOINTLIST;
  NamedTable<Support, &Support::name> SUPPORTLIST;
  std::vector<int> JOINTMAP;  // joint number j -> the joint it was merged into; see finalJoint
  Table<Member> MEMBERLIST;
  Table<MemberGeometry> MEMGEOM;  // a row for each member
  NamedTable<Group, &Group::label> GROUPLIST;
  NamedTable<Section, &Section::name> SECTIONLIST;
  SectionSizes SECTIONSIZES;
  NamedTable<PlateGroup, &PlateGroup::label> PGRUPLIST;
  NamedTable<PlateGroupAlias, &PlateGroupAlias::merged> PGRUPTYPE;
  Table<Plate> PLATELIST;
  Table<Material> MATTABLE;
  NamedTable<ReleaseCode, &ReleaseCode::digits> RELCODELIST;

  LoadNames LCNAMES;          // of all LOADCN cards, from the first pass over the deck
  Table<LoadCase> LOADCASES;  // those read: row i has name i
  LoadNames LCOMBNAMES;       // SACS combinations: name i belongs to row i of LCOMBLIST
  Table<LoadCombination> LCOMBLIST;
  Table<StressModifiers> AMODLIST;

  DirectionalTable GRPDIRCOEF;  // by group row, until it is copied to the members
  DirectionalTable MEMDIRCOEF;  // by member
  std::vector<MarineGrowthZone> MGZONES;
  std::vector<DragInertiaRow> CDMTABLE;
  std::vector<WindShield> WSZONES;
  Table<Area> AREALIST;
  Table<DummySet> DUMMYLIST;
  std::unordered_set<int> KDDELLIST;  // elements of the written "_DELETE" sets

  std::vector<SeastateCases> WINDIDX;  // of load case i at place i - 1
  int NWINDIDX = 0;                    // number of load cases with those of the wave-load input
  std::vector<int> WLCNUM;             // wave-load case number of load case i at place i - 1

  std::unordered_set<int> WITHOUTSECTION;  // members whose section is unknown: the user was told

  int NMEMBWRITE = 0;  // members when the member writer starts; it appends inner tubes
  int NSETNO = 0;      // number of the set written last
  int NDEADRA = 0, NDEADM = 0, NDEADBML = 0, NDEADOTH = 0;  // load cases by their DEAD options

  // The deck: its units and its option cards.
  DeckUnits units{};
  Name<2> CODECHECK;                 // OPTIONS columns 25-26
  bool usesStressModifiers() const;  // whether AMOD cards mean something for that code
  char OPTCOL33 = ' ';
  bool ignoresReleases = false;                                   // OPTIONS columns 21-22: FX
  float SEADENS = 0, MEMBDENS = 0, MUDLINEZ = 0, WATERDEPTH = 0;  // LDOPT
  bool isMudlineKnown = false;  // 0 stands on an LDOPT card with a water depth, or another level
  bool LCOMBFOUND = false;      // the deck has load combinations

  // From N, mm and t/mm3 to the output units. Double, so that 12500 mm are 12.5 m on the cards.
  double LENFAC = 1, FORCEFAC = 1, DENSFAC = 1, TEMPFAC = 1;
  double GRAVACC = 9806.65;  // mm/s2; 9810 in a StruCAD*3D run
};

// The row of a plate's group; 0 when it has none or its label is unknown.
int plateGroupRow(const DeckModel& model, const Plate& plate);

}  // namespace quandel::deck

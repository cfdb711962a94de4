#include "converters/deck/writer/section_writer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/wave_load_geometry.h"
#include "foundation/sections/beam_sections.h"

namespace quandel::deck {

namespace {

using Size = std::array<float, 6>;
using Properties = std::array<float, sectionPropertyCount>;

// A section as its own record has it.
struct Shape {
  std::string_view record;
  std::size_t fields;  // of the whole record
  void (*derive)(std::span<const float> FIELDS, std::span<float> SECPRP);
  std::vector<float> sizes;  // mm
  std::array<float, 2> shearFactor{1, 1};
  float isMirrored = 0;  // an angle whose flange lies towards negative local y
  float fillet = 0;
};

Shape pipe(float diameter, float thickness) {
  return {"GPIPE", 8, SECPIP, {0, diameter, thickness}};  // the inner diameter follows from them
}
Shape beam(float height, float web, float top, float topThickness, float bottom,
           float bottomThickness) {
  return {"GIORH", 12, SECIOR, {height, web, top, topThickness, bottom, bottomThickness}};
}

// The signs of its legs tell where they lie: a positive second one towards negative local y.
Shape angle(const Size& d) {
  return {.record = "GLSEC",
          .fields = 12,
          .derive = SECLSC,
          .sizes = {std::abs(d[0]), d[2], std::abs(d[1]), d[2]},
          .isMirrored = d[1] < 0 ? 0.0F : 1.0F,
          .fillet = d[5]};
}

struct Kind {
  std::string_view code, type;  // type: in the check file
  Shape (*shape)(const Size& d);
};
// clang-format off
constexpr Kind kinds[] = {
    {"TUB", "Pipe Section",            [](const Size& d) { return pipe(d[0], d[1]); }},
    {"DTB", "Pipe Section, dented",    [](const Size& d) { return pipe(d[0], d[1]); }},
    {"GRTUB", "Pipe Section",          [](const Size& d) { return pipe(d[0], d[1]); }},
    {"CON", "Cone Section",            [](const Size& d) { return pipe((d[0] + d[2]) / 2, d[1]); }},
    {"WF",  "I Section",               [](const Size& d) { return beam(d[2], d[3], d[0], d[1], d[0], d[1]); }},
    {"WFC", "I Section",               [](const Size& d) { return beam(d[2], d[3], d[0], d[1], d[0], d[1]); }},
    {"PLG", "I Section",               [](const Size& d) { return beam(d[2], d[3], d[0], d[1], d[0], d[1]); }},
    {"PGU", "Unsymmetrical I Section", [](const Size& d) { return beam(d[2], d[3], d[0], d[1], d[4], d[5]); }},
    // The second flange is hardly wider than the web: no record has a single one.
    {"TEE", "I Section",               [](const Size& d) { return beam(d[0], d[2], d[1], d[3], 1.001F * d[2], d[3]); }},
    {"BOX", "Box Section",             [](const Size& d) { return Shape{"GBOX", 12, SECBOX, {d[0], d[1], d[3], d[3], d[2]}}; }},
    {"CHL", "Channel Section",         [](const Size& d) { return Shape{"GCHAN", 12, SECCHN, {d[0], d[2], d[1], d[3]}}; }},
    {"ANG", "L Section",               [](const Size& d) { return angle(d); }},
    {"PRI", "Bar Section",             [](const Size& d) { return Shape{"GBARM", 8, SECBAR, {d[0], d[2], d[2]}}; }},
};
// clang-format on

const Kind* kindOf(const Section& section) {
  const std::string_view code =
      section.kind == "GRTUB" ? "GRTUB" : trimmed(section.kind.view().substr(0, 3));
  const auto place = std::ranges::find(kinds, code, &Kind::code);
  return place == std::end(kinds) ? nullptr : place;
}

Properties propertiesOf(const Shape& shape) {
  std::array<float, 10> fields{};  // what a routine may look at beyond the sizes is 0
  auto next = std::ranges::copy(shape.sizes, fields.begin()).out;
  next = std::ranges::copy(shape.shearFactor, next).out;
  if (shape.record == "GLSEC") {
    next[0] = shape.isMirrored;
    next[1] = shape.fillet;
  }
  Properties properties{};
  shape.derive(fields, properties);
  return properties;
}

// The wall thickness that gives a named tube the area of its card.
float tubeThickness(const Section& section) {
  constexpr float smallestArea = 10;  // mm2
  const double diameter = section.dimension[0];
  if (section.name.blank() || section.area < smallestArea) return section.dimension[1];
  const double rest = diameter * diameter - 4 * section.area / std::numbers::pi;
  if (rest > 0) return (diameter - std::sqrt(rest)) / 2;
  nameLeftOut(Output::log,
              {"Warning: Unable to define correct thk for section " + section.name.text(),
               " 1/100 of diameter will be used"});
  return section.dimension[0] / 100;
}

bool hasOwnProperties(const Section& section) {
  return section.area > 0 || section.torsionConstant > 0 || section.inertiaY > 0 ||
         section.inertiaZ > 0;
}

// The other shapes keep their outside, so that moduli and first moments go with the stiffness.
void setOwnStiffness(const Section& section, Properties& p) {
  const auto set = [&p](float own, int place, std::initializer_list<int> inStep) {
    if (own <= 0) return;
    for (const int other : inStep) {
      if (p[place] > 0) p[other] *= own / p[place];
    }
    p[place] = own;
  };
  set(section.area, sectionArea, {});
  set(section.torsionConstant, torsionalConstant, {torsionalModulus});
  set(section.inertiaY, inertiaY, {sectionModulusY, firstMomentY});
  set(section.inertiaZ, inertiaZ, {sectionModulusZ, firstMomentZ});
}

// What the four fillets between web and flanges add.
void addFillets(const Size& d, Properties& p) {
  const auto& [width, flange, depth, web, radius, unused] = d;
  if (radius <= 0 || flange <= 0 || web <= 0) return;
  const float area = (4 - std::numbers::pi_v<float>)*radius * radius;
  const float centre = 0.2234F * radius;  // of a fillet, from web and flange
  const auto grow = [&p](float more, int place, std::initializer_list<int> inStep) {
    for (const int other : inStep) p[other] *= 1 + more / p[place];
    p[place] += more;
  };
  const auto square = [](float x) { return x * x; };
  grow(area, sectionArea, {});
  grow(area * square(depth / 2 - flange - centre), inertiaY, {sectionModulusY});
  grow(area * square(web / 2 + centre), inertiaZ, {sectionModulusZ});
  const auto ofJunction = [&](float r) {  // its share of the torsion constant
    const float ratio = web / flange;
    const float factor = -0.042F + 0.2204F * ratio + 0.1355F * r / flange -
                         0.0865F * r * ratio / flange - 0.0725F * ratio * ratio;
    const float circle =
        (square(flange + r) + (r + web / 4) * web) / (2 * r + flange);  // the largest one inside
    return 2 * factor * square(square(circle));
  };
  const float more = ofJunction(radius) - ofJunction(0);
  if (more > 0) grow(more, torsionalConstant, {torsionalModulus});
}

// The properties that the card of a bar gives take the place of the rectangle's. What cannot be
// derived from them without dimensions is 0.
void setOwnProperties(const Section& section, Properties& p) {
  const float height = section.dimension[0], width = section.dimension[2];
  const auto ratio = [](float a, float b) { return b > 0 ? a / b : 0; };
  const float usualShearArea = section.area > 0 ? section.area : height * width;
  if (section.area > 0) p[sectionArea] = section.area;
  if (section.torsionConstant > 0) {
    p[torsionalConstant] = section.torsionConstant;
    p[torsionalModulus] = ratio(section.torsionConstant, std::hypot(width / 2, height / 2));
  }
  const auto setBending = [&](float inertia, float depth, int inertiaPlace, int modulusPlace,
                              int momentPlace) {
    if (inertia <= 0) return;
    const float modulus = ratio(2 * inertia, depth);
    p[inertiaPlace] = inertia;
    p[modulusPlace] = modulus;
    p[momentPlace] = std::max(depth * p[sectionArea] / 8, 0.75F * modulus);
  };
  setBending(section.inertiaY, height, inertiaY, sectionModulusY, firstMomentY);
  setBending(section.inertiaZ, width, inertiaZ, sectionModulusZ, firstMomentZ);
  p[shearAreaY] = section.dimension[3] > 0 ? section.dimension[3] : usualShearArea;
  p[shearAreaZ] = section.dimension[4] > 0 ? section.dimension[4] : usualShearArea;
  p[productOfInertia] = p[shearCentreY] = p[shearCentreZ] = 0;
}

// Those of a bar that its card gives.
void setShearAreas(const Section& section, Shape& shape, Properties& p) {
  for (int i = 0; i < 2; ++i) {
    const float own = section.dimension[3 + i];
    float& derived = p[shearAreaY + i];
    if (own <= 0 || derived <= 0) continue;
    shape.shearFactor[i] = own / derived;
    derived = own;
  }
}

class SectionWriter {
 public:
  explicit SectionWriter(const DeckModel& model) : model_(model) {
    for (std::size_t i = 1; i < powers_.size(); ++i) powers_[i] = powers_[i - 1] * model.LENFAC;
  }

  int write(int number) const {
    const Section& section = model_.SECTIONLIST(number);
    const Kind* kind = kindOf(section);
    if (kind == nullptr) {
      SACSMSG(messages::unknownSectionKind, 0, section.kind.view().substr(0, 3));
      return -1;
    }
    list(section.name, kind->type);
    if (kind->code == "GRTUB") {
      writeWithInnerTube(number, section, *kind);
      return 0;
    }
    Size size = section.dimension;
    if (kind->code == "TUB" || kind->code == "DTB") size[1] = tubeThickness(section);
    Shape shape = kind->shape(size);
    Properties properties = propertiesOf(shape);
    const bool isBar = kind->code == "PRI", isUpsideDown = kind->code == "ANG" && size[0] < 0;
    if (isBar && hasOwnProperties(section)) {
      setOwnProperties(section, properties);
    } else if (isBar) {
      setShearAreas(section, shape, properties);
      putShape(number, shape);
    } else if (isUpsideDown) {  // its record has no place for a flange at the top
      for (const int place : {productOfInertia, shearCentreZ}) properties[place] *= -1;
    } else {
      if (size[4] > 0 && (kind->code == "WF" || kind->code == "WFC" || kind->code == "PLG")) {
        addFillets(size, properties);
      }
      putShape(number, shape);
    }
    if (!isBar) setOwnStiffness(section, properties);
    putProperties(number, properties);
    const auto isWrong = [&properties](int place) { return !(properties[place] >= 0); };
    if (!(properties[sectionArea] > 0) ||
        std::ranges::any_of(std::array{torsionalConstant, inertiaY, inertiaZ}, isWrong)) {
      nameLeftOut(Output::log, {"Warning: Section " + section.name.text() +
                                " can't have the dimensions of its card: it has no area, or a "
                                "negative stiffness."});
    }
    putNamed("TDSECT", number, section.name.view(), nameColumns);
    return 0;
  }

 private:
  static constexpr int nameColumns = 8;  // with a blank behind it

  void writeWithInnerTube(int number, const Section& section, const Kind& kind) const {
    const int inner = model_.SECTIONLIST.size() + number;
    const Shape outerPipe = kind.shape(section.dimension);
    const Shape innerPipe = pipe(section.dimension[2], section.dimension[3]);
    const std::string_view name = section.name.trimmed();
    if (hasOwnProperties(section)) {
      nameLeftOut(Output::log, {"Warning: Section " + std::string(name) +
                                " has an inner tube. The area and stiffness of its card are not "
                                "used, but those of its two tubes."});
    }
    const std::string innerName = std::string(name) + "_I";
    list(innerName, "Concentric Pipe Section");
    putShape(number, outerPipe);
    putShape(inner, innerPipe);
    putProperties(number, propertiesOf(outerPipe));
    putProperties(inner, propertiesOf(innerPipe));
    putNamed("TDSECT", number, name, nameColumns);
    putNamed("TDSECT", inner, innerName, nameColumns);
  }

  static void list(const SectionName& name, std::string_view type) {
    if (!CONVERSIONRUN.REPORTFLAG) return;
    put(Output::check, name.text() + "     " + std::string(type));
  }

  void putShape(int number, const Shape& shape) const {
    std::vector<double> values{static_cast<double>(number)};
    for (const float size : shape.sizes) values.push_back(size * model_.LENFAC);
    values.insert(values.end(), shape.shearFactor.begin(), shape.shearFactor.end());
    if (shape.record == "GLSEC") values.push_back(shape.isMirrored);
    values.resize(shape.fields);
    putCards(shape.record, values, LastCard::filled);
  }

  void putProperties(int number, const Properties& properties) const {
    // Of the length: area, torsion constant, moments of inertia, section moduli, shear areas, shear
    // centre, first moments.
    constexpr std::array dimensions{2, 4, 4, 4, 4, 3, 3, 3, 2, 2, 1, 1, 3, 3};
    fem::GBEAMG record{.number = number};
    for (std::size_t i = 0; i < dimensions.size(); ++i) {
      record.properties[i] = properties[i] * powers_[dimensions[i]];
    }
    putRecord(record);
  }

  const DeckModel& model_;
  std::array<double, 5> powers_{1};  // of the length factor
};

}  // namespace

float areaOf(const Section& section) {
  const Kind* kind = kindOf(section);
  if (section.area > 0 || kind == nullptr) return section.area;
  const Size& size = section.dimension;
  const float inner =
      kind->code == "GRTUB" ? propertiesOf(pipe(size[2], size[3]))[sectionArea] : 0.0F;
  return propertiesOf(kind->shape(size))[sectionArea] + inner;
}

int WRITSECT(const DeckModel& MODEL) {
  if (const int status = putWaveLoadGeometry(MODEL); status != 0) return status;
  const SectionWriter writer(MODEL);
  for (int j = 1; j <= MODEL.SECTIONLIST.size(); ++j) {
    if (const int status = writer.write(j); status != 0) return status;
  }
  return 0;
}

}  // namespace quandel::deck

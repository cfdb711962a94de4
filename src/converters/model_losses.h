// model_losses.h: what no file of ANSYS, PATRAN or Intergraph can tell of a model. Their writers
// call each of these, and count what it names.
#pragma once
#include <span>
#include <string_view>
#include <vector>

namespace quandel {

struct BGRAV;
struct Datatype;
struct GELMNT1;
class WritableParts;

// Whether the model has neither materials nor sections, as meshes of other programs: this is said,
// and no element lacks anything.
[[nodiscard]] bool tellMeshAlone();

// Says that a superelement stands elsewhere or turned in its model: the files have it in its own
// axes. 0 or a negative status of the data base.
[[nodiscard]] int tellPlaceInModel(int superelement);

// Names an element that carries no load, or tension or compression alone, and goes out as an
// ordinary one. Answers what to call its like, "members that carry no load"; empty for all others.
[[nodiscard]] std::string_view tellSpecialMember(const GELMNT1& element);

// Names prescribed displacements, other than 0, of degrees of freedom that are not coded as
// prescribed: the files hold these at 0, or not at all. `lost`: how many messages. 0 or a negative
// status of the data base.
[[nodiscard]] int tellIdleDisplacements(const WritableParts& parts, int& lost);

// Names linear dependencies of degrees of freedom that are not coded as dependent: the writers tell
// the others where they meet the code. `lost` and the answer as above.
[[nodiscard]] int tellUncodedDependencies(const WritableParts& parts, int& lost);

// Names the weight of the stiff ends that eccentric beams have. False: there is none.
[[nodiscard]] bool tellStiffEnds(const BGRAV& gravity);

// The records that change how the structure behaves or is loaded, and have no place in the file.
// Loads are all that CONVERTED does not name. The caller tells them.
struct LostRecords {
  const Datatype* datatype = nullptr;
  int records = 0;  // at least 1
};
std::vector<LostRecords> recordsWithoutPlace(std::span<const std::string_view> converted);

}  // namespace quandel

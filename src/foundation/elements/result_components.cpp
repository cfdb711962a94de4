/*
 * Converts between the numbers and names of result components. The result type picks a list from
 * CMPTAB, and a component's number is its place in that list, counted from 1. CMPNAM and COMPNO
 * are opposites that share these lists, and both stop at the first component they cannot convert,
 * after a message.
 */
#include "foundation/elements/result_components.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

// clang-format off
constexpr std::string_view displacements[] = {
    "X", "Y", "Z", "RX", "RY", "RZ"};
// The order is fixed: isBeamStress and isInvariantStress rely on SIGBYX to TAUTZY being 9 to 23
// and SIGEQU to SIGP3 being 30 to 33. COMP27 to COMP29 fill the places between, so they count as
// known names.
constexpr std::string_view stresses[] = {
    "SIGXX", "SIGYY", "SIGZZ", "TAUXY", "TAUXZ", "TAUYZ", "SIGMX", "SIGMY", "SIGBYX",
    "SIGBZX", "SIGBXY", "SIGBZY", "SIGBXZ", "SIGBYZ", "TAUBXY", "TAUBXZ", "TAUBYX",
    "TAUBYZ", "TAUBZX", "TAUBZY", "TAUTXY", "TAUTXZ", "TAUTZY", "SIGRR", "TAURZ", "HOOP",
    "COMP27", "COMP28", "COMP29", "SIGEQU", "SIGP1", "SIGP2", "SIGP3"};
constexpr std::string_view strains[] = {
    "EPSXX", "EPSYY", "EPSZZ", "GAMXY", "GAMXZ", "GAMYZ", "EPSMX", "EPSMY", "EPSBYX",
    "EPSBZX", "EPSBXY", "EPSBZY", "EPSBXZ", "EPSBYZ", "GAMBXY", "GAMBXZ", "GAMBYX",
    "GAMBYZ", "GAMBZX", "GAMBZY", "GAMTXY", "GAMTXZ", "GAMTZY", "EPSRR", "GAMRZ", "HOOP"};
constexpr std::string_view stressResultants[] = {
    "NXX", "NXY", "NXZ", "NYX", "NYY", "NYZ", "NZX", "NZY", "NZZ", "MXX", "MXY", "MXZ",
    "MYX", "MYY", "MYZ", "MZX", "MZY", "MZZ", "NXXE"};
constexpr std::string_view forces[] = {
    "FX", "FY", "FZ", "MX", "MY", "MZ"};
// clang-format on

// By result type, from 1.
constexpr std::span<const std::string_view> CMPTAB[] = {
    displacements, displacements, displacements, stresses, strains, stressResultants, forces};
// Must equal the number of lists in CMPTAB, since it guards the index and is printed as the upper
// limit.
constexpr int resultTypes = 7;

bool isResultType(int type) { return type >= 1 && type <= resultTypes; }

// The values fill the placeholders in order across the lines, so region must hold exactly one, for
// resultTypes.
void reportUnknownType(int type, std::string_view region, std::string_view routine) {
  say(asFault,
      {"SPECIFIED RESULT TYPE: $$$$$$$$ IS UNKNOWN,", region, "REPORTED BY ROUTINE \"{}\"."}, type,
      resultTypes, routine);
}

}  // namespace

int CMPNAM(int ITYPE, std::span<const int> ICOMP, std::vector<std::string>& NAMES) {
  if (!isResultType(ITYPE)) {
    reportUnknownType(ITYPE, "IT SHOULD BE IN THE REGION [1,$].", "CMPNAM");
    return -1;
  }
  const auto components = CMPTAB[ITYPE - 1];
  const int count = components.size();
  // Sized before the loop, so after a failure the entries behind the bad one are empty if new, or
  // keep their old text.
  NAMES.resize(ICOMP.size());
  for (std::size_t k = 0; k < ICOMP.size(); ++k) {
    const int component = ICOMP[k];
    if (component >= 1 && component <= count) {
      NAMES[k] = components[component - 1];
      continue;
    }
    // The made-up name is stored even though the call ends with -2.
    NAMES[k] = "COMP" + std::to_string(component);
    say(asHarmless,
        {"TYPKAT::CMPNAM WARNING: Comp. {}, result type {} is out of range [1, {}].",
         "Dummy component name generated: {}"},
        component, ITYPE, count, NAMES[k]);
    return -2;
  }
  return 0;
}

int COMPNO(int ITYPE, const std::vector<std::string>& NAMES, std::vector<int>& ICOMP) {
  if (!isResultType(ITYPE)) {
    reportUnknownType(ITYPE, "IT SHOULD BE IN THE REGION [1,$]", "COMPNO");
    return -1;
  }
  const auto components = CMPTAB[ITYPE - 1];
  ICOMP.resize(NAMES.size());
  for (std::size_t k = 0; k < NAMES.size(); ++k) {
    // Blanks around the name are ignored, but capitals matter. HOOP is in two lists, so the type
    // must be known first.
    const auto found = std::find(components.begin(), components.end(), trimmed(NAMES[k]));
    if (found != components.end()) {
      ICOMP[k] = static_cast<int>(found - components.begin()) + 1;
      continue;
    }
    // Marks the place of the failure; new entries behind it stay 0.
    ICOMP[k] = -2;
    say(asFault,
        {"ERROR IN \"COMPNO\": SPECIFIED COMPONENT NAME:",
         "$$$$$$$$ IS UNKNOWN FOR RESULT TYPE: $$$$$$$$,"},
        NAMES[k], ITYPE);
    return -2;
  }
  return 0;
}

}  // namespace quandel

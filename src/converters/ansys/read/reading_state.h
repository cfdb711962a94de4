// reading_state.h: what the steps of READ ANSYS share beside the stores.
//
// External numbers become internal ones through the stores (GNBINT, AnsysElement::internal).
// Records go to the working data base through kiftool/record_writer.h, which reports with ANEMSG:
// RecordWriter writer(ANEMSG).
#pragma once

namespace quandel {

struct AnsysReadingState {
  int loadStep = 1;            // the load case of every load that is read
  bool loadStepGiven = false;  // the file set it itself
  int properties = 0;          // property numbers given so far
};
extern AnsysReadingState ANSREAD;

// What GELREF1 of the element being written will refer to; 0: none. ANWGMT begins it.
struct AnsysElementReferences {
  int element = 0;  // its internal number
  int material = 0;
  int property = 0;
  int fixation = 0;
  int eccentricity = 0;
  int transformation = 0;
};

}  // namespace quandel

// The Load Interface File of a model: which one it is, and its loads.
#include <array>
#include <filesystem>

#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "operations/joined_loads.h"
#include "platform/byte_files.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "shell/files/read_files.h"
#include "workspace/file_choices.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view implicitRead = "Implicit read of Load Interface File:";

// The first record of the input. It should be the superelement's IDENT, which the model has
// already.
struct FirstRecord {
  int status = 0;
  bool isIdentification = false;
  int type = 0;
};
FirstRecord readFirstRecord() {
  std::string name;
  std::array<float, 1028> record{};
  int count = 0, room = record.size();
  const int status = GREC73(name, count, record, room);
  const bool isIdentification = trimmed(name) == "IDENT";
  return {status, isIdentification, isIdentification ? nearestInteger(record[2]) : 0};
}

// Whether WRITE has made the model file, which has all loads then, when this load file was there.
bool hadItsLoads(const std::string& model, const std::string& loads) {
  std::error_code unknown;
  return factsOfOutput(model).isKnown() && std::filesystem::last_write_time(loads, unknown) <
                                               std::filesystem::last_write_time(model, unknown);
}

class LoadFile {
 public:
  LoadFile(int unit, std::string_view prefix, std::string name, std::string_view extension,
           std::string_view form)
      : unit_(unit),
        isNamed_(!name.empty()),
        fullName_(fullFileName(prefix, name, extension)),
        form_(trimmed(form)) {}

  const std::string& fullName() const { return fullName_; }
  std::string path() const { return resolveFileName(fullName_).path; }
  bool isThere() const {
    const ResolvedName file = resolveFileName(fullName_);
    return isNamed_ && (file.exists || file.isUnclear);
  }
  int type() const { return type_; }  // of the superelement, 0 when the file does not tell it

  // Makes the loads the input. 0, noLoadFile, -1 it can't be read. The user knows.
  int begin() {
    int status = openAsInput();
    if (status != 0) return status;
    FirstRecord first = readFirstRecord();
    if (isReadError(first.status)) {
      form_ = form_ == "FORMATTED" ? "UNFORMATTED" : "FORMATTED";
      say(asHarmless, {implicitRead, "{}", "Trying $$$$$$$$$$$ read instead."},
          ETXT73(first.status), form_);
      close();
      status = openAsInput();
      if (status != 0) return status;
      first = readFirstRecord();
    }
    if (first.status < 0 && first.status != -endOfResults) return refuse(first.status);
    type_ = first.type;
    if (first.isIdentification) return 0;
    close();  // the file begins with its data: they must not be passed over
    return openAsInput();
  }

  // Adds them to the superelement of the working file, which has the model. ADDED: how many are
  // new. 0, or -1 after a report.
  int addToModel(const JoinedFiles& files, int& added) {
    say(asText, {"Reading Load Interface File:", "File name = {}"}, fullName_);
    tellOtherCase(fullName_);
    const int status = addLoads({unit_, form_}, files, added);
    if (copiedAll(status)) {
      tellIfFileGoesOn({unit_, form_}, fullName_);
    } else {
      reportFailedCopy("ERROR: THE LOADS COULD NOT BE READ.", fullName_, status);
    }
    close();
    return copiedAll(status) ? 0 : -1;
  }

  void close() const { (void)closeReported(unit_, 1); }

 private:
  static bool isReadError(int status) {
    return status == -formattedReadError || status == -unformattedReadError;
  }

  int openAsInput() {
    const int io = OPNOLD(unit_, "", fullName_, "", "OLD", form_);
    if (io != ioSuccess && !isThere()) {
      say(asText,
          {implicitRead, "THERE IS NONE. THE MODEL FILE MAY HAVE THE LOADS.", "FILE NAME = {}"},
          fullName_);
      return noLoadFile;
    }
    if (io != ioSuccess) {
      say(asError, {implicitRead, "{}", "FILE NAME = {}"}, IOSTXT(io), fullName_);
      return -1;
    }
    int input = unit_, output = workingFile.unit;
    const int status = SRES73(input, form_, output, workingFile.kind, 0);
    return status == 0 ? 0 : refuse(status);
  }

  int refuse(int status) const {
    say(asError, {implicitRead, "{}", "FILE NAME = {}"}, ETXT73(status), fullName_);
    close();
    return -1;
  }

  int unit_;
  bool isNamed_;
  std::string fullName_, form_;
  int type_ = 0;
};

}  // namespace

int LODIMP(int UNIT, std::string_view PREFIX, std::string_view EXT, std::string_view FORM,
           std::string_view MODEL, bool ISTOLD) {
  const MessageMeaning news = ISTOLD ? asNote : asNews;
  int added = 0;
  // Who copies a model renames its loads as well, and the number in both files stays.
  LoadFile own(UNIT, PREFIX, loadFileOf(MODEL), EXT, FORM);
  std::string identification = "IDENT";
  std::array<float, 10> ident{};
  int count = 0, room = ident.size();
  if (SFIR73(identification, 0) != 0 || GREC73(identification, count, ident, room) != 0) {
    say(own.isThere() ? asLost(1, asError) : asHarmless,
        {implicitRead, "Superelement type not available, cannot read."});
    return -3;
  }
  const int type = nearestInteger(ident[2]);
  LoadFile usual(UNIT, PREFIX, superelementFile(FileOf::Loads, type), EXT, FORM);
  const LoadFile model(UNIT, PREFIX, std::string(MODEL), EXT, FORM);
  const bool areLoadsAlone = model.isThere() && model.path() == usual.path();
  if (areLoadsAlone) return noLoadFile;  // they were read already

  if (own.isThere() && own.path() != usual.path()) {
    if (const int status = own.begin(); status != 0) return status;
    if (own.type() == type || own.type() == 0) {
      if (usual.isThere() && !haveSameContents(own.path(), usual.path()))
        say(asHarmless, {"THE LOADS ARE THOSE OF {}.", "{} HAS OTHER ONES, AND IS NOT READ."},
            own.fullName(), usual.fullName());
      return own.addToModel({model.fullName(), own.fullName(), true, ISTOLD}, added);
    }
    own.close();
    constexpr std::string_view ofAnother = "{} IS NOT READ: IT HAS THE LOADS OF SUPERELEMENT {},",
                               notOfThis = "AND THE MODEL IS NUMBER {}.";
    if (usual.isThere()) {
      say(asHarmless, {ofAnother, notOfThis}, own.fullName(), own.type(), type);
    } else {
      say(news, {ofAnother, notOfThis}, own.fullName(), own.type(), type);
    }
  }
  const int status = usual.begin();
  if (status != 0) return status;
  // The number of T7 may be another one since the file was copied.
  const bool goTogether = own.path() == usual.path() || placeOfLetter(FileOf::Model, MODEL) == 0;
  const int copied =
      usual.addToModel({model.fullName(), usual.fullName(), goTogether, ISTOLD}, added);
  // It is known by its number alone, and may be another project's.
  if (added > 0 && (own.path() != usual.path() || hadItsLoads(model.path(), usual.path())))
    say(news, {"THE LOADS OF {} ARE ADDED TO THE MODEL {}:", "ITS NUMBER IS {}, TOO."},
        usual.fullName(), MODEL, type);
  return copied;
}

}  // namespace quandel

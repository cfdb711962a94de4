// storage_parameters.h: switches, sizes and the error flag of the data handling system.
#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace quandel {

struct DhsParameterBlock {
  std::int64_t IERR = 0;  // negative after a failure: every routine then returns at once
  std::int64_t IW = 6;    // print unit
  std::int64_t MAXSUB = 36;
  std::int64_t NWORK = 1000000;
  std::int64_t NIWORK = 1000000;
  std::array<std::int64_t, 9> IPSW{};  // IPSW01 to IPSW09
  std::int64_t IPSWCD = 0;             // print switches: work arrays,
  std::int64_t IPSWMD = 0;             // data base files and buffers,
  std::int64_t IPSWAL = 0;             // allocation and start,
  std::int64_t IPSWSA = 0;             // sequential files
  std::int64_t LENGT = 1000000;        // words of the work area
  std::int64_t NWR = 1024;             // words of a buffer, and of the head block of a file
  std::int64_t NWS = 64;
  std::int64_t NIPRL = 1;   // file words per REAL*8 value
  std::int64_t LENEXT = 0;  // words of the extended buffer area
  std::int64_t NBYIN = 8;
  bool LMASY = false;
  bool LASY = false;
  bool LZERO = true;  // new blocks are filled with IZERO
  std::int64_t IZERO = 0;
  std::int64_t DIRTRA = 16000;  // transfers of this length go past the buffers
  std::int64_t FSAVE = 0, MEMA = 0, MEMH = 0, MEMR = 0, MEMP = 0, MEMV = 0;
  std::int64_t NMDF = 0;  // data base files, save files, work-array files and
  std::int64_t NSF = 0;   // work arrays of the start
  std::int64_t NCDF = 0;
  std::int64_t NCDA = 0;
  double extendedGigabytes = 0;
  std::int64_t startCount = 0;  // starts of the layer above (ICNT00, GCNT00)
  std::int64_t optionWord = 0;  // SOPW00, GOPW00; bit 0: scratch names hold the start count
};
extern DhsParameterBlock DHSPAR;
// What IERR tells of a full disk, and of a file that may not be written.
constexpr std::int64_t deviceFull = -7, writeRefused = -219, allocationRefused = -319;

// Sets (IOP 1) or gets (IOP 2) a parameter by name; a refusal is reported on the print unit.
void IDHS00(std::string_view CPAR, std::int64_t& IPAR, std::int64_t IOP);

}  // namespace quandel

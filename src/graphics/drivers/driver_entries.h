// driver_entries.h: the entry of every device driver. The switch to them is
// kernel/device_table.cpp.
//
// A driver is one folder. It is called for one device at a time, keeps its state in one record of
// its own, and shares only ORDBLK and FUNBLK with others. drivers/contract/ has what they have in
// common.
#pragma once
#include "graphics/drivers/contract/mailboxes.h"

namespace quandel {

void BDDRIV(DriverMode MODE);  // device 0: the picture buffer
void OSDRIV(DriverMode MODE);  // 8: order-stream file
void PFDRIV(DriverMode MODE);  // 13: pen-plot file
void CGDRIV(DriverMode MODE);  // 35: CGM file
void PSDRIV(DriverMode MODE);  // 90: PostScript file
void H2DRIV(DriverMode MODE);  // 93: HP-GL/2 file or plotter
void SVDRIV(DriverMode MODE);  // 95: SVG file
void HPDR05(DriverMode MODE);  // 4: HP-GL pen plotter 7475
void HPDR10(DriverMode MODE);  // 9: 7470
void HPDR18(DriverMode MODE);  // 18: 7580
void HPDR44(DriverMode MODE);  // 80: 7550
void HPDR47(DriverMode MODE);  // 83: 7440
void WPDRIV(DriverMode MODE);  // 6: the default printer
void WSDRIV(DriverMode MODE);  // 72: the screen

}  // namespace quandel

// pictures.h: opening and closing pictures; the entry routines stand in plov.h.
#pragma once

namespace quandel {

void PICCLS();  // closes the open picture: ENDPIC, and the entry check where none may be
void RDWORD(int ARGUMENT);  // sends a redraw-control order (8.10); 0 is followed by "G"

// Sends a one-word order to the recorder when the kernel replays the pictures of this device, else
// to the device.
void sendRedrawOrder(int code);

}  // namespace quandel

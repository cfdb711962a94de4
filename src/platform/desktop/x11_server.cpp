// Windows of an X display. Pictures go there as pixels (XPutImage): what is drawn lies in memory,
// so that a display which goes away costs nothing.
#include <cairo/cairo.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <utility>
#include <vector>

#include "platform/desktop/module.h"
// Xlib defines words like None and Bool for itself.
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/cursorfont.h>
#include <X11/keysym.h>
#include <dlfcn.h>
#include <poll.h>

namespace quandel::desktop {

namespace {

// Outside the class because Xlib's handlers get a Display, not the server object. Once it is set,
// find() fails for each window, so that most calls do nothing.
bool connectionLost = false;

// Xlib's own handler would end the program, for instance when a window that asked for the
// clipboard has gone before it is answered.
int ignoreError(Display*, XErrorEvent*) { return 0; }
int noteLoss(Display*) {
  connectionLost = true;
  return 0;
}
// Returning from here lets the failed Xlib call return to the program instead of ending it.
void goOn(Display*, void*) { connectionLost = true; }

struct ServerWindow {
  Window id = 0;
  // As the program asked for, until a ConfigureNotify tells where the window really lies.
  ScreenRectangle place;
  std::vector<std::uint32_t> shown;  // its pixels as last sent
  int width = 0, height = 0;         // of these
  bool isExposed = true;             // the server wants them again
  WindowRole role = WindowRole::Main;
  bool appears = false;  // it was shown, but stands on no screen yet
};

// Xlib takes all monitors for one screen. The library that tells them apart is there wherever there
// are desktops; without it they stay one.
class Monitors {
 public:
  Monitors() {
    // The handle isn't closed, because the two functions stay in use. One that is missing is null,
    // and keepToFirst() then leaves the area as it is.
    void* const library = dlopen("libXinerama.so.1", RTLD_NOW);
    if (!library) return;
    areTold_ = reinterpret_cast<int (*)(Display*)>(dlsym(library, "XineramaIsActive"));
    list_ = reinterpret_cast<Monitor* (*)(Display*, int*)>(dlsym(library, "XineramaQueryScreens"));
  }
  // Leaves what lies on the first one: where the user has chosen one for the panel, it is that.
  void keepToFirst(Display* display, ScreenRectangle& area) const {
    int count = 0;
    Monitor* const all = areTold_ && list_ && areTold_(display) ? list_(display, &count) : nullptr;
    if (count > 1) {
      // With two monitors of 1920 pixels side by side, an area from 0 to 3840 is cut to 0 to 1920.
      const ScreenRectangle first{all->left, all->top, all->width, all->height};
      const int left = std::max(area.left, first.left), top = std::max(area.top, first.top);
      const ScreenRectangle common{left, top, std::min(area.right(), first.right()) - left,
                                   std::min(area.bottom(), first.bottom()) - top};
      // An area that doesn't touch the first monitor is replaced by the whole of it.
      area = common.width > 0 && common.height > 0 ? common : first;
    }
    if (all) XFree(all);
  }

 private:
  // The library fills an array of these, so the order and types of the fields must stay as they
  // are.
  struct Monitor {  // XineramaScreenInfo
    int number;
    short left, top, width, height;
  };
  int (*areTold_)(Display*) = nullptr;
  Monitor* (*list_)(Display*, int*) = nullptr;
};

// Keeps the program's windows under numbers of its own and turns X events into the program's
// events. Pictures pass from showPicture(), which finds the changed rows, to send(); events pass
// from nextEvent() to translate(), which fills in the event or drops it. Two calls take events out
// of turn: takeExposures() before pictures are sent, and clipboardText() while it waits for its
// answer.
class X11Server : public WindowServer {
 public:
  explicit X11Server(Display* display)
      : display_(display), screen_(DefaultScreen(display)), root_(RootWindow(display, screen_)) {
    closeAsked_ = atom("WM_DELETE_WINDOW");
    clipboard_ = atom("CLIPBOARD");
    utf8_ = atom("UTF8_STRING");
    targets_ = atom("TARGETS");
    transfer_ = atom("QUANDEL_CLIPBOARD");
  }
  ~X11Server() override {
    // Closing talks to the server, which can't be done once the connection has gone.
    if (!connectionLost) XCloseDisplay(display_);
  }

  ScreenData screen() const override {
    ScreenData data;
    data.workArea = {0, 0, DisplayWidth(display_, screen_), DisplayHeight(display_, screen_)};
    // Pixels and millimetres are both those of the whole screen here, so this comes before the
    // area is cut down. 1920 pixels on 508 mm give 1920 * 25.4 / 508 = 96.
    const int millimetres = DisplayWidthMM(display_, screen_);
    if (millimetres > 0)
      data.pixelsPerInch = static_cast<int>(data.workArea.width * 25.4 / millimetres + 0.5);
    // The user's setting of Xft.dpi goes before the measured value. The string belongs to Xlib and
    // isn't freed.
    const char* wanted = XGetDefault(display_, "Xft", "dpi");
    if (wanted && std::atoi(wanted) > 0) data.pixelsPerInch = std::atoi(wanted);
    data.pixelsPerInch = std::clamp(data.pixelsPerInch, 72, 480);
    // The work area of the window manager can span several monitors, so it is read first and then
    // cut to one.
    readWorkArea(data.workArea);
    monitors_.keepToFirst(display_, data.workArea);
    return data;
  }

  // Makes the window without showing it; show() does that. Numbers count up and aren't used again
  // after close(), so an old number can't reach a newer window.
  int open(std::string_view title, ScreenRectangle place, WindowRole role) override {
    const bool isBeside = holdsText(role);
    const int number = ++last_;
    ServerWindow& window = windows_[number];
    window.place = place;
    window.role = role;
    window.id = XCreateSimpleWindow(display_, root_, place.left, place.top, size(place.width),
                                    size(place.height), 0, 0, WhitePixel(display_, screen_));
    XSelectInput(display_, window.id,
                 ExposureMask | StructureNotifyMask | ButtonPressMask | ButtonReleaseMask |
                     PointerMotionMask | KeyPressMask | (isBeside ? LeaveWindowMask : 0));
    XSetWindowBackgroundPixmap(display_, window.id, 0);  // no flicker when it grows
    // With this the window manager sends a message when the user closes the window, which
    // translate() turns into CloseAsked. Without it the connection itself would be cut.
    XSetWMProtocols(display_, window.id, &closeAsked_, 1);
    XSizeHints hints{};
    hints.flags = PPosition | PSize;
    if (isBeside) {  // it comes back to where it was, whatever frame it gets
      hints.flags |= PWinGravity;
      hints.win_gravity = StaticGravity;
    }
    XSetWMNormalHints(display_, window.id, &hints);
    if (role == WindowRole::Box || role == WindowRole::InFront) keepBeforeMain(window.id);
    setTitle(number, title);
    return number;
  }
  void close(int window) override {
    if (!find(window)) return;
    XDestroyWindow(display_, windows_[window].id);
    // Events still queued for the window no longer find an entry, and translate() drops them.
    windows_.erase(window);
    XFlush(display_);
  }
  void setPlace(int window, ScreenRectangle place) override {
    if (!find(window)) return;
    // Stored at once, so that the ConfigureNotify that follows shows no new size and the program
    // isn't told of its own change.
    windows_[window].place = place;
    XMoveResizeWindow(display_, windows_[window].id, place.left, place.top, size(place.width),
                      size(place.height));
    XFlush(display_);
  }
  void show(int window, Shown shown) override {
    if (!find(window)) return;
    const Window id = windows_[window].id;
    if (shown == Shown::Hidden) XWithdrawWindow(display_, id, screen_);
    if (shown == Shown::Normal) {
      const bool isBeside = holdsText(windows_[window].role);
      // Must be done before mapping, as window managers look at the property when the window
      // appears.
      if (isBeside) leaveKeyboard(id);
      XMapWindow(display_, id);
      if (windows_[window].role == WindowRole::Beside) putBehindOthers(id);
      // Makes the next takeExposures() wait until the window is really there.
      windows_[window].appears = true;
    }
    if (shown == Shown::Minimised) XIconifyWindow(display_, id, screen_);
    XFlush(display_);
  }
  void raise(int window) override {
    if (!find(window)) return;
    ServerWindow& raised = windows_[window];
    // The main window may have been minimised or restored since the hint was last set.
    if (raised.role == WindowRole::InFront) keepBeforeMain(raised.id);
    // One that was merely opened again would get the keyboard.
    if (holdsText(raised.role) && isMinimised(raised.id)) {
      // Withdrawn and mapped anew, the window passes through leaveKeyboard() again.
      show(window, Shown::Hidden);
      show(window, Shown::Normal);
    }
    takeExposures(raised);  // window managers put a window in its place when it appears
    XRaiseWindow(display_, raised.id);
    XFlush(display_);
  }
  // Tells which of the program's windows lies uppermost at a point given in the coordinates of
  // `window`; 0 when it is a foreign window or the bare screen.
  int seenAt(int window, Point at) const override {
    if (!find(window)) return 0;
    Window within = windows_.at(window).id, seen = root_;
    int x = at.x, y = at.y;
    while (seen != 0) {  // from the screen through the frame of a window manager
      Window next = 0;
      // Changes x and y to the coordinates of `seen` and gives its child at that point, or 0 when
      // there is none, which ends the loop.
      if (!XTranslateCoordinates(display_, within, seen, x, y, &x, &y, &next)) return 0;
      for (const auto& [number, one] : windows_)
        if (one.id == next) return number;
      // One level down: first root_ with the frame as its child, then the frame with the program's
      // window in it.
      within = std::exchange(seen, next);
    }
    return 0;
  }
  void setTitle(int window, std::string_view title) override {
    if (!find(window)) return;
    // Copied because Xlib needs a terminating zero, which a string_view need not have.
    XStoreName(display_, windows_[window].id, std::string(title).c_str());
  }
  void setCursor(int window, int shape) override {
    // Arrow, cross, cross, upwards, cross, busy, no, turned size, letters, cross, help, starting,
    // and the sizes: both diagonals, all, up and down, left and right.
    static constexpr unsigned shapes[] = {
        XC_left_ptr,           XC_crosshair,           XC_crosshair,
        XC_center_ptr,         XC_crosshair,           XC_watch,
        XC_X_cursor,           XC_bottom_left_corner,  XC_xterm,
        XC_crosshair,          XC_question_arrow,      XC_watch,
        XC_bottom_left_corner, XC_bottom_right_corner, XC_fleur,
        XC_sb_v_double_arrow,  XC_sb_h_double_arrow};
    if (!find(window)) return;
    // The table has 17 entries; a shape outside 0 to 16 becomes the arrow.
    const std::size_t index = shape >= 0 && shape <= 16 ? static_cast<std::size_t>(shape) : 0;
    const Cursor cursor = XCreateFontCursor(display_, shapes[index]);
    XDefineCursor(display_, windows_[window].id, cursor);
    // The server keeps the cursor for as long as a window uses it.
    XFreeCursor(display_, cursor);
    XFlush(display_);  // a command may run for long now
  }

  // Compares the picture with the copy of what was last sent, row by row, and brings the copy up
  // to date on the way. An unchanged picture costs no traffic unless the window was exposed.
  void showPicture(int window, const Canvas& picture) override {
    if (connectionLost || !find(window)) return;
    ServerWindow& target = windows_[window];
    // Has to come before the comparison, since it may set isExposed, and then unchanged rows must
    // be sent too.
    takeExposures(target);
    const auto& canvas = static_cast<const CairoCanvas&>(picture);
    cairo_surface_flush(canvas.surface());
    const unsigned char* data = cairo_image_surface_get_data(canvas.surface());
    const int stride = cairo_image_surface_get_stride(canvas.surface());
    const int width = canvas.width(), height = canvas.height();
    // A new size makes the old copy useless: it is laid out anew and the whole picture goes out.
    if (target.width != width || target.height != height) {
      target.shown.assign(static_cast<std::size_t>(width) * height, 0);
      target.width = width;
      target.height = height;
      target.isExposed = true;
    }
    // Only the rows that differ.
    const std::size_t rowBytes = static_cast<std::size_t>(width) * 4;
    int first = height, last = -1;
    for (int y = 0; y < height; ++y) {
      std::uint32_t* before = &target.shown[y * width];
      // The rows of cairo may have padding at their end, those of the copy have none.
      const unsigned char* now = data + static_cast<std::ptrdiff_t>(y) * stride;
      if (!target.isExposed && std::memcmp(before, now, rowBytes) == 0) continue;
      std::memcpy(before, now, rowBytes);
      first = std::min(first, y);
      last = y;
    }
    target.isExposed = false;
    // One block from the first to the last changed row: changes in rows 10 and 40 send 31 rows,
    // with the unchanged ones between them.
    if (last >= first) send(target, first, last - first + 1);
  }

  // Doesn't wait. Events that translate() refuses are passed over; false means that the queue is
  // empty or the connection lost.
  bool nextEvent(Event& event) override {
    while (!connectionLost && XPending(display_) > 0) {
      XEvent arrived;
      XNextEvent(display_, &arrived);
      if (translate(arrived, event)) return true;
    }
    return false;
  }
  // Xlib may already have read events from it into its own queue, so whoever waits on it should
  // first call nextEvent() until it returns false.
  int descriptor() const override { return ConnectionNumber(display_); }
  bool isLost() const override { return connectionLost; }

  int modifierKeys() const override {
    Window root, child;
    int x, y, inX, inY;
    unsigned mask = 0;
    // Asks the server for the state at this moment, whatever events are still in the queue.
    XQueryPointer(display_, root_, &root, &child, &x, &y, &inX, &inY, &mask);
    return modifiersOf(mask);
  }

  std::string clipboardText() override {
    if (windows_.empty()) return "";
    // The clipboard needs a window to work with; the one with the lowest number serves.
    const Window owner = windows_.begin()->second.id;
    if (XGetSelectionOwner(display_, clipboard_) == 0) return "";
    // Asks the owner to write its text as UTF-8 into a property of our window. A SelectionNotify
    // tells when that is done.
    XConvertSelection(display_, clipboard_, utf8_, transfer_, owner, CurrentTime);
    XFlush(display_);
    constexpr int attempts = 50, pause = 20;  // a second in all
    for (int i = 0; i < attempts && !connectionLost; ++i) {
      XEvent event;
      // Our own offer is answered meanwhile.
      while (XCheckTypedEvent(display_, SelectionRequest, &event)) answer(event.xselectionrequest);
      // Property 0 means that the owner couldn't give the text in this form. Events of other types
      // stay in the queue for nextEvent().
      if (XCheckTypedWindowEvent(display_, owner, SelectionNotify, &event))
        return event.xselection.property == 0 ? "" : takeProperty(owner);
      pollfd input{ConnectionNumber(display_), POLLIN, 0};
      (void)poll(&input, 1, pause);
    }
    return "";
  }
  void offerClipboard(std::string_view text) override {
    if (windows_.empty()) return;
    // Nothing is sent here: the text is kept as UTF-8, and answer() hands it out whenever another
    // program asks. It is therefore gone when this one ends. Code 0xFC becomes 0xC3 0xBC.
    offered_.clear();
    for (const char c : text) {  // from Latin-1
      const auto code = static_cast<unsigned char>(c);
      if (code >= 0x80) {
        offered_ += static_cast<char>(0xC0 | code >> 6);
        offered_ += static_cast<char>(0x80 | (code & 0x3F));
      } else {
        offered_ += c;
      }
    }
    XSetSelectionOwner(display_, clipboard_, windows_.begin()->second.id, CurrentTime);
    XFlush(display_);
  }
  void beep() override {
    XBell(display_, 0);
    XFlush(display_);
  }

 private:
  // X refuses windows and images with a width or height of 0.
  static unsigned size(int length) { return static_cast<unsigned>(std::max(length, 1)); }
  Atom atom(const char* name) { return XInternAtom(display_, name, False); }
  // Checked before windows_[...] is used, which would otherwise create an entry for an unknown
  // number.
  bool find(int window) const { return !connectionLost && windows_.contains(window); }

  // Window managers give the keyboard to a new window, but not to one that no user asked for.
  void leaveKeyboard(Window id) {
    // A user time of 0 asks the window manager not to give the window the keyboard. Xlib takes
    // values of format 32 as longs, even where a long has 8 bytes.
    const long never = 0;
    XChangeProperty(display_, id, atom("_NET_WM_USER_TIME"), XA_CARDINAL, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(&never), 1);
  }
  // The command window; the screen's own while there is none.
  Window mainWindow() const {
    const auto found = std::ranges::find_if(
        windows_, [](const auto& one) { return one.second.role == WindowRole::Main; });
    return found == windows_.end() ? root_ : found->second.id;
  }
  // Window managers leave it there. It would be minimised with the command window.
  void keepBeforeMain(Window id) {
    const Window main = mainWindow();
    XSetTransientForHint(display_, id, isMinimised(main) ? root_ : main);
  }
  // Behind those of the program, not behind those of others.
  void putBehindOthers(Window id) {
    const Window other = mainWindow();
    if (other == root_) return;
    XWindowChanges changes{};
    changes.sibling = other;
    changes.stack_mode = Below;
    // Once a window manager has put frames around them, the two windows are no longer siblings,
    // and a plain request would fail. This call then passes the wish on to the window manager.
    XReconfigureWMWindow(display_, id, screen_, CWSibling | CWStackMode, &changes);
  }

  // What a window manager has written there; empty when it hasn't.
  std::vector<long> numbersOf(Window window, const char* property) const {
    std::vector<long> numbers;
    // True means that the name isn't created: when no program has used it yet, the result is 0 and
    // there is nothing to read.
    const Atom name = XInternAtom(display_, property, True);
    Atom type = 0;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* data = nullptr;
    // Reads at most four numbers, which is enough for one rectangle.
    if (name == 0 || XGetWindowProperty(display_, window, name, 0, 4, False, AnyPropertyType, &type,
                                        &format, &count, &rest, &data) != Success)
      return numbers;
    if (data && format == 32) {
      numbers.resize(count);
      // Values of format 32 arrive as longs, so the size of a long counts here and not 4 bytes.
      std::memcpy(numbers.data(), data, count * sizeof(long));
    }
    if (data) XFree(data);
    return numbers;
  }
  bool isMinimised(Window id) const {
    // The first number is the state; a window without the property counts as not minimised.
    const std::vector<long> state = numbersOf(id, "WM_STATE");
    return !state.empty() && state[0] == IconicState;
  }
  void readWorkArea(ScreenRectangle& area) const {
    const std::vector<long> values = numbersOf(root_, "_NET_WORKAREA");
    // Anything but a complete rectangle with a real size leaves the area as the caller set it.
    if (values.size() == 4 && values[2] > 0 && values[3] > 0)
      area = {static_cast<int>(values[0]), static_cast<int>(values[1]), static_cast<int>(values[2]),
              static_cast<int>(values[3])};
  }

  // Sends `rows` rows from the copy in `shown`, starting with row `first`, to the same place in
  // the window.
  void send(ServerWindow& target, int first, int rows) {
    Visual* visual = DefaultVisual(display_, screen_);
    const int depth = DefaultDepth(display_, screen_);
    std::uint32_t* pixels = &target.shown[first * target.width];
    cairo_surface_t* converted = nullptr;
    char* data = reinterpret_cast<char*>(pixels);
    // The rows of the copy follow each other without padding.
    int stride = target.width * 4;
    if (depth != 24 && depth != 32) {  // screens of 16 and 30 bits have pixels of their own
      const cairo_format_t format = depth == 30 ? CAIRO_FORMAT_RGB30 : CAIRO_FORMAT_RGB16_565;
      // Wraps the rows without copying them; cairo then changes the pixels into the other format
      // by painting.
      cairo_surface_t* source = cairo_image_surface_create_for_data(
          reinterpret_cast<unsigned char*>(pixels), CAIRO_FORMAT_RGB24, target.width, rows, stride);
      converted = cairo_image_surface_create(format, target.width, rows);
      cairo_t* context = cairo_create(converted);
      cairo_set_source_surface(context, source, 0, 0);
      cairo_paint(context);
      cairo_destroy(context);
      cairo_surface_destroy(source);
      cairo_surface_flush(converted);
      data = reinterpret_cast<char*>(cairo_image_surface_get_data(converted));
      stride = cairo_image_surface_get_stride(converted);
    }
    // The image only points to the data, which must stay until XPutImage has returned.
    XImage* image = XCreateImage(display_, visual, static_cast<unsigned>(depth), ZPixmap, 0, data,
                                 size(target.width), size(rows), 32, stride);
    if (image) {
      // Xlib presets the byte order of the server. This tells how the pixels lie in memory, so
      // that Xlib can swap them where the server differs.
      image->byte_order = LSBFirst;
      // The source starts at row 0, because the data already begins with row `first`.
      XPutImage(display_, target.id, DefaultGC(display_, screen_), image, 0, 0, 0, first,
                size(target.width), size(rows));
      image->data = nullptr;  // not Xlib's
      XDestroyImage(image);
      XFlush(display_);
    }
    if (converted) cairo_surface_destroy(converted);
  }

  // The server keeps no pictures: what is sent before a window stands on the screen, or lies below
  // another one, is lost. A program that draws and then computes would leave it so.
  void takeExposures(ServerWindow& window) {
    XEvent arrived;
    while (XCheckTypedWindowEvent(display_, window.id, Expose, &arrived)) window.isExposed = true;
    // Waits once after show(), not before each picture.
    if (!std::exchange(window.appears, false)) return;
    constexpr int longest = 1000, step = 10;  // ms
    // Gives up after 100 steps of 10 ms, so a window that never gets onto the screen doesn't hold
    // up the program for good.
    for (int waited = 0; waited < longest && !connectionLost; waited += step) {
      XWindowAttributes attributes{};
      XGetWindowAttributes(display_, window.id, &attributes);
      // Viewable means that the frame around the window is mapped too, not just the window itself.
      if (attributes.map_state == IsViewable) return;
      (void)poll(nullptr, 0, step);
    }
  }

  static int modifiersOf(unsigned mask) {
    return ((mask & ShiftMask) != 0 ? shiftKey : 0) | ((mask & LockMask) != 0 ? capsLockKey : 0) |
           ((mask & ControlMask) != 0 ? controlKey : 0) | ((mask & Mod1Mask) != 0 ? altKey : 0);
  }

  // False when the program has nothing to do with it.
  bool translate(XEvent& arrived, Event& event) {
    using Kind = WindowEvent::Kind;
    // Clears what an earlier event, perhaps a refused one, has left in it.
    event = {};
    // Without this XLookupString would go on using the old keyboard layout.
    if (arrived.type == MappingNotify) XRefreshKeyboardMapping(&arrived.xmapping);
    // Other programs asking for our clipboard text are served here, and the program hears nothing
    // of it.
    if (arrived.type == SelectionRequest) {
      answer(arrived.xselectionrequest);
      return false;
    }
    const auto found = std::find_if(windows_.begin(), windows_.end(), [&](const auto& one) {
      return one.second.id == arrived.xany.window;
    });
    if (found == windows_.end()) return false;
    event.window = found->first;
    ServerWindow& window = found->second;
    // In button events the mask tells the state before the event, so a button just pressed isn't
    // in it yet.
    const auto held = [&](unsigned state) {
      event.event.leftHeld = (state & Button1Mask) != 0;
      event.event.rightHeld = (state & Button3Mask) != 0;
    };
    switch (arrived.type) {
      case Expose:
        window.isExposed = true;
        event.event.kind = Kind::Move;  // wakes the program, which shows its windows again
        return false;
      case ConfigureNotify:
        return resized(arrived.xconfigure, window, event);
      case ClientMessage:
        // Window managers send other messages this way too; this one alone asks for closing.
        if (static_cast<Atom>(arrived.xclient.data.l[0]) != closeAsked_) return false;
        event.event.kind = Kind::CloseAsked;
        event.place = window.place;
        return true;
      case MotionNotify:
        event.event.kind = Kind::Move;
        event.event.at = {arrived.xmotion.x, arrived.xmotion.y};
        held(arrived.xmotion.state);
        return true;
      case LeaveNotify:  // the last place of the pointer, outside
        event.event.kind = Kind::Move;
        event.event.at = {arrived.xcrossing.x, arrived.xcrossing.y};
        held(arrived.xcrossing.state);
        return true;
      case ButtonPress:
      case ButtonRelease:
        return button(arrived.xbutton, arrived.type == ButtonPress, event, held);
      case KeyPress:
        return key(arrived.xkey, event);
      default:
        return false;
    }
  }

  bool resized(const XConfigureEvent& arrived, ServerWindow& window, Event& event) {
    // Compared before `place` is overwritten below.
    const bool isSame =
        window.place.width == arrived.width && window.place.height == arrived.height;
    Window child;
    int x = 0, y = 0;
    // The position in the event may be relative to the frame of the window manager, so the place
    // on the screen is asked for.
    XTranslateCoordinates(display_, window.id, root_, 0, 0, &x, &y, &child);
    window.place = {x, y, arrived.width, arrived.height};
    event.event.kind = WindowEvent::Kind::Resized;
    event.place = window.place;
    // After a mere move `place` is up to date, but the program gets no event.
    return !isSame;
  }

  // Also when the first click has closed the window that it was in.
  void noteClick(const XButtonEvent& press) {
    constexpr Time longest = 400;  // ms
    constexpr int farthest = 4;    // pixels
    // Keeps this press for the next call and hands back the one before it.
    const XButtonEvent& before = std::exchange(lastPress_, press);
    // A second click can't be the first of another pair: quick presses at 0, 200 and 400 ms count
    // as first, second, first. Positions are those on the screen, so they can be compared across
    // windows.
    isSecondClick_ = !isSecondClick_ && press.button == before.button &&
                     press.time - before.time <= longest &&
                     std::abs(press.x_root - before.x_root) <= farthest &&
                     std::abs(press.y_root - before.y_root) <= farthest;
  }

  template <class Held>
  bool button(const XButtonEvent& arrived, bool isPressed, Event& event, Held held) {
    using Kind = WindowEvent::Kind;
    event.event.at = {arrived.x, arrived.y};
    held(arrived.state);
    constexpr unsigned wheelUp = 4, wheelDown = 5;
    if (arrived.button == wheelUp || arrived.button == wheelDown) {
      event.event.kind = Kind::Wheel;
      event.event.value = arrived.button == wheelUp ? 1 : -1;
      // X reports a turn of the wheel as a press and a release; counting both would double it.
      return isPressed;
    }
    // Further buttons, such as those of a sideways wheel, are ignored.
    if (arrived.button > 3) return false;
    if (isPressed) noteClick(arrived);
    // A release gets the same answer as the press before it.
    event.event.isSecond = isSecondClick_;
    event.event.kind = isPressed ? Kind::Press : Kind::Release;
    // X numbers the buttons left 1, middle 2, right 3; the program has right as 2 and the middle
    // one as 3.
    event.event.value = arrived.button == 1 ? 1 : arrived.button == 3 ? 2 : 3;
    return true;
  }

  // Tries the abort key first, then special keys, function keys and characters; a key that yields
  // none of these is dropped.
  static bool key(XKeyEvent& arrived, Event& event) {
    using Kind = WindowEvent::Kind;
    char text[16];
    KeySym symbol = 0;
    const int count = XLookupString(&arrived, text, sizeof text, &symbol, nullptr);
    // Shift with Escape sets isAbort and leaves the rest of the event empty.
    if (symbol == XK_Escape && (arrived.state & ShiftMask) != 0) {
      event.isAbort = true;
      return true;
    }
    event.event.at = {arrived.x, arrived.y};
    event.event.kind = Kind::Key;
    static constexpr struct {
      KeySym symbol;
      int value;
      KeySym onKeypad = 0;
    } special[] = {{XK_Prior, keyPageUp, XK_KP_Prior},
                   {XK_Next, keyPageDown, XK_KP_Next},
                   {XK_End, keyEnd, XK_KP_End},
                   {XK_Home, keyHome, XK_KP_Home},
                   {XK_Left, keyLeft, XK_KP_Left},
                   {XK_Up, keyUp, XK_KP_Up},
                   {XK_Right, keyRight, XK_KP_Right},
                   {XK_Down, keyDown, XK_KP_Down},
                   {XK_Select, keySelect},
                   {XK_Execute, keyExecute},
                   {XK_Print, keySnapshot},
                   {XK_Insert, keyInsert, XK_KP_Insert},
                   {XK_Delete, keyDelete, XK_KP_Delete},
                   {XK_Help, keyHelp}};
    for (const auto& one : special) {
      if (one.symbol != symbol && one.onKeypad != symbol) continue;
      event.event.value = one.value;
      return true;
    }
    if (symbol >= XK_F1 && symbol <= XK_F16) {
      // The symbols of the function keys follow each other, so F5 gives 5.
      event.event.value = static_cast<int>(symbol - XK_F1) + 1;
      return true;
    }
    event.event.kind = Kind::Character;
    if (symbol >= 0xA0 && symbol <= 0xFF) {  // these symbols are Latin-1 codes
      event.event.value = static_cast<int>(symbol);
      return true;
    }
    // Keys like Shift alone give no text. With Control held the text is the control code, so
    // Control+C arrives as 3.
    if (count != 1) return false;
    event.event.value = static_cast<unsigned char>(text[0]);
    return true;
  }

  // --- clipboard --------------------------------------------------------------------------

  std::string takeProperty(Window window) {
    std::string text;
    Atom type = 0;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* data = nullptr;
    constexpr long most = 1L << 18;  // words of 4 bytes: a megabyte
    // True removes the property once it has been read to its end, so the next transfer starts with
    // none. Other formats than bytes give an empty text.
    if (XGetWindowProperty(display_, window, transfer_, 0, most, True, AnyPropertyType, &type,
                           &format, &count, &rest, &data) == Success &&
        data && format == 8) {
      text = toLatin1(std::string_view(reinterpret_cast<char*>(data), count));
    }
    if (data) XFree(data);
    return text;
  }
  static std::string toLatin1(std::string_view utf8) {
    std::string text;
    for (std::size_t i = 0; i < utf8.size(); ++i) {
      const auto code = static_cast<unsigned char>(utf8[i]);
      if (code < 0x80) {
        text += utf8[i];
      } else if ((code == 0xC2 || code == 0xC3) && i + 1 < utf8.size()) {
        // Puts the two bytes together again: 0xC3 0xA9 gives 3 << 6 | 0x29 = 0xE9.
        text += static_cast<char>((code & 3) << 6 | (utf8[++i] & 0x3F));
      } else if (code >= 0xC0) {
        // The bytes 0xE2 0x82 0xAC become a single question mark, as those from 0x80 to 0xBF match
        // no branch.
        text += '?';  // no letter of Latin-1; the bytes that follow belong to it
      }
    }
    return text;
  }
  // Writes what is asked for into a property of the other program's window, then tells it so.
  void answer(const XSelectionRequestEvent& request) {
    XEvent reply{};
    // The property of the reply stays 0 for a form that isn't offered, which means a refusal; the
    // other program is answered in either case.
    reply.xselection.type = SelectionNotify;
    reply.xselection.requestor = request.requestor;
    reply.xselection.selection = request.selection;
    reply.xselection.target = request.target;
    reply.xselection.time = request.time;
    if (request.target == targets_) {
      // The list of forms that can be asked for.
      const Atom offered[] = {targets_, utf8_};
      XChangeProperty(display_, request.requestor, request.property, XA_ATOM, 32, PropModeReplace,
                      reinterpret_cast<const unsigned char*>(offered), 2);
      reply.xselection.property = request.property;
    } else if (request.target == utf8_) {
      XChangeProperty(display_, request.requestor, request.property, utf8_, 8, PropModeReplace,
                      reinterpret_cast<const unsigned char*>(offered_.data()),
                      static_cast<int>(offered_.size()));
      reply.xselection.property = request.property;
    }
    XSendEvent(display_, request.requestor, False, 0, &reply);
    XFlush(display_);
  }

  Display* display_;
  const Monitors monitors_;
  // Must stay before root_, which is initialised from it.
  int screen_;
  Window root_;
  Atom closeAsked_, clipboard_, utf8_, targets_, transfer_;
  // Ordered by number, so begin() is the window opened earliest of those still there; the
  // clipboard uses it.
  std::map<int, ServerWindow> windows_;
  int last_ = 0;
  XButtonEvent lastPress_{};
  bool isSecondClick_ = false;
  std::string offered_;
};

}  // namespace

// Opens the display and sets up the handlers for errors. The server takes the display over and
// closes it in its destructor.
std::unique_ptr<WindowServer> openX11Server(std::string& reason) {
  const char* name = std::getenv("DISPLAY");
  // An empty name counts as none.
  if (!name || !*name) {
    reason = "DISPLAY is not set";
    return nullptr;
  }
  Display* display = XOpenDisplay(nullptr);
  if (!display) {
    reason = std::string("Cannot open display ") + name;
    return nullptr;
  }
  // The flag outlives a server, so a loss noted earlier mustn't disable the new one.
  connectionLost = false;
  XSetErrorHandler(ignoreError);
  // Without these Xlib ends the program when the display goes away, and its data with it.
  XSetIOErrorHandler(noteLoss);
  // This handler belongs to one display, unlike the two above, so it can't be set before the
  // display is open.
  XSetIOErrorExitHandler(display, goOn, nullptr);
  return std::make_unique<X11Server>(display);
}

}  // namespace quandel::desktop

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <linux/input-event-codes.h>
#include <wayland-client.h>

#include "base/Frame.h"
#include "loop/InputTimes.h"

namespace Vantrel::Loop {

namespace {

using Phase = PointerEvent::Phase;
constexpr int64_t Mouse = -1;

Vector2 ToPlace(wl_fixed_t x, wl_fixed_t y) {
    return {static_cast<float>(wl_fixed_to_double(x)), static_cast<float>(wl_fixed_to_double(y))};
}

struct Seat {
    PointerHandler handler;
    wl_surface* window;  // borders that the program draws itself are separate surfaces
    wl_registry* registry;
    wl_seat* seat = nullptr;
    wl_pointer* pointer = nullptr;
    wl_touch* touch = nullptr;
    bool isInside = false;
    Vector2 mouse;
    std::map<int32_t, Vector2> fingers;

    Seat(wl_display* display, wl_surface* surface, PointerHandler pointerHandler);
    ~Seat() {
        SetCapabilities(0);
        if (seat) wl_seat_destroy(seat);
        wl_registry_destroy(registry);
    }
    void SetCapabilities(uint32_t capabilities);
    void Tell(Phase phase, uint32_t time) const {
        if (isInside) handler(phase, Mouse, mouse, FromSystemTime(time));
    }
};
Seat& SeatOf(void* data) { return *static_cast<Seat*>(data); }

constexpr wl_pointer_listener OnPointer{
    .enter = [](void* data, wl_pointer*, uint32_t, wl_surface* surface, wl_fixed_t x, wl_fixed_t y) {
        SeatOf(data).isInside = surface == SeatOf(data).window;
        SeatOf(data).mouse = ToPlace(x, y);
    },
    .leave = [](void* data, wl_pointer*, uint32_t, wl_surface*) {
        // While a button is held, the pointer leaves only if the window is taken away. Nobody reports the release then.
        if (std::exchange(SeatOf(data).isInside, false)) {
            SeatOf(data).handler(Phase::Cancel, Mouse, SeatOf(data).mouse, Frame::RealTime());
        }
    },
    .motion = [](void* data, wl_pointer*, uint32_t time, wl_fixed_t x, wl_fixed_t y) {
        SeatOf(data).mouse = ToPlace(x, y);
        SeatOf(data).Tell(Phase::Move, time);
    },
    .button = [](void* data, wl_pointer*, uint32_t, uint32_t time, uint32_t button, uint32_t isDown) {
        if (button == BTN_LEFT) SeatOf(data).Tell(isDown ? Phase::Down : Phase::Up, time);
    },
    .axis = [](void*, wl_pointer*, uint32_t, uint32_t, wl_fixed_t) {},
};

constexpr wl_touch_listener OnTouch{
    .down = [](void* data, wl_touch*, uint32_t, uint32_t time, wl_surface* surface, int32_t finger, wl_fixed_t x, wl_fixed_t y) {
        if (surface != SeatOf(data).window) return;
        SeatOf(data).fingers[finger] = ToPlace(x, y);
        SeatOf(data).handler(Phase::Down, finger, ToPlace(x, y), FromSystemTime(time));
    },
    .up = [](void* data, wl_touch*, uint32_t, uint32_t time, int32_t finger) {
        if (auto held = SeatOf(data).fingers.extract(finger)) {
            SeatOf(data).handler(Phase::Up, finger, held.mapped(), FromSystemTime(time));
        }
    },
    .motion = [](void* data, wl_touch*, uint32_t time, int32_t finger, wl_fixed_t x, wl_fixed_t y) {
        auto held = SeatOf(data).fingers.find(finger);
        if (held == SeatOf(data).fingers.end()) return;
        held->second = ToPlace(x, y);
        SeatOf(data).handler(Phase::Move, finger, held->second, FromSystemTime(time));
    },
    .frame = [](void*, wl_touch*) {},
    .cancel = [](void* data, wl_touch*) {
        for (auto [finger, place] : std::exchange(SeatOf(data).fingers, {})) {
            SeatOf(data).handler(Phase::Cancel, finger, place, Frame::RealTime());
        }
    },
};

constexpr wl_seat_listener OnSeat{
    .capabilities = [](void* data, wl_seat*, uint32_t capabilities) { SeatOf(data).SetCapabilities(capabilities); },
};

constexpr wl_registry_listener OnRegistry{
    .global = [](void* data, wl_registry* registry, uint32_t name, const char* interface, uint32_t) {
        if (SeatOf(data).seat || std::string_view(interface) != wl_seat_interface.name) return;
        SeatOf(data).seat = static_cast<wl_seat*>(wl_registry_bind(registry, name, &wl_seat_interface, 1));
        wl_seat_add_listener(SeatOf(data).seat, &OnSeat, data);
    },
    .global_remove = [](void*, wl_registry*, uint32_t) {},
};

Seat::Seat(wl_display* display, wl_surface* surface, PointerHandler pointerHandler)
    : handler(std::move(pointerHandler)), window(surface), registry(wl_display_get_registry(display)) {
    wl_registry_add_listener(registry, &OnRegistry, this);
    wl_display_roundtrip(display);
}

// Runs again whenever a mouse or a touch screen is connected or removed.
void Seat::SetCapabilities(uint32_t capabilities) {
    bool hasPointer = (capabilities & WL_SEAT_CAPABILITY_POINTER) != 0;
    bool hasTouch = (capabilities & WL_SEAT_CAPABILITY_TOUCH) != 0;
    if (!hasPointer && pointer) wl_pointer_destroy(std::exchange(pointer, nullptr));
    if (!hasTouch && touch) wl_touch_destroy(std::exchange(touch, nullptr));
    if (hasPointer && !pointer) wl_pointer_add_listener(pointer = wl_seat_get_pointer(seat), &OnPointer, this);
    if (hasTouch && !touch) wl_touch_add_listener(touch = wl_seat_get_touch(seat), &OnTouch, this);
}

}  // namespace

std::shared_ptr<void> HearWaylandPointers(SDL_Window* window, PointerHandler handler) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) return nullptr;
    return std::make_shared<Seat>(info.info.wl.display, info.info.wl.surface, std::move(handler));
}

}  // namespace Vantrel::Loop

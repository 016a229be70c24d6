import type { Point } from "#base/matrix";
import type { Rect } from "#viewer/services";
import { ui, type ViewerStore } from "#viewer/store";
import { createPointerGestureFilter } from "./gesture-filter.ts";
import type { Scroller } from "./scroller.ts";

/** Pixels of movement before a press becomes a drag. */
const dragThreshold = 3;
/** The zoom of one pixel of wheel movement, and the most pixels that one wheel event counts for. */
const [zoomPerWheelPixel, maxWheelStep] = [1.01, 22];

interface GestureTarget {
  element: HTMLElement;
  store: ViewerStore;
  scroller: Scroller;
  /** Shows the rectangle that is being drawn, in pixels of the viewport. */
  onBand(band: Rect | undefined): void;
}

/** Ctrl with the wheel, or a pinch on a touchpad, zooms. In the modes "pan" and "zoom" a drag or a double click does its work. */
export function attachViewGestures(
  { element, store, scroller, onBand }: GestureTarget,
  signal: AbortSignal,
): void {
  const mode = () => ui.select(store.getState()).pointerMode;
  const pointOf = ({ clientX, clientY }: MouseEvent): Point => {
    const { left, top } = element.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  let pressedAt: Point | undefined;
  let drag: { start: Point; scrollLeft: number; scrollTop: number } | undefined;

  const filter = createPointerGestureFilter<MouseEvent>({
    onPress(event) {
      drag = { start: pointOf(event), scrollLeft: element.scrollLeft, scrollTop: element.scrollTop };
    },
    onPassThrough(event) {
      if (!drag) return;
      const { x, y } = pointOf(event);
      if (mode() === "zoom") onBand(rectBetween(drag.start, { x, y }));
      else element.scrollTo(drag.scrollLeft - (x - drag.start.x), drag.scrollTop - (y - drag.start.y));
    },
    onRelease(event) {
      const band = drag && mode() === "zoom" ? rectBetween(drag.start, pointOf(event)) : undefined;
      drag = undefined;
      onBand(undefined);
      if (!band || Math.min(band.width, band.height) <= dragThreshold) return;
      const { clientWidth, clientHeight } = element;
      scroller.zoom(
        Math.min(clientWidth / band.width, clientHeight / band.height),
        { x: band.left + band.width / 2, y: band.top + band.height / 2 },
        { x: clientWidth / 2, y: clientHeight / 2 },
      );
    },
    onDoubleClick: (event) => scroller.zoom(event.shiftKey ? 0.5 : 2, pointOf(event)),
  });

  function listen<Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) {
    element.addEventListener(type, (event) => (mode() === "pan" || mode() === "zoom") && listener(event), {
      signal,
    });
  }
  listen("pointerdown", (event) => {
    const isOnScrollbar = event.target === element;
    if (event.button !== 0 || isOnScrollbar) return;
    pressedAt = pointOf(event);
    element.focus();
    filter.onPress(event);
  });
  listen("pointermove", (event) => {
    const { x, y } = pointOf(event);
    if (pressedAt && Math.hypot(x - pressedAt.x, y - pressedAt.y) > dragThreshold) {
      pressedAt = undefined;
      element.setPointerCapture(event.pointerId);
      filter.flush();
    }
    filter.onPassThrough(event);
  });
  for (const type of ["pointerup", "pointercancel"] as const) {
    listen(type, (event) => {
      pressedAt = undefined;
      filter.onRelease(event);
    });
  }
  // A finger leaves with each release, also between the taps of a double tap.
  listen("pointerleave", (event) => event.pointerType !== "touch" && filter.onLeave(event));
  // The click that ends a drag has the capturing element as its target.
  listen("click", (event) => event.target !== element && filter.onClick(event));

  const onWheel = (event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    scroller.zoom(
      zoomPerWheelPixel ** -Math.max(-maxWheelStep, Math.min(event.deltaY, maxWheelStep)),
      pointOf(event),
    );
  };
  element.addEventListener("wheel", onWheel, { signal, passive: false });
  signal.addEventListener("abort", filter.flush);
}

const rectBetween = (one: Point, other: Point): Rect => ({
  left: Math.min(one.x, other.x),
  top: Math.min(one.y, other.y),
  width: Math.abs(one.x - other.x),
  height: Math.abs(one.y - other.y),
});

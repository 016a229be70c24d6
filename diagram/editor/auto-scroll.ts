import type { CanvasView } from "#diagram/view";

/** Distance from the viewport's border at which scrolling starts, in pixels. */
const zone = 24;
/** Scroll speed in pixels per frame, for each pixel that the pointer is inside the zone. */
const speed = 0.4;
const maxSpeed = 20;

/**
 * Scrolls while a gesture's pointer is at or beyond the viewport's border. A pointer that comes from outside, as from
 * a palette, must leave the border zone first.
 *
 * @returns a function to call with each pointer position
 */
export function autoScroll(
  host: HTMLElement,
  view: CanvasView,
  signal: AbortSignal,
): (event: PointerEvent) => void {
  let [x, y] = [0, 0];
  let frame = 0;
  let wasInside = false;
  const step = () => {
    frame = 0;
    const { left, top, right, bottom } = host.getBoundingClientRect();
    const [across, down] = [scrollSpeed(x, left, right), scrollSpeed(y, top, bottom)];
    wasInside ||= across === 0 && down === 0;
    if (!wasInside || (across === 0 && down === 0)) return;
    const { visible, zoom } = view;
    const end = (start: number) => Math.min(0, -Math.floor(start * zoom));
    view.pan({ x: Math.max(across, end(visible.left)), y: Math.max(down, end(visible.top)) });
    frame = requestAnimationFrame(step);
  };
  signal.addEventListener("abort", () => cancelAnimationFrame(frame));
  return ({ clientX, clientY }) => {
    [x, y] = [clientX, clientY];
    frame ||= requestAnimationFrame(step);
  };
}

function scrollSpeed(at: number, start: number, end: number): number {
  const past = at < start + zone ? at - start - zone : Math.max(0, at - end + zone);
  return Math.max(-maxSpeed, Math.min(maxSpeed, past * speed));
}

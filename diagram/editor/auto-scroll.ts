import type { CanvasView } from "#diagram/view";

/** How near the border of what shows the pointer starts to scroll, in pixels. */
const zone = 24;
/** Pixels a frame for each pixel that the pointer is past the start of the zone. */
const speed = 0.4;
const maxSpeed = 20;

/**
 * Scrolls while the pointer of a gesture stays at the border of what shows, or beyond it. The canvas has an end at
 * the left and at the top, and grows on the other sides. A pointer that comes from outside, as from a palette, has to
 * be well inside first.
 *
 * @returns to be told each place of the pointer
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

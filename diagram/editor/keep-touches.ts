import type { Point } from "#diagram/core";

/**
 * A finger scrolls the canvas. The browser must not take it where its press began a gesture, which would end that, nor
 * for a swipe beyond the canvas's left or right end, which would leave the page and the unsaved model.
 *
 * @param element the drawing, which has the attribute `data-gesture` during a gesture
 */
export function keepTouches(element: HTMLElement, scroller: HTMLElement, signal: AbortSignal): void {
  let start: Point = { x: 0, y: 0 };
  const placeOf = ({ touches: [touch] }: TouchEvent): Point => ({
    x: touch?.clientX ?? 0,
    y: touch?.clientY ?? 0,
  });
  const isSwipeBeyond = (event: TouchEvent): boolean => {
    const { x, y } = placeOf(event);
    const { scrollLeft, scrollWidth, clientWidth } = scroller;
    const [right, down] = [x - start.x, y - start.y];
    const room = right > 0 ? scrollLeft : scrollWidth - clientWidth - scrollLeft;
    return event.touches.length === 1 && Math.abs(right) > Math.abs(down) && room < 1;
  };
  element.addEventListener(
    "touchstart",
    (event) => {
      start = placeOf(event);
    },
    { signal, passive: true },
  );
  // Once the browser scrolls, its events can't be canceled any more.
  const move = (event: TouchEvent) => {
    if (event.cancelable && (element.hasAttribute("data-gesture") || isSwipeBeyond(event)))
      event.preventDefault();
  };
  element.addEventListener("touchmove", move, { signal, passive: false });
}

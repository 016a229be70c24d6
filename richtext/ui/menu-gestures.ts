/** Milliseconds that a finger rests before the menu comes to it. */
const longPressDelay = 500;
/** Pixels of movement that cancel a long press. */
const longPressTolerance = 10;
/** Pixels of movement beyond which a touch is a swipe. */
const swipeDistance = 50;

/** Calls `onPress` when a finger rests on the element. Returns a function that cancels the press under way. */
export function watchLongPress(
  element: HTMLElement,
  onPress: (x: number, y: number) => void,
  signal: AbortSignal,
): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start: Touch | undefined;
  const cancel = () => clearTimeout(timer);
  const begin = (event: TouchEvent) => {
    event.preventDefault();
    cancel();
    start = event.touches[0];
    if (start) timer = setTimeout(onPress, longPressDelay, start.clientX, start.clientY);
  };
  const move = (event: TouchEvent) => {
    if (distance(start, event.touches[0]) > longPressTolerance) cancel();
  };
  element.addEventListener("touchstart", begin, { signal, passive: false });
  element.addEventListener("touchmove", move, { signal });
  element.addEventListener("touchend", cancel, { signal });
  element.addEventListener("touchcancel", cancel, { signal });
  signal.addEventListener("abort", cancel);
  return cancel;
}

/** A menu that is higher than its place scrolls under the finger, and then only a swipe to the side counts. */
export function watchSwipe(element: HTMLElement, onSwipe: () => void, signal: AbortSignal): void {
  let start: Touch | undefined;
  const scrolls = () => element.scrollHeight > element.clientHeight;
  const begin = (event: TouchEvent) => {
    start = event.touches[0];
  };
  const move = (event: TouchEvent) => {
    if (!scrolls()) event.preventDefault();
  };
  const end = (event: TouchEvent) => {
    const touch = event.changedTouches[0];
    const isSwipe = scrolls()
      ? Math.abs((touch?.clientX ?? 0) - (start?.clientX ?? 0)) > swipeDistance
      : distance(start, touch) > swipeDistance;
    if (isSwipe) onSwipe();
  };
  element.addEventListener("touchstart", begin, { signal });
  element.addEventListener("touchmove", move, { signal, passive: false });
  element.addEventListener("touchend", end, { signal });
}

/** Whether a pointer that left an item or its submenu may be on its way to the other: it is level with them. */
export function isBetween(item: HTMLElement, submenu: HTMLElement, { clientY }: MouseEvent): boolean {
  const margin = 20;
  const [a, b] = [item.getBoundingClientRect(), submenu.getBoundingClientRect()];
  return clientY >= Math.min(a.top, b.top) - margin && clientY <= Math.max(a.bottom, b.bottom) + margin;
}

/** The larger of the horizontal and the vertical distance. */
function distance(from: Touch | undefined, to: Touch | undefined): number {
  return from && to ? Math.max(Math.abs(to.clientX - from.clientX), Math.abs(to.clientY - from.clientY)) : 0;
}

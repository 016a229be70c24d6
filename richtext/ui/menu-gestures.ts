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
    const { x, y } = distance(start, event.touches[0]);
    if (Math.max(x, y) > longPressTolerance) cancel();
  };
  element.addEventListener("touchstart", begin, { signal, passive: false });
  element.addEventListener("touchmove", move, { signal });
  element.addEventListener("touchend", cancel, { signal });
  element.addEventListener("touchcancel", cancel, { signal });
  signal.addEventListener("abort", cancel);
  return cancel;
}

interface Hover {
  enter(): void;
  leave(event: MouseEvent): void;
}

/** A finger doesn't hover: a submenu that it opened before its click would lie under it, and take that click. */
export function watchHover(element: HTMLElement, { enter, leave }: Hover): void {
  element.addEventListener("pointerenter", ({ pointerType }) => pointerType !== "touch" && enter());
  element.addEventListener("pointerleave", (event) => event.pointerType !== "touch" && leave(event));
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
    const { x, y } = distance(start, event.changedTouches[0]);
    if (x > swipeDistance || (y > swipeDistance && !scrolls())) onSwipe();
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

const distance = (from: Touch | undefined, to: Touch | undefined) =>
  from && to
    ? { x: Math.abs(to.clientX - from.clientX), y: Math.abs(to.clientY - from.clientY) }
    : { x: 0, y: 0 };

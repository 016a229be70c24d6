type GestureEvent = Pick<MouseEvent, "ctrlKey" | "preventDefault">;

type GestureHandlers<Event> = Partial<
  Record<
    "onClick" | "onDoubleClick" | "onPress" | "onRelease" | "onLeave" | "onPassThrough",
    (event: Event) => void
  >
>;

/** Milliseconds in which a second click makes a double click. */
const doubleClickWindow = 300;

/**
 * Tells clicks from double clicks. Presses and releases wait until it is clear that they belong to no double click,
 * unless Ctrl is held. `flush` delivers them at once, for a press that has become a drag.
 */
export function createPointerGestureFilter<Event extends GestureEvent>(handlers: GestureHandlers<Event>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let clicks = 0;
  let queue: (() => void)[] = [];

  function flush() {
    const waiting = queue;
    clearTimeout(timer);
    [timer, clicks, queue] = [undefined, 0, []];
    for (const deliver of waiting) deliver();
  }

  function openWindow() {
    timer ??= setTimeout(flush, doubleClickWindow);
  }

  return {
    flush,
    onPress(event: Event) {
      if (event.ctrlKey) return handlers.onPress?.(event);
      event.preventDefault();
      queue.push(() => handlers.onPress?.(event));
      openWindow();
    },
    onRelease(event: Event) {
      if (event.ctrlKey || timer === undefined) handlers.onRelease?.(event);
      else queue.push(() => handlers.onRelease?.(event));
    },
    onClick(event: Event) {
      clicks++;
      if (timer === undefined) return openWindow();
      if (clicks !== 2) return handlers.onClick?.(event);
      queue = [];
      flush();
      handlers.onDoubleClick?.(event);
    },
    onLeave(event: Event) {
      flush();
      handlers.onLeave?.(event);
    },
    onPassThrough: (event: Event) => handlers.onPassThrough?.(event),
  };
}

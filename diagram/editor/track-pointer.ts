import type { Point } from "#diagram/core";
import { autoScroll } from "./auto-scroll.ts";
import type { Editor } from "./editor.ts";

/** A hand that clicks isn't quite still. */
const dragThreshold = 3;

interface Gesture {
  /** @param point on the canvas, which may have been scrolled meanwhile */
  move(point: Point, event: PointerEvent): void;
  /** @param moved false for a mere click */
  end(point: Point, event: PointerEvent, moved: boolean): void;
  /** By Escape, or because the pointer is gone. */
  cancel?(): void;
}

/**
 * Follows the pointer from a press until its release, wherever on the screen that is. The press may have been
 * outside the drawing. Meanwhile keys do nothing but cancel the gesture, and from the first move on the drawing's
 * element carries `data-gesture`, so that styles can hide what is in the way.
 */
export function trackPointer(editor: Editor, press: PointerEvent, gesture: Gesture): void {
  const { element } = editor.view;
  const stop = new AbortController();
  const signal = AbortSignal.any([stop.signal, editor.signal]);
  const isSame = (event: PointerEvent) => event.pointerId === press.pointerId;
  const scroll = autoScroll(editor.host, editor.view, signal);
  let last = press;
  let moved = false;
  const move = () => gesture.move(editor.view.toCanvas({ x: last.clientX, y: last.clientY }), last);
  const finish = () => {
    stop.abort();
    element.removeAttribute("data-gesture");
  };
  const cancel = () => {
    finish();
    gesture.cancel?.();
  };

  const listen = <Type extends "pointermove" | "pointerup" | "pointercancel">(
    type: Type,
    listener: (event: PointerEvent) => void,
  ) => window.addEventListener(type, (event) => isSame(event) && listener(event), { signal });
  listen("pointermove", (event) => {
    last = event;
    if (!moved) {
      moved = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) >= dragThreshold;
      if (!moved) return;
      // Not before, or clicks would miss the shape that was pressed.
      element.setPointerCapture(press.pointerId);
      element.setAttribute("data-gesture", "");
      // Keys that follow are meant for the drawing, also if a tool was pressed that is about to go.
      element.focus({ preventScroll: true });
    }
    scroll(event);
    move();
  });
  listen("pointerup", (event) => {
    finish();
    gesture.end(editor.view.toCanvas({ x: event.clientX, y: event.clientY }), event, moved);
  });
  listen("pointercancel", cancel);
  editor.host.addEventListener("scroll", () => moved && move(), { signal });
  const pressKey = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Escape") cancel();
  };
  window.addEventListener("keydown", pressKey, { capture: true, signal });
}

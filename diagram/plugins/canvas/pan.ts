/*
 * Moves the view along with a dragged pointer. Two pieces of state decide what happens: whether
 * Space is held, and the last pointer position, which is set only during a pan. A press sets the
 * position, each move pans by the difference to it, and losing the pointer capture clears it. The
 * listeners for keys, presses and moves run in the capture phase and stop the event, so that
 * handlers further down don't select or drag shapes meanwhile.
 */
import { type Point, subtract } from "#diagram/core";
import type { Plugin } from "#diagram/editor";

/** Pans with the middle button, or while Space is held. */
export const pan: Plugin = {
  name: "Pan",
  partOf: "DIAGRAM.Plugins.View",
  start({ view, signal }) {
    const { element } = view;
    view.addStyles(`
      [data-hand], [data-hand] * { cursor: grab !important; }
      [data-hand="closed"], [data-hand="closed"] * { cursor: grabbing !important; }
    `);
    let isSpaceHeld = false;
    /** Set while panning. */
    let lastPointer: Point | undefined;
    const show = () => {
      // Panning comes first, so the hand stays closed even if Space is released during the drag.
      if (lastPointer) element.setAttribute("data-hand", "closed");
      else if (isSpaceHeld) element.setAttribute("data-hand", "open");
      else element.removeAttribute("data-hand");
    };
    const setSpaceHeld = (isHeld: boolean) => {
      isSpaceHeld = isHeld;
      show();
    };

    const pressKey = (event: KeyboardEvent) => {
      // On a tool or in a text, Space has its usual meaning.
      if (event.key !== " " || event.target !== element || event.ctrlKey || event.metaKey) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      setSpaceHeld(true);
    };
    element.addEventListener("keydown", pressKey, { capture: true, signal });
    // Listens on the window, as the focus may have moved on before the key is released.
    window.addEventListener("keyup", ({ key }) => key === " " && setSpaceHeld(false), { signal });
    // Another window would receive the keyup, and Space would seem held forever.
    window.addEventListener("blur", () => setSpaceHeld(false), { signal });

    const press = (event: PointerEvent) => {
      if (event.button !== 1 && !(isSpaceHeld && event.button === 0)) return;
      event.stopImmediatePropagation();
      // Moves outside the element still arrive, and the browser ends the capture when the button
      // is released, which calls release.
      element.setPointerCapture(event.pointerId);
      lastPointer = { x: event.clientX, y: event.clientY };
      show();
    };
    const move = (event: PointerEvent) => {
      if (!lastPointer) return;
      event.stopImmediatePropagation();
      const place = { x: event.clientX, y: event.clientY };
      // From 250, 140 to 150, 90 this pans by 100, 50.
      view.pan(subtract(lastPointer, place));
      lastPointer = place;
    };
    const release = () => {
      lastPointer = undefined;
      show();
    };
    element.addEventListener("pointerdown", press, { capture: true, signal });
    element.addEventListener("pointermove", move, { capture: true, signal });
    element.addEventListener("lostpointercapture", release, { signal });
    // Prevents the browser's own middle-button scrolling.
    element.addEventListener("mousedown", (event) => event.button === 1 && event.preventDefault(), {
      signal,
    });
  },
};

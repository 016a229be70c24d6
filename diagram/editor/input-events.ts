import { keysOf } from "#base/keys";
import { CONFIG, linkMark } from "#diagram/core";
import { isTyping } from "./command.ts";
import type { Editor } from "./editor.ts";
import { keepTouches } from "./keep-touches.ts";
import { createKeyCombEvent } from "./plugin-offer.ts";

/** The page's events, which also come from pens and fingers, and the editor's. */
const pointerEvents = {
  pointerdown: "mousedown",
  pointermove: "mousemove",
  pointerup: "mouseup",
  pointerover: "mouseover",
  pointerout: "mouseout",
  click: "click",
  dblclick: "dblclick",
} as const;

/** Turns what users do with pointer and keys on the drawing into the editor's events and commands. */
export function listenForInput(editor: Editor): void {
  const { view, host, signal } = editor;
  const { element } = view;
  // A press on the drawing puts the focus here, so that keys reach this editor and no other one.
  element.tabIndex = 0;
  element.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
  element.addEventListener("click", (event) => followLink(editor, event), { signal });
  listenForPointer(editor);
  element.addEventListener("keydown", (event) => pressKey(editor, event), { signal });
  element.addEventListener("keyup", (event) => editor.catchKeyUpEvents(event), { signal });
  keepTouches(element, host, signal);
  const scroll = () => editor.handleEvents({ type: "canvas.scroll" });
  host.addEventListener("scroll", scroll, { signal, passive: true });
}

function listenForPointer(editor: Editor): void {
  const { view, diagram, signal } = editor;
  // A release belongs to the drawing or the tool that was pressed, wherever the pointer is by then.
  let isDrawingPressed = false;
  const press = () => {
    isDrawingPressed = false;
  };
  window.addEventListener("pointerdown", press, { capture: true, signal });
  for (const [pageType, type] of Object.entries(pointerEvents)) {
    const raise = (event: Event) => {
      const isOnTool = view.isTool(event.target);
      if (type === "mousedown") isDrawingPressed = !isOnTool;
      const isForDrawing = type === "mouseup" || type === "click" ? isDrawingPressed : !isOnTool;
      if (!(event instanceof MouseEvent) || !isForDrawing) return;
      // Listeners for several types tell them apart by it.
      Object.defineProperty(event, "type", { value: type });
      editor.handleEvents(event as MouseEvent & { type: typeof type }, view.shapeAt(event) ?? diagram.canvas);
    };
    view.element.addEventListener(pageType, raise, { signal });
  }
}

function pressKey(editor: Editor, event: KeyboardEvent): void {
  if (!editor.catchKeyDownEvents(event)) return;
  const keys = keysOf(event);
  const command = editor.commands.find((each) => each.keys?.includes(keys) && each.canRun(editor));
  if (!command) return;
  if (!command.keepsBrowserAction) event.preventDefault();
  event.stopPropagation();
  editor.run(command.id);
}

/** Returns false for a key that isn't meant for the editor. */
export function raiseKeyEvent(editor: Editor, event: KeyboardEvent, action: "down" | "up"): boolean {
  if (isTyping(event) || !editor.isEventEnabled(`key${action}`)) return false;
  const metaKeys = [
    (event.ctrlKey || event.metaKey) && CONFIG.META_KEY_META_CTRL,
    event.altKey && CONFIG.META_KEY_ALT,
    event.shiftKey && CONFIG.META_KEY_SHIFT,
  ];
  const { keyCode } = event;
  editor.handleEvents({ type: createKeyCombEvent({ keyAction: action, metaKeys, keyCode }), event });
  return true;
}

function followLink(editor: Editor, event: MouseEvent): void {
  const link = event.target instanceof Element ? event.target.closest(`[${linkMark}]`) : null;
  if (!link) return;
  event.preventDefault();
  const id = link.getAttribute(linkMark);
  if (id) editor.variant.navigateToProcess(id);
}

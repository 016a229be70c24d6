import { ignoreComposingKeys } from "#base/keys";
import { add, type Point, samePoint, subtract } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { LabelPlace, Shape } from "#diagram/shapes";

/** The field's size, in canvas units. */
const width = { min: 100, max: 200 };
/** Margin at the left of the viewport, in pixels. */
const margin = 10;

/** The fraction of the field that lies before the label's anchor. */
const share = { left: 0, center: 0.5, right: 1, top: 0, middle: 0.5, bottom: 1 };

interface Options {
  readonly shape: Shape;
  readonly place: LabelPlace;
  readonly text: string;
  /** Receives the typed text, changed or not. */
  write(text: string): void;
}

/**
 * Opens a text field over a label, in its font. A press elsewhere, Tab and Ctrl+Enter commit the text; Escape and
 * scrolling discard it.
 *
 * @returns commits the text and leaves the field open
 */
export function openLabelField(editor: Editor, { shape, place, text, write }: Options): () => void {
  const { view, host } = editor;
  const field = document.createElement("textarea");
  field.id = "shapeTextInput";
  field.className = "diagram-label-input";
  field.value = text;
  field.setAttribute("aria-label", "Label");
  ignoreComposingKeys(field);
  const isTurned = place.rotation % 360 !== 0;
  const [across, down] = isTurned ? [0.5, 0.5] : [share[place.horizontalAlign], share[place.verticalAlign]];
  const { x, y } = rotatedPoint(place);
  const wide = Math.min(width.max, Math.max(width.min, shape.bounds.width));
  Object.assign(field.style, {
    width: `calc(var(--zoom) * ${wide}px)`,
    left: `max(${host.scrollLeft + margin}px, calc(var(--zoom) * ${x - across * wide}px))`,
    top: `calc(var(--zoom) * ${y}px)`,
    transform: `translateY(${-down * 100}%)`,
    textAlign: isTurned ? "center" : place.horizontalAlign,
  });
  view.overlay.append(field);
  field.focus({ preventScroll: true });
  field.select();

  const stop = new AbortController();
  const signal = AbortSignal.any([stop.signal, editor.signal]);
  // Who ends a name with Enter means no further line.
  const typed = () => (field.value === text ? text : field.value.trimEnd());
  const commit = () => {
    if (!signal.aborted) write(typed());
  };
  const end = (result: string) => {
    if (signal.aborted) return;
    stop.abort();
    field.remove();
    write(result);
  };
  const keep = () => end(typed());
  // Parts of the text may have been committed.
  const discard = () => end(text);
  // Before the press reaches the drawing, and changes the selection there.
  const press = (event: Event) => !event.composedPath().includes(field) && keep();
  window.addEventListener("pointerdown", press, { capture: true, signal });
  // Another window may have the focus for a while.
  field.addEventListener("blur", () => document.hasFocus() && keep(), { signal });
  field.addEventListener(
    "keydown",
    (event) => {
      const keeps = event.key === "Enter" && (event.ctrlKey || event.metaKey);
      if (!keeps && event.key !== "Escape") return;
      event.preventDefault();
      event.stopPropagation();
      if (keeps) keep();
      else discard();
      view.focus();
    },
    { signal },
  );
  // The event of the scroll that revealed the shape arrives late. The view also moves with the text cursor, whose
  // scroll event comes before the next frame.
  let corner = view.visible.upperLeft;
  let isTyping = false;
  const type = () => {
    isTyping = true;
    requestAnimationFrame(() => {
      isTyping = false;
    });
  };
  field.addEventListener("input", type, { signal });
  const scroll = () => {
    const { upperLeft } = view.visible;
    if (isTyping) corner = upperLeft;
    else if (!samePoint(upperLeft, corner)) discard();
  };
  editor.registerOnEvent("canvas.scroll", scroll, signal);
  return commit;
}

/** The label's anchor after its rotation. */
function rotatedPoint({ at, around, rotation }: LabelPlace): Point {
  const radians = (rotation * Math.PI) / 180;
  const { x, y } = subtract(at, around);
  const [sin, cos] = [Math.sin(radians), Math.cos(radians)];
  return add(around, { x: x * cos - y * sin, y: x * sin + y * cos });
}

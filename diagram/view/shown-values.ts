/*
 * Brings a drawing in line with the values of its shape by changing named elements and label
 * texts. A shown property whose value differs goes one of two ways: a choice works through its
 * items, and any other type runs once per reference to the view. There, pairs of marks come first,
 * then attributes read from records, and last a switch by type, which ignores the types that it
 * doesn't list. Ids without an element are skipped, so a drawing may lack some of them.
 */
import { linkMark, type Property } from "#diagram/core";
import type { Shape, Values } from "#diagram/shapes";

/** What values act on: the drawing of a shape. */
export interface Target {
  readonly named: ReadonlyMap<string, SVGElement>;
  /**
   * Called detached from its object, since the functions below destructure the target, so an
   * implementation can't rely on `this`.
   */
  setText(label: string, text: string): void;
}

/** Lets the drawing show the values of a shape, as far as they differ from those that it shows already. */
export function showValues(shape: Shape, shown: Values | undefined, drawing: Target): void {
  for (const property of shape.stencil.shownProperties) {
    const value = shape.properties.get(property.key);
    // Without earlier values nothing is skipped, not even undefined ones. The comparison is by
    // identity, so a record changed in place goes unnoticed.
    if (shown && shown.get(property.key) === value) continue;
    if (property.type === "choice") showChoice(property, value, drawing);
    else for (const reference of property.refToView) showValue(property, reference, value, drawing);
  }
}

function showChoice({ refToView, items }: Property, value: unknown, { named, setText }: Target): void {
  const chosen = items.find((item) => item.value.toLowerCase() === `${value}`.toLowerCase());
  if (chosen) for (const label of refToView) setText(label, chosen.title);
  // Collected before anything is shown or hidden, because items may share an id: going item by
  // item, a later one could hide what the chosen one needs.
  const shows = new Set(items.filter((item) => item.value === value).flatMap((item) => item.refToView));
  for (const id of items.flatMap((item) => item.refToView)) show(named.get(id), shows.has(id));
}

/** Properties whose value chooses one of two marks: the reference that they work on, and the marks by value. */
const marks: Record<string, { reference: string; shown: Record<string, string> }> = {
  multiinstance: { reference: "multiinstance", shown: { Parallel: "parallel", Sequential: "sequential" } },
  "category-option": { reference: "category-option", shown: { file: "fileTask", folder: "folderTask" } },
};

function showValue(property: Property, reference: string, value: unknown, { named, setText }: Target): void {
  // With the prefix cut off, "workflow-multiinstance" and "case-multiinstance" find the same
  // entry. A value that matches neither of its names hides both marks.
  const mark = marks[property.type.replace(/^(workflow|case)-/, "")];
  if (mark) {
    if (reference !== mark.reference) return;
    for (const [name, id] of Object.entries(mark.shown)) show(named.get(id), value === name);
    return;
  }
  const element = named.get(reference);
  // False, the number 0, null and undefined all leave the label empty, while the string "0" is
  // written.
  const write = () => setText(reference, value === false || value === 0 ? "" : `${value ?? ""}`);
  if (property.complexAttributeToView) {
    setText(reference, readAttribute(value, property.complexAttributeToView));
    return;
  }
  switch (property.type) {
    case "cancelactivity":
      for (const id of ["frame", "frame2"]) show(named.get(id), value === "true");
      break;
    case "boolean": {
      // Values come as booleans or as text. With inverseBoolean, "false" shows the element, as
      // false !== true, and "true" hides it.
      const isTrue = typeof value === "string" ? value === "true" : value;
      show(element, isTrue !== (property.inverseBoolean ?? false));
      break;
    }
    case "color":
      if (property.fill) fill(element, `${value ?? ""}`);
      if (property.stroke) element?.setAttribute("stroke", `${value ?? ""}`);
      break;
    case "float":
      if (property.fillOpacity) element?.setAttribute("fill-opacity", `${value}`);
      if (property.strokeOpacity) element?.setAttribute("stroke-opacity", `${value}`);
      if (!property.fillOpacity && !property.strokeOpacity) write();
      break;
    case "string":
    case "complexstring":
    case "expression":
    case "datasource":
    case "integer":
      write();
      break;
    case "subprocess-link":
      if (reference === "subprocesslink" && element?.hasAttribute(linkMark)) link(element, value);
      break;
  }
}

const show = (element: SVGElement | undefined, shows: boolean) =>
  element?.setAttribute("display", shows ? "inherit" : "none");

/** The stops of a gradient take the colour; a radial one without a colour disappears. */
function fill(element: SVGElement | undefined, color: string): void {
  if (element?.localName !== "stop") {
    element?.setAttribute("fill", color);
    return;
  }
  if (color) element.setAttribute("stop-color", color);
  const gradient = element.parentElement;
  if (gradient?.localName !== "radialGradient") return;
  for (const stop of gradient.querySelectorAll("stop")) {
    // Matched by local name, so a namespace prefix doesn't matter. A missing or empty default
    // counts as "1".
    const usual = [...stop.attributes].find(({ localName }) => localName === "default-stop-opacity")?.value;
    stop.setAttribute("stop-opacity", color ? usual || "1" : "0");
  }
}

/** The value is a record as JSON text; any other value shows as it is. */
function readAttribute(value: unknown, name: string): string {
  // For the name "title", {"title":"Order"} as text gives "Order". Plain text such as Order makes
  // the parser throw and is returned as written by the last line.
  try {
    const record: unknown = typeof value === "string" ? JSON.parse(value) : value;
    const attribute: unknown = record && typeof record === "object" ? Reflect.get(record, name) : undefined;
    if (attribute) return `${attribute}`;
  } catch {}
  return typeof value === "string" ? value : "";
}

/** The editor follows the mark when the element is clicked. */
function link(element: SVGElement, value: unknown): void {
  const id: unknown = value && typeof value === "object" ? Reflect.get(value, "id") : undefined;
  // Without an id the mark is emptied but not removed: only elements that have the attribute get
  // here, so a later value would otherwise find no link to set.
  element.setAttribute(linkMark, `${id ?? ""}`);
  element.style.cursor = id ? "pointer" : "default";
}

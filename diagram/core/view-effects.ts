import { readJson, readRecord } from "#base/json";
import { CONFIG } from "./config.ts";
import type { FigureLabel } from "./figure-label.ts";
import type { Property } from "./property.ts";
import type { Stencil } from "./stencil.ts";

/** What the value of a property does to the element of a view that has the id. */
export type ViewEffect = { readonly id: string } & (
  | { readonly kind: "display"; readonly value: boolean }
  | { readonly kind: "text"; readonly value: string }
  | { readonly kind: "fill" | "stroke" | "fill-opacity" | "stroke-opacity"; readonly value: string }
  /** The id of the linked model; empty without one. */
  | { readonly kind: "link"; readonly value: string }
);

/** In order: a later effect on an element overrides an earlier one of its kind. */
export function viewEffects(property: Property, value: unknown): ViewEffect[] {
  return property.type === CONFIG.TYPE_CHOICE
    ? choiceEffects(property, value)
    : property.refToView.flatMap((id) => referenceEffects(property, id, value));
}

/** The effects of all values of a shape, given by key. */
export const allViewEffects = (stencil: Stencil, values: ReadonlyMap<string, unknown>): ViewEffect[] =>
  stencil.shownProperties.flatMap((property) => viewEffects(property, values.get(property.key)));

/** The text that a label shows on a shape with these values. */
export function labelText(
  stencil: Stencil,
  values: ReadonlyMap<string, unknown>,
  label: FigureLabel,
): string {
  const effect = allViewEffects(stencil, values).findLast(
    ({ id, kind }) => kind === "text" && id === label.id,
  );
  return `${effect?.value ?? label.text}`;
}

const display = (id: string, value: boolean): ViewEffect => ({ id, kind: "display", value });

/** Characters of a text that are drawn. More would cover the whole canvas, and take seconds to lay out. */
const longestText = 10_000;

function text(id: string, value: unknown): ViewEffect {
  const whole = `${value || ""}`;
  return { id, kind: "text", value: whole.length > longestText ? `${whole.slice(0, longestText)}…` : whole };
}

function choiceEffects(property: Property, value: unknown): ViewEffect[] {
  const { refToView, items } = property;
  const chosen = property.item(value);
  // A label ignores the case of the value; elements don't.
  const shown = chosen && chosen.value === value ? chosen.refToView : [];
  return [
    ...(chosen ? refToView.map((id) => text(id, chosen.title)) : []),
    ...items.flatMap((item) => item.refToView).map((id) => display(id, shown.includes(id))),
  ];
}

/** Types whose value chooses one of two markers: the ids of the markers by value. The reference is the type's name. */
const markers = new Map([
  ["multiinstance", { Parallel: "parallel", Sequential: "sequential" }],
  ["category-option", { file: "fileTask", folder: "folderTask" }],
]);

function referenceEffects(property: Property, id: string, value: unknown): ViewEffect[] {
  const markerType = /^(?:workflow|case)-(.*)/.exec(property.type)?.[1] ?? "";
  const markerIds = markers.get(markerType);
  if (markerIds) {
    if (id !== markerType) return [];
    return Object.entries(markerIds).map(([name, marker]) => display(marker, value === name));
  }
  if (property.complexAttributeToView) return [text(id, attributeOf(value, property.complexAttributeToView))];

  const paint = (...kinds: (false | undefined | "fill" | "stroke" | "fill-opacity" | "stroke-opacity")[]) =>
    kinds.flatMap((kind): ViewEffect[] => (kind ? [{ id, kind, value: `${value ?? ""}` }] : []));
  switch (property.type) {
    case "cancelactivity":
      return ["frame", "frame2"].map((frame) => display(frame, value === "true"));
    case CONFIG.TYPE_BOOLEAN: {
      const flag = typeof value === "string" ? value === "true" : value;
      return [display(id, flag !== (property.inverseBoolean ?? false))];
    }
    case CONFIG.TYPE_COLOR:
      return paint(property.fill && "fill", property.stroke && "stroke");
    case CONFIG.TYPE_FLOAT:
      return property.fillOpacity || property.strokeOpacity
        ? paint(property.fillOpacity && "fill-opacity", property.strokeOpacity && "stroke-opacity")
        : [text(id, value)];
    case CONFIG.TYPE_STRING:
    case CONFIG.TYPE_COMPLEXSTRING:
    case CONFIG.TYPE_EXPRESSION:
    case CONFIG.TYPE_DATASOURCE:
    case CONFIG.TYPE_INTEGER:
      return [text(id, value)];
    case CONFIG.TYPE_SUB_PROCESS_LINK:
      return id === "subprocesslink" ? [{ id, kind: "link", value: `${readRecord(value).id ?? ""}` }] : [];
    default:
      return [];
  }
}

/** An attribute of a record, which may be JSON text. Any other text shows as it is. */
function attributeOf(value: unknown, name: string): unknown {
  if (typeof value !== "string") return readRecord(value)[name];
  return readRecord(readJson(value))[name] || value;
}

import type { ChoiceItemJson, PropertyJson } from "#diagram/stencilsets";
import { log } from "./log.ts";
import { translated } from "./translated.ts";

/** One value that shapes of a stencil carry, and how it shows. */
export interface Property extends Omit<PropertyJson, "refToView" | "items" | "value"> {
  /** Under which shapes keep the value: "diagram-" and the id. */
  readonly key: string;
  readonly id: string;
  readonly type: string;
  readonly title: string;
  readonly description: string;
  /** The value of new shapes. */
  readonly value: string | number | true;
  readonly refToView: readonly string[];
  readonly items: readonly ChoiceItem[];
  readonly visible: boolean;
  readonly optional: boolean;
  readonly directlyEditable: boolean;
  readonly lightness: number;
  readonly min: number;
  readonly max: number;
  /** Carried by shapes and found by editors, but never in the panel. */
  readonly isHidden: boolean;
}

export interface ChoiceItem extends Omit<ChoiceItemJson, "refToView"> {
  readonly title: string;
  readonly refToView: readonly string[];
}

/** Nothing for a definition without an id. */
export function readProperty(json: PropertyJson, isHidden: boolean): Property | undefined {
  if (!json.id) {
    log("error", "DIAGRAM.Core.StencilSet.Property(construct): Id is not defined.");
    return undefined;
  }
  const id = json.id.toLowerCase();
  const type = (json.type ?? "string").toLowerCase();
  const limit =
    type === "integer"
      ? { min: -(2 ** 31), max: 2 ** 31 - 1 }
      : { min: -Number.MAX_VALUE, max: Number.MAX_VALUE };
  return {
    ...json,
    key: `${json.prefix ?? "diagram"}-${id}`,
    id,
    type,
    title: translated(json, "title"),
    description: translated(json, "description"),
    value: json.value || "",
    refToView: list(json.refToView),
    items: type === "choice" ? readItems(json.items) : [],
    visible: json.visible !== false,
    optional: json.optional !== false,
    directlyEditable: json.directlyEditable ?? true,
    lightness: typeof json.lightness === "number" ? Math.min(1, Math.max(0, json.lightness)) : 1,
    min: Math.max(limit.min, json.min ?? limit.min),
    max: Math.min(limit.max, json.max ?? limit.max),
    isHidden,
  };
}

/** Values that are whole numbers come first, in rising order. */
function readItems(items: ChoiceItemJson[] | undefined): ChoiceItem[] {
  if (!Array.isArray(items)) {
    throw new Error("DIAGRAM.Core.StencilSet.Property(construct): No property items defined.");
  }
  const byValue = new Map<string, ChoiceItem>();
  for (const item of items) {
    if (!item.value) {
      throw new Error("DIAGRAM.Core.StencilSet.PropertyItem(construct): Value is not defined.");
    }
    byValue.set(item.value.toLowerCase(), {
      ...item,
      title: translated(item, "title"),
      refToView: list(item.refToView),
    });
  }
  const isWhole = ({ value }: ChoiceItem) => /^(0|[1-9]\d*)$/.test(value);
  const all = [...byValue.values()];
  return [
    ...all.filter(isWhole).sort((a, b) => Number(a.value) - Number(b.value)),
    ...all.filter((item) => !isWhole(item)),
  ];
}

const list = (value: string | string[] | undefined): string[] =>
  (Array.isArray(value) ? value : [value ?? ""]).filter((id) => id !== "");

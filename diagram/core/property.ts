import type { ChoiceItemJson, ComplexItemJson, PropertyJson } from "#diagram/stencilsets";
import { CONFIG } from "./config.ts";
import { I18N } from "./i18n.ts";
import { Log } from "./log.ts";
import { getTranslation } from "./translation.ts";

/** One value that shapes of a stencil carry, and how it shows. */
export interface Property extends Omit<PropertyJson, "refToView" | "items" | "complexItems" | "value"> {
  /** Under which shapes keep the value: the prefix, by default "diagram", a hyphen and the id. */
  readonly key: string;
  readonly id: string;
  readonly type: string;
  readonly title: string;
  readonly description: string;
  /** The value of new shapes. */
  readonly value: string | number | true;
  readonly refToView: readonly string[];
  readonly items: readonly ChoiceItem[];
  /** The item of a value, whatever its case. */
  item(value: unknown): ChoiceItem | undefined;
  /** The columns of a complex property. */
  readonly complexItems: readonly Column[];
  readonly visible: boolean;
  readonly optional: boolean;
  readonly directlyEditable: boolean;
  readonly lightness: number;
  readonly min: number;
  readonly max: number;
  /** How many characters a text may have. */
  readonly length: number;
  /** By PHP's letters: "d" is the day in two digits. */
  readonly dateFormat: string;
  /** Names the group of a panel that has such groups. */
  readonly category: string;
  readonly popular: boolean;
  setCategory(category: string): void;
  setPopular(): void;
  /** Carried by shapes and found by editors, but never in the panel. */
  readonly isHidden: boolean;
}

interface ChoiceItem extends Omit<ChoiceItemJson, "refToView"> {
  readonly title: string;
  readonly refToView: readonly string[];
}

interface Column extends Omit<ComplexItemJson, "items" | "complexItems"> {
  readonly items: readonly ChoiceItem[];
  readonly complexItems: readonly Column[];
}

/** Nothing for a definition without an id. */
export function readProperty(json: PropertyJson, isHidden: boolean): Property | undefined {
  if (!json) {
    Log.error("Parameter jsonProp is not defined.");
    return undefined;
  }
  if (!json.id) {
    Log.error("DIAGRAM.Core.StencilSet.Property(construct): Id is not defined.");
    return undefined;
  }
  if (typeof json.id !== "string") {
    throw new Error(`DIAGRAM.Core.StencilSet.Property(construct): The id ${json.id} is not a text.`);
  }
  const id = json.id.toLowerCase();
  const type = (json.type ?? CONFIG.TYPE_STRING).toLowerCase();
  const limit =
    type === CONFIG.TYPE_INTEGER
      ? { min: -(2 ** 31), max: 2 ** 31 - 1 }
      : { min: -Number.MAX_VALUE, max: Number.MAX_VALUE };
  const property = {
    ...json,
    key: `${json.prefix || "diagram"}-${id}`,
    id,
    type,
    title: getTranslation(json, "title") ?? "",
    description: getTranslation(json, "description") ?? "",
    value: json.value || "",
    refToView: list(json.refToView),
    items:
      type === CONFIG.TYPE_CHOICE
        ? unique(readItems(json.items), ({ value }) => `${value}`.toLowerCase())
        : [],
    item: (value: unknown) =>
      property.items.find((item) => `${item.value}`.toLowerCase() === `${value}`.toLowerCase()),
    complexItems:
      type === CONFIG.TYPE_COMPLEX || type === CONFIG.TYPE_MULTIPLECOMPLEX
        ? unique(readColumns(json.complexItems ?? []), ({ id }) => `${id}`.toLowerCase())
        : [],
    visible: json.visible !== false,
    optional: json.optional !== false,
    directlyEditable: json.directlyEditable ?? true,
    lightness: typeof json.lightness === "number" ? Math.min(1, Math.max(0, json.lightness)) : 1,
    min: Math.max(limit.min, json.min ?? limit.min),
    max: Math.min(limit.max, json.max ?? limit.max),
    length: json.length || Number.MAX_VALUE,
    dateFormat: json.dateFormat || I18N.PropertyWindow.dateFormat,
    category: json.category || (json.popular ? "popular" : "others"),
    popular: json.popular === true,
    setCategory(category: string) {
      property.category = category;
    },
    setPopular() {
      property.popular = true;
    },
    isHidden,
  };
  return property;
}

function readItems(items: ChoiceItemJson[] | undefined): ChoiceItem[] {
  return requireList(items).map((item) => {
    if (!item) throw notDefined("PropertyItem", "Parameter jsonItem");
    if (!item.value) throw notDefined("PropertyItem", "Value");
    return { ...item, title: getTranslation(item, "title") ?? "", refToView: list(item.refToView) };
  });
}

function readColumns(columns: ComplexItemJson[] | undefined): Column[] {
  return requireList(columns).map((column) => {
    if (!column) throw notDefined("ComplexPropertyItem", "Parameter jsonItem");
    if (!column.name) throw notDefined("ComplexPropertyItem", "Name");
    if (!column.type) throw notDefined("ComplexPropertyItem", "Type");
    const type = column.type.toLowerCase();
    return {
      ...column,
      name: getTranslation(column, "name"),
      type,
      items: type === CONFIG.TYPE_CHOICE ? unique(readItems(column.items), ({ value }) => value) : [],
      complexItems:
        type === CONFIG.TYPE_COMPLEX ? unique(readColumns(column.complexItems), ({ id }) => id) : [],
    };
  });
}

const notDefined = (owner: string, what: string): Error =>
  new Error(`DIAGRAM.Core.StencilSet.${owner}(construct): ${what} is not defined.`);

function requireList<Item>(items: Item[] | undefined): Item[] {
  if (Array.isArray(items)) return items;
  throw new Error("DIAGRAM.Core.StencilSet.Property(construct): No property items defined.");
}

/** A later entry replaces an earlier one of its key. Integer keys come first, in rising order, as in any record. */
const unique = <Item>(items: readonly Item[], keyOf: (item: Item) => string): Item[] =>
  Object.values(Object.fromEntries(items.map((item) => [keyOf(item), item])));

const list = (value: string | string[] | undefined): string[] =>
  (Array.isArray(value) ? value : [value ?? ""]).filter((id) => id !== "");

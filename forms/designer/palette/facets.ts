/** The facets by which the models section filters its properties. */
import { toLanguageTag } from "#base/intl";
import type { Facet } from "#forms/controls";
import { getMember } from "#forms/definition";
import type { ContextWith, FacetName } from "../services/index.ts";
import { getControlTypeKey, getDataTypeName } from "./entries.ts";

type Context = ContextWith<"strings" | "configurationManager" | "availableComponents">;

/**
 * Keyed by property name, which differs from the facet's name for `isInUse`.
 */
type FacetValues = Record<string, unknown>;

/** The facet fields of a list item: those that the configuration has enabled. */
export function addFacetFilterProperties(
  { configurationManager }: ContextWith<"configurationManager">,
  values: Partial<Record<FacetName, unknown>>,
): FacetValues {
  // The flag has to be exactly true; a facet with a missing flag counts as disabled.
  const enabled = Object.entries(values).filter(
    ([name]) => configurationManager.getModelsFacets()[name as FacetName].enabled === true,
  );
  return Object.fromEntries(enabled.map(([name, value]) => [toPropertyName(name), value]));
}

/** Counts the items' values. `selected` and `collapsed` are the user's choices, by property name. */
export function buildFacets(
  context: Context,
  items: readonly FacetValues[],
  selected: Record<string, unknown>,
  collapsed: readonly unknown[],
): Facet[] {
  const texts = context.strings.getLocalisationsForControl("designerControlToolBox");
  const either = (yes: string, no: string) => (value: unknown) => (value ? yes : no);
  // The order of these entries is the order in which the facets are returned. The type demands an
  // entry for each facet name, so a new one can't be forgotten here.
  const definitions: Record<FacetName, [title: string, getText: (value: unknown) => string]> = {
    isInUse: [texts.attributeOnCanvas, either(texts.onCanvas, texts.notOnCanvas)],
    required: [texts.required, either(texts.isRequired, texts.isNotRequired)],
    readonly: [texts.readOnly, either(texts.isReadonly, texts.isNotReadOnly)],
    repeating: [texts.repeating, either(texts.isRepeating, texts.isNotRepeating)],
    typeOf: [texts.dataType, (value) => String(getMember(texts, String(value).toLowerCase()) ?? value)],
    controlType: [texts.controlType, (value) => getControlName(context, String(value))],
  };
  return Object.entries(definitions).flatMap(([name, [title, getText]]) => {
    if (context.configurationManager.getModelsFacets()[name as FacetName].enabled !== true) return [];
    const propertyName = toPropertyName(name);
    // An item without a value adds nothing, but false is kept and counted. A value that is an
    // array counts by its members.
    const values = items.flatMap((item) => item[propertyName] ?? []);
    // Accepts a single value, an array or nothing, and always yields an array.
    const chosen: unknown[] = [selected[propertyName] ?? []].flat();
    // A chosen value stays on offer when no property has it, so that it can be switched off.
    const options = [...new Set([...values, ...chosen])].map((value) => ({
      value,
      text: getText(value),
      count: values.filter((other) => other === value).length,
      isSelected: chosen.includes(value),
    }));
    // Sorted by the shown text under the rules of the user's language, so the order can change
    // with the locale.
    options.sort((a, b) => a.text.localeCompare(b.text, toLanguageTag(context.strings.currentLocale)));
    return { title, propertyName, type: "multi", options, isCollapsed: collapsed.includes(propertyName) };
  });
}

/** The selected values of each facet that has any. */
export function getSelectedFacets(facets: readonly Facet[]): Record<string, unknown[]> {
  // The result has the shape that `buildFacets` takes as `selected`, so choices can be carried
  // over when the facets are built again.
  const selections = facets.map(({ propertyName, options }) => {
    const values = options.filter(({ isSelected }) => isSelected).map(({ value }) => value);
    return [propertyName, values] as const;
  });
  return Object.fromEntries(selections.filter(([, values]) => values.length > 0));
}

/**
 * The other names serve for both, so a lookup in the items or the selection has to go through
 * here.
 */
const toPropertyName = (facetName: string): string => (facetName === "isInUse" ? "inUse" : facetName);

/**
 * Turns a key such as "TEXTBOXINTEGER" back into a name. An exact match of type and data type
 * wins; failing that, the last component whose type alone begins the key, here "text-box". The
 * name of a numeric data type goes before the display name, which several numeric controls may
 * share. A key that matches nothing is shown as it is.
 */
function getControlName(context: Context, key: string): string {
  const kinds = context.availableComponents.components.map(({ runtime }) => runtime);
  const kind =
    kinds.find((candidate) => getControlTypeKey(candidate) === key) ??
    kinds.findLast(({ type }) => key.startsWith(getControlTypeKey({ type })));
  return getDataTypeName(context, kind?.dataType) ?? kind?.displayName ?? key;
}

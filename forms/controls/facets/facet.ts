/** Facets: the values that one property has among the entries of a list, and which of them the user has selected. */

export interface FacetOption {
  value: unknown;
  /** Plain text, different for each option of a facet. */
  text: string;
  /** How many entries have the value. */
  count: number;
  isSelected: boolean;
}

export interface Facet {
  title: string;
  propertyName: string;
  type: "multi";
  options: FacetOption[];
  isCollapsed?: boolean;
}

/**
 * A facet whose options are sorted texts.
 *
 * @param entries For each entry, its texts of the property.
 * @param previous Its selected options stay, also those that no entry has any longer.
 * @param collator Sorts the options.
 */
export function buildFacet(
  title: string,
  propertyName: string,
  entries: readonly (readonly string[])[],
  previous?: Facet,
  collator = new Intl.Collator(),
): Facet {
  const selected = new Set(previous?.options.filter(({ isSelected }) => isSelected).map(({ text }) => text));
  const counts = new Map([...selected].map((text) => [text, 0]));
  for (const texts of entries)
    for (const text of new Set(texts)) counts.set(text, (counts.get(text) ?? 0) + 1);
  const options = [...counts]
    .map(([text, count]) => ({ value: text, text, count, isSelected: selected.has(text) }))
    .sort((a, b) => collator.compare(a.text, b.text));
  return { title, propertyName, type: "multi", options, isCollapsed: previous?.isCollapsed };
}

export const isFacetApplied = ({ options }: Facet): boolean => options.some(({ isSelected }) => isSelected);

/** Whether an entry has one of the selected values of every facet that has a selection. */
export function matchesFacets(
  facets: readonly Facet[],
  getValues: (propertyName: string) => readonly unknown[],
): boolean {
  return facets.filter(isFacetApplied).every(({ propertyName, options }) => {
    const values = getValues(propertyName);
    return options.some(({ isSelected, value }) => isSelected && values.includes(value));
  });
}

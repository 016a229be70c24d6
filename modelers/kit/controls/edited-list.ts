/** A list and its selection. The functions below return new lists. */
export interface EditedList<Item> {
  readonly items: readonly Item[];
  /** The index of the selected item, or -1. */
  readonly selected: number;
}

export type Compare<Item> = (a: Item, b: Item) => number;

export const addItem = <Item>({ items }: EditedList<Item>, item: Item): EditedList<Item> => ({
  items: [...items, item],
  selected: items.length,
});

/** Removes the selected item and selects the first. */
export function removeItem<Item>(list: EditedList<Item>): EditedList<Item> {
  const { items, selected } = list;
  if (selected < 0) return list;
  const rest = items.filter((_, index) => index !== selected);
  return { items: rest, selected: rest.length > 0 ? 0 : -1 };
}

export function replaceItem<Item>({ items, selected }: EditedList<Item>, item: Item): EditedList<Item> {
  return { items: items.map((other, index) => (index === selected ? item : other)), selected };
}

export const canMove = ({ items, selected }: EditedList<unknown>, by: -1 | 1): boolean =>
  selected >= 0 && selected + by >= 0 && selected + by < items.length;

/** Moves the selected item up or down by one, if possible. */
export function moveItem<Item>(list: EditedList<Item>, by: -1 | 1): EditedList<Item> {
  const { items, selected } = list;
  const [item] = items.slice(selected);
  if (!canMove(list, by) || item === undefined) return list;
  return { items: items.toSpliced(selected, 1).toSpliced(selected + by, 0, item), selected: selected + by };
}

export type Order = "ascending" | "descending" | "none";

export function orderOf<Item>(items: readonly Item[], compare: Compare<Item>): Order {
  const steps = items.slice(1).map((item, index) => compare(items[index] as Item, item));
  if (steps.every((step) => step === 0)) return "none";
  if (steps.every((step) => step <= 0)) return "ascending";
  return steps.every((step) => step >= 0) ? "descending" : "none";
}

/** Sorts ascending, or descending if the list is ascending already. The selection follows its item. */
export function sortItems<Item>(list: EditedList<Item>, compare: Compare<Item>): EditedList<Item> {
  const sign = orderOf(list.items, compare) === "ascending" ? -1 : 1;
  const sorted = list.items
    .map((item, index) => ({ item, index }))
    .sort((a, b) => sign * compare(a.item, b.item));
  return {
    items: sorted.map(({ item }) => item),
    selected: sorted.findIndex(({ index }) => index === list.selected),
  };
}

/** A list while it is edited. */
export interface EditedList<Item> {
  readonly items: readonly Item[];
  /** The place of the entry whose details show; -1 for none. */
  readonly selected: number;
}

export type Compare<Item> = (a: Item, b: Item) => number;

export const addItem = <Item>({ items }: EditedList<Item>, item: Item): EditedList<Item> => ({
  items: [...items, item],
  selected: items.length,
});

/** Takes the selected entry out, and goes on with the first. */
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

/** Moves the selected entry by one place, unless it would leave the list. */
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

/** Puts the entries in order, or turns the order round if they are. The selected one stays selected. */
export function sortItems<Item>(list: EditedList<Item>, compare: Compare<Item>): EditedList<Item> {
  const sign = orderOf(list.items, compare) === "ascending" ? -1 : 1;
  const places = list.items
    .map((item, index) => ({ item, index }))
    .sort((a, b) => sign * compare(a.item, b.item));
  return {
    items: places.map(({ item }) => item),
    selected: places.findIndex(({ index }) => index === list.selected),
  };
}

export type ListEdit<Item> =
  | { operation: "add"; item: Item }
  | { operation: "replace"; index: number; item: Item }
  | { operation: "remove" | "up" | "down"; index: number };

/** A changed copy of a list of tabs, tools or other rows. The first can't move up, nor the last down. */
export function editList<Item>(list: readonly Item[], edit: ListEdit<Item>): Item[] {
  if (edit.operation === "add") return [...list, edit.item];
  if (edit.operation === "replace") return list.with(edit.index, edit.item);
  const others = list.toSpliced(edit.index, 1);
  if (edit.operation === "remove") return others;
  const place = edit.operation === "up" ? Math.max(edit.index - 1, 0) : edit.index + 1;
  return others.toSpliced(place, 0, ...list.slice(edit.index, edit.index + 1));
}

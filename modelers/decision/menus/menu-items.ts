/** The `name` of an entry that is a line. */
export const SEPARATOR = "---------";

export interface MenuItem {
  readonly name: string;
  readonly hidden?: boolean;
  /** Dimmed; can be neither selected nor run. */
  readonly disabled?: boolean;
  /** Can't be selected by pointer or keys. */
  readonly disableSelection?: boolean;
  /** The entry opens a child list and runs nothing itself. */
  readonly submenu?: CommandTable;
  /** Draws the entry instead of its name. */
  renderer?(): Element;
  /** Without it, choosing the entry does nothing and leaves the menu open. */
  callback?(): void;
}

/** Built for each opening, from the selection and the configuration of that moment. */
export interface CommandTable {
  /** By command key, in display order. */
  readonly items: Readonly<Record<string, MenuItem>>;
  /** Runs after every command of the menu. */
  callback?(key: string): void;
}

export type KeyedItem = MenuItem & { readonly key: string };

/** The entries to show. */
export const getItems = ({ items }: CommandTable): KeyedItem[] =>
  filterSeparators(Object.entries(items).flatMap(([key, item]) => (item.hidden ? [] : [{ ...item, key }])));

export const isSeparator = (item: MenuItem): boolean => item.name === SEPARATOR;

export const isSelectable = (item: MenuItem): boolean =>
  !isSeparator(item) && !item.disabled && !item.disableSelection;

/** Keeps a separator only between two entries, and one of each run. */
function filterSeparators(items: readonly KeyedItem[]): KeyedItem[] {
  const first = items.findIndex((item) => !isSeparator(item));
  return items.filter((item, index) => {
    const next = items[index + 1];
    return !isSeparator(item) || (index > first && next !== undefined && !isSeparator(next));
  });
}

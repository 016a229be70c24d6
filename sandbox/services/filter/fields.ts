import type { DataType } from "./data-type.ts";

/** An attribute that a list can be filtered and sorted by. */
export interface Field<T> {
  dataType: DataType;
  /** The value, several for an attribute that repeats. A user is given as [email, id]. */
  read(item: T): unknown;
}

/** What the names of a filter mean in one kind of list. */
export interface Fields<T> {
  find(name: string): Field<T> | undefined;
  /** Tests for IN_TREE and IN_FOLDER; a list without folders has none. */
  inside?(scope: "tree" | "folder", id: string): (item: T) => boolean;
}

/** Fields that are read from the item's property of the same name. Older callers write them in camel case. */
export function plainFields<T extends object>(types: { [K in keyof T]?: DataType }): Fields<T> {
  return {
    find(name) {
      const key = (name in types ? name : snakeCase(name)) as keyof T;
      const dataType = types[key];
      return dataType && { dataType, read: (item) => item[key] };
    },
  };
}

export function snakeCase(name: string): string {
  return name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
}

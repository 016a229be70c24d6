/** Property paths and row paths: names or row ids, joined by ".". */

export const joinPath = (parent: string | undefined, name: string): string =>
  parent ? `${parent}.${name}` : name;

export const parentPath = (path = ""): string => path.slice(0, Math.max(0, path.lastIndexOf(".")));

export const lastSegment = (path = ""): string => path.slice(path.lastIndexOf(".") + 1);

/** Whether `path` is `ancestor` or lies below it. */
export const isWithin = (path: string | undefined, ancestor: string): boolean =>
  `${path}.`.startsWith(`${ancestor}.`);

/** A row's delete button has the grid's path followed by this segment. */
export const DELETE_ACTION = "delete-action";

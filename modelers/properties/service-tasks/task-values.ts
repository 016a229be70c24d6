/** The property values of one task, by key. */
export type TaskValues = ReadonlyMap<string, unknown>;

/** New values by key. `undefined` removes a value. */
export type TaskChanges = Readonly<Record<string, unknown>>;

/** Whether the panel shows a property of a task. `undefined` defers to the stencil set. */
export type VisibilityRule = (key: string, values: TaskValues) => boolean | undefined;

/** The keys of the properties with these ids, which are separated by spaces. */
export const keysOf = (ids: string): string[] => ids.split(" ").map((id) => `diagram-${id}`);

export const emptied = (keys: readonly string[]): TaskChanges =>
  Object.fromEntries(keys.map((key) => [key, ""]));

import type { AbstractShape } from "#diagram/shapes";

/** The property values of one task, by id. */
export type TaskValues = Readonly<Record<string, unknown>>;

/** New values by id. `undefined` removes a value. */
export type TaskChanges = TaskValues;

/** Whether the panel shows a property of a task. `undefined` defers to the stencil set. */
export type VisibilityRule = (id: string, values: TaskValues) => boolean | undefined;

export const valuesOf = ({ stencil, properties }: AbstractShape): TaskValues =>
  Object.fromEntries(Array.from(stencil.properties.values(), ({ id, key }) => [id, properties.get(key)]));

/** Splits a list of property ids at its spaces. */
export const ids = (list: string): string[] => list.split(" ");

export const emptied = (fields: readonly string[]): TaskChanges =>
  Object.fromEntries(fields.map((id) => [id, ""]));

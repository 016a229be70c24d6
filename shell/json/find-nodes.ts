import { textMatcher } from "#base/names";
import { isContainer, type Path } from "./outline.ts";

/** Nodes visited between two yields. */
const step = 20_000;

/**
 * Paths of the nodes whose name or value holds a text, in the order in which the tree shows them. It yields null
 * now and then, so that a search through a large value can be interrupted.
 */
export function* findNodes(root: object, text: string): Generator<Path | null> {
  const matches = textMatcher(text);
  const holds = (value: unknown) => matches(String(value));
  const path: number[] = [];
  let seen = 0;

  function* search(parent: object): Generator<Path | null> {
    const names = Array.isArray(parent) ? null : Object.keys(parent);
    const length = names ? names.length : (parent as unknown[]).length;
    for (let position = 0; position < length; position++) {
      const name = names?.[position];
      const value =
        name === undefined ? (parent as unknown[])[position] : (parent as Record<string, unknown>)[name];
      path.push(position);
      if ((name !== undefined && holds(name)) || (!isContainer(value) && holds(value))) yield [...path];
      if (++seen % step === 0) yield null;
      if (isContainer(value)) yield* search(value);
      path.pop();
    }
  }

  yield* search(root);
}

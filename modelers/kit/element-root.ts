import { ignoreComposingKeys } from "#base/keys";

/** Where an element draws itself. */
export function attachRoot(element: HTMLElement): ShadowRoot {
  ignoreComposingKeys(element);
  return element.attachShadow({ mode: "open" });
}

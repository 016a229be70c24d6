/*
 * Mounts the real modeler in a browser page and checks where the focus lands and that focusing
 * alone reports no change.
 */
import { expect, test } from "vitest";
import { getDefaultDecisionModel } from "#modelers/decision";
import { decisionEditor } from "./modelers.ts";

test("a new table opens with the focus on its first field, and is unchanged", async () => {
  const place = document.body.appendChild(document.createElement("div"));
  const end = new AbortController();
  const changes: boolean[] = [];
  const { element } = await decisionEditor.mount(
    place,
    { ...getDefaultDecisionModel() },
    {
      onChange: (isChanged) => changes.push(isChanged),
      deploy: async () => {},
      signal: end.signal,
    },
  );
  const field = element.shadowRoot?.activeElement;
  // Without a focused field that has an id, the expression can't equal the label, so the test
  // fails.
  expect(field?.id && element.shadowRoot?.querySelector(`label[for="${field.id}"]`)?.textContent).toBe(
    "Namespace",
  );
  // Leaving a field commits its text, which mustn't count as a change when nothing was typed.
  (field as HTMLElement).blur();
  expect(changes).toEqual([]);
  end.abort();
  place.remove();
});

/** The page of the benchmark: one drop-down of 10,000 options on the real item manager. */
import "../define.ts";
import type { TypeAhead } from "../options/index.ts";
import { createSampleForm, field } from "../sample/sample-form.ts";

const rounds = 9;
/**
 * Values run from v0 to v9999 and texts from "Item 0" to "Item 9999". The check for a match below
 * relies on v9 having the text "Item 9".
 */
const qvOptions = Array.from({ length: 10_000 }, (_, index) => ({
  value: `v${index}`,
  text: `Item ${index}`,
}));

/**
 * A timeout's callback runs as a new task, after the promise callbacks already queued, so work
 * that the action started through promises gets its turn first.
 */
const nextTask = () => new Promise((resolve) => setTimeout(resolve));

/** Includes the request for fresh options, their arrival, and the layout. */
async function time(action: () => void): Promise<number> {
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  action();
  await nextTask();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

async function measureList(type: string): Promise<Record<string, number | undefined>> {
  const { root } = await createSampleForm({
    schema: {
      type: "object",
      properties: { item: { type: type === "multi-select" ? "array" : "string", qvOptions } },
    },
    controls: [field(type, "item", "Item")],
  });
  root.style.height = "600px";
  document.body.append(root);
  await nextTask();
  const control = root.getComponentModel("item") as TypeAhead;
  await control.loaded;
  const input = control.input as HTMLInputElement;
  // A select box is given one key event for each of the six characters of "item 9". The other
  // types get the text "9" at once and a single input event.
  const enterText = () =>
    type === "select-box"
      ? [..."item 9"].map((key) => input.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })))
      : Object.assign(input, { value: "9" }).dispatchEvent(new Event("input"));

  const opening: number[] = [];
  const filtering: number[] = [];
  for (let round = 0; round < rounds; round++) {
    opening.push(await time(() => input.click()));
    filtering.push(await time(enterText));
    // Both ways of entering text must leave v9 in the list. Without this check, a filter that did
    // nothing would count as a fast one.
    if (!control.find("[data-option-value=v9]")) throw new Error(`The ${type} doesn't show the match.`);
    control.openDrop();
  }
  root.remove();
  // The comparator sorts by number, where the default would compare as text. Of nine times, index
  // 9 >> 1 = 4 is the middle one.
  const median = (times: number[]) => times.sort((a, b) => a - b)[rounds >> 1];
  return { opening: median(opening), filtering: median(filtering) };
}

Object.assign(window, { measureList });

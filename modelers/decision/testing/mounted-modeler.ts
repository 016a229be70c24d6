/*
 * Mounts a decision-modeler in the test page and gives tests short ways to reach into it.
 * mountModeler returns the element, its recorded changes and lookups in its shadow root, while the
 * other helpers use page-wide locators by role. The cleanup is registered with the running test,
 * so mountModeler has to be called inside one.
 */
import { onTestFinished } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DecisionChange } from "../changes.ts";
import type { DecisionModelerConfig } from "../configuration.ts";
import type { DecisionTableJson } from "../model/decision-table-json.ts";
import { cellsOf } from "./tables.ts";
import "../define.ts";

interface Inputs {
  readonly decisionModel?: DecisionTableJson;
  readonly configuration?: DecisionModelerConfig;
  readonly render?: unknown;
}

/** Attaches a modeler for one test, and records the changes that reach the document. */
export async function mountModeler(inputs: Inputs = {}) {
  await page.viewport(1400, 800);
  const element = Object.assign(document.createElement("decision-modeler"), inputs);
  element.style.height = "700px";
  const changes: DecisionChange[] = [];
  // Events from inside the shadow root appear at the document with the host as their target, so
  // this comparison keeps out change events of other elements.
  const record = (event: Event) =>
    event instanceof CustomEvent && event.target === element && changes.push(event.detail);
  document.addEventListener("change", record);
  document.body.append(element);
  onTestFinished(() => {
    document.removeEventListener("change", record);
    element.remove();
  });
  // Gives microtasks queued by attaching the element a turn before the test looks at it.
  await Promise.resolve();
  const find = (selector: string) => {
    // Queries afresh on each call, so elements replaced by a later render are found.
    const found = element.shadowRoot?.querySelector<HTMLElement>(selector);
    if (!found) throw new Error(`Nothing matches ${selector}.`);
    return found;
  };
  return {
    element,
    changes,
    find,
    /** Column -1 is the rule's number, row -2 the column's header. */
    cell: (row: number, col: number) => find(`[data-row="${row}"][data-col="${col}"]`),
    cells: () => cellsOf(element.decisionModel),
    focused: () => element.shadowRoot?.activeElement,
  };
}

export const press = (name: string): Promise<void> =>
  userEvent.click(page.getByRole("button", { name, exact: true }));

/** The entries of the open menu. */
export const menuEntries = (): (string | null)[] =>
  page
    .getByRole("menuitem")
    .elements()
    .map((entry) => entry.textContent);

export const choose = (name: string): Promise<void> => userEvent.click(page.getByRole("menuitem", { name }));

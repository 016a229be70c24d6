/*
 * Mounts a designer in a real browser page for tests of gestures, and types keys into it.
 * mountCanvas shows a form through mountDesigner, waits for the palette to fill, and adds lookups
 * to what that returns: points to aim the mouse at, and the selection and places to check
 * afterwards. The lookups read the live state at the time of the call, so a test can gesture, wait
 * and ask again.
 */
import { expect } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DesignControl } from "#forms/definition";
import { buildForm } from "./forms.ts";
import { findAllDeep, findDeep, mountDesigner, settle } from "./mount-designer.ts";
import { centerOf, type Point } from "./mouse.ts";

export async function type(keys: string): Promise<void> {
  await userEvent.keyboard(keys);
  await settle();
}

/** A designer that fits its window, and what tests of gestures ask of it. */
export async function mountCanvas(form = buildForm(), settings?: Parameters<typeof mountDesigner>[1]) {
  // The designer takes 1200 by 700 pixels, so the window has to be larger for points near its
  // edges to be reachable.
  await page.viewport(1240, 720);
  const mounted = await mountDesigner(form, settings);
  const { designer, context } = mounted;
  const { itemManagerHelper: helper, componentRegister: register } = context;
  const element = (id: string) => register.getComponentModelById(id) as HTMLElement;
  const entries = (section: string) =>
    findAllDeep(findDeep(designer, `.kzrd-toolbox-control-container#${section}`), ".kzr-list-item");
  await expect.poll(() => entries("components").length).toBeGreaterThan(0);

  return {
    ...mounted,
    helper,
    element,
    entries,
    at: (id: string) => centerOf(element(id)),
    selectedIds: () => register.selectedIds,
    selected: () => register.selectedIds.map((id) => helper.getConfig(id) as DesignControl),
    /** "row,column", then "+columns×rows" for a control larger than one cell. */
    place(id = register.selectedIds[0] ?? ""): string {
      // The end fields count as spans: row 2, column 1, column end 3 and row end 1 give "2,1+3×1".
      const area = helper.getConfig(id)?.runtime.gridChild;
      const size = `+${area?.gridColumnEnd}×${area?.gridRowEnd}`;
      return `${area?.gridRowStart},${area?.gridColumnStart}${size === "+1×1" ? "" : size}`;
    },
    /** A point in a cell of the form's grid. The row must be on offer. */
    cell(row: number, column: number): Point {
      // Numbers count from 1, the matches from 0. The column's target supplies x and the row's y.
      const track = (kind: string, number: number) =>
        centerOf(
          element("grid").shadowRoot?.querySelectorAll(`.kzrd-grid-drop-target-${kind}`)[
            number - 1
          ] as Element,
        );
      return { x: track("column", column).x, y: track("row", row).y };
    },
    /** The palette's entry, scrolled into view. */
    entry(text: string, section = "components"): HTMLElement {
      const entry = entries(section).find(({ textContent }) => textContent === text);
      if (!entry) throw new Error(`The palette has no ${text}`);
      entry.scrollIntoView({ block: "nearest" });
      return entry;
    },
  };
}

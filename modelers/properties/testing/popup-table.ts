import { expect, test } from "vitest";
import type { ModelerConfig } from "#modelers/frame";
import {
  dialog,
  field,
  find,
  modeler,
  ofProcess,
  ofShape,
  open,
  openPopup,
  press,
  select,
  selectRow,
  shape,
  undo,
} from "./modeler-page.ts";

interface PopupCase {
  /** The stencil of the shape that has the property. The process has it if there is none. */
  readonly stencil?: string;
  /** The property's id, as in the model JSON. */
  readonly property: string;
  readonly stored: unknown;
  /** Other properties of the same shape, such as those that make this one visible. */
  readonly others?: Record<string, unknown>;
  readonly config?: Partial<ModelerConfig>;
  /** The text in the panel. */
  readonly summary: string;
  /** Texts, or values of inputs, that the opened popup shows. */
  readonly shows: readonly string[];
  /** A cell's text, for a popup that saves only with a row selected. */
  readonly selectedRow?: string;
  /** Makes a valid change in the open popup. */
  edit(): Promise<unknown>;
  /** The value after `edit` and "Save". */
  readonly edited: unknown;
}

/** Tests what holds for every popup editor. The file must call `mountModelerForEachTest`. */
export function testPopups(cases: readonly PopupCase[]): void {
  test.for(cases)(
    "$property: shows its value, and changes it only on saving an edit, in one undo step",
    { timeout: 60_000 },
    async ({ stencil, property, stored, others, config, summary, shows, selectedRow, edit, edited }) => {
      const properties = { ...others, [property]: stored };
      await open(
        stencil ? { childShapes: [shape("subject", stencil, 100, properties)] } : { properties },
        config,
      );
      const model = () => JSON.stringify(modeler.processModelJSON);
      const before = model();
      if (stencil) await select("subject");

      await openPopup(property);
      expect(field(property, "button").textContent).toBe(summary);
      for (const text of shows) await expect.poll(shownText).toContain(text);
      if (selectedRow) await selectRow(selectedRow);
      await close("Save");
      expect(model(), "after saving without an edit").toBe(before);

      await openPopup(property);
      await edit();
      await close("Cancel");
      expect(model(), "after cancelling").toBe(before);

      await openPopup(property);
      await edit();
      await close("Save");
      expect(stencil ? ofShape("subject")[property] : ofProcess(property)).toEqual(edited);
      undo();
      expect(model(), "after one undo").toBe(before);
    },
  );
}

async function close(button: string): Promise<void> {
  await press(button);
  await expect.element(dialog).not.toBeInTheDocument();
}

function shownText(): string {
  const popup = find("dialog");
  const inputs = popup?.querySelectorAll<HTMLInputElement>("input, textarea, select") ?? [];
  return [popup?.textContent, ...[...inputs].map(({ value }) => value)].join("\n");
}

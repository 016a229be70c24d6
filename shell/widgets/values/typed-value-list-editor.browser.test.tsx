/*
 * Runs the list editor in a real browser, where date inputs have focus, validity and partial
 * typing. A small stateful parent feeds each change back as new props, since the editor doesn't
 * hold the values itself.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { formatDay } from "#base/date";
import { render } from "../testing/render.tsx";
import { newTypedValue, type TypedValue } from "./typed-value.ts";
import { TypedValueListEditor } from "./typed-value-list-editor.tsx";

function Days({ onChange }: { onChange?(values: readonly TypedValue[]): void }) {
  // Both entries are dates without a value, told apart by name so that their fields get distinct
  // labels.
  const [values, setValues] = useState(() =>
    ["begin", "end"].map((name) => ({ ...newTypedValue("date"), name })),
  );
  const change = (next: TypedValue[]) => {
    setValues(next);
    onChange?.(next);
  };
  return <TypedValueListEditor inputFields={values} setInputFields={change} canEdit canRemove />;
}

test("a half-typed date goes with its row", async () => {
  render(<Days />);
  const value = (name: string) => page.getByLabelText(`Value of ${name}`);
  const isPartial = (name: string) => (value(name).element() as HTMLInputElement).validity.customError;
  await value("begin").click();
  await userEvent.keyboard("12");
  // Two digits are no full date, so the field reports a custom validity error while the entry's
  // value is still empty.
  expect(isPartial("begin")).toBe(true);
  await page.getByRole("button", { name: "Remove begin" }).click();
  await expect.element(value("begin")).not.toBeInTheDocument();
  // "end" has now moved from position 1 to 0. With keys made from positions it would inherit the
  // input of "begin", half-typed text included.
  expect(isPartial("end")).toBe(false);
});

test("a day without a time stays that day in every time zone", async () => {
  const change = vi.fn();
  render(<Days onChange={change} />);
  const begin = page.getByLabelText("Value of begin");
  await begin.fill("2027-01-15");
  // Leaves the field, so that the typed day is committed before the check.
  await userEvent.tab();
  expect(change).toHaveBeenLastCalledWith([
    expect.objectContaining({ value: "2027-01-15T00:00:00.000Z" }),
    expect.anything(),
  ]);
  await expect.element(begin).toHaveValue(formatDay("2027-01-15"));
  // Its calendar begins there, too.
  expect(document.querySelector<HTMLInputElement>(".picker")?.value).toBe("2027-01-15");
});

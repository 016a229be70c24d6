import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "../testing/render.tsx";
import { newTypedValue } from "./typed-value.ts";
import { TypedValueListEditor } from "./typed-value-list-editor.tsx";

function Days() {
  const [values, setValues] = useState(() =>
    ["begin", "end"].map((name) => ({ ...newTypedValue("date"), name })),
  );
  return <TypedValueListEditor inputFields={values} setInputFields={setValues} canEdit canRemove />;
}

test("a half-typed date goes with its row", async () => {
  render(<Days />);
  const value = (name: string) => page.getByLabelText(`Value of ${name}`);
  const isPartial = (name: string) => (value(name).element() as HTMLInputElement).validity.customError;
  await value("begin").click();
  await userEvent.keyboard("12");
  expect(isPartial("begin")).toBe(true);
  await page.getByRole("button", { name: "Remove begin" }).click();
  await expect.element(value("begin")).not.toBeInTheDocument();
  expect(isPartial("end")).toBe(false);
});

import { ThemeProvider } from "@mui/material";
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { theme } from "#shell/theme";
import { Choice } from "./choice.tsx";
import { StackedField } from "./stacked-field.tsx";

const choices = Array.from({ length: 3000 }, (_, index) => ({ val: `t${index}`, label: `Type ${index}` }));

function Example(field: { id?: string }) {
  const [value, setValue] = useState("t1500");
  return <Choice {...field} choices={choices} value={value} onChange={setValue} />;
}

test("thousands of choices are offered at once, and one is chosen by its name", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <ThemeProvider theme={theme}>
      <StackedField label="Type">{(field) => <Example {...field} />}</StackedField>
    </ThemeProvider>,
  );
  const field = page.getByLabelText("Type", { exact: true });
  await expect.element(field).toHaveValue("t1500");
  await userEvent.selectOptions(field, "t2999");
  await expect.element(field).toHaveValue("t2999");
  root.unmount();
});

test("the keys choose in an open menu, also when the form is rendered anew", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  const chosen: string[] = [];
  const show = (value: string) =>
    root.render(
      <ThemeProvider theme={theme}>
        <Choice
          aria-label="Type"
          value={value}
          choices={choices.slice(0, 3)}
          onChange={(type) => chosen.push(type)}
        />
      </ThemeProvider>,
    );
  show("t0");
  await page.getByRole("combobox", { name: "Type" }).click();
  show("t1");
  await expect.element(page.getByRole("option", { name: "Type 1" })).toHaveAttribute("aria-selected", "true");
  await userEvent.keyboard("{End}{Enter}");
  expect(chosen).toEqual(["t2"]);
  await page.getByRole("combobox", { name: "Type" }).click();
  await userEvent.keyboard("type 0{Enter}");
  expect(chosen).toEqual(["t2", "t0"]);
  root.unmount();
});

test("choices that come late leave the focus where the user has it", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  const show = (count: number) =>
    root.render(
      <ThemeProvider theme={theme}>
        <Choice
          autoFocus
          aria-label="Type"
          value="t0"
          choices={choices.slice(0, count)}
          onChange={() => {}}
        />
        <input aria-label="Name" />
      </ThemeProvider>,
    );
  const type = page.getByRole("combobox", { name: "Type" });
  const name = page.getByLabelText("Name");
  show(1);
  await expect.element(type).toHaveFocus();
  show(3000);
  await expect.element(page.getByRole("option", { name: "Type 2999" })).toBeInTheDocument();
  await expect.element(type).toHaveFocus();
  await name.click();
  show(1);
  await expect.element(page.getByRole("option", { name: "Type 2999" })).not.toBeInTheDocument();
  await expect.element(name).toHaveFocus();
  root.unmount();
});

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

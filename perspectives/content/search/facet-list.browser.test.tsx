/*
 * Checks in a real browser which values a facet shows and what a click on them reports. Each test
 * mounts its own list through show, unfolds it by its heading and reads the list items.
 */
import { ThemeProvider } from "@mui/material";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { theme } from "#shell/theme";
import { FacetList } from "./facet-list.tsx";

type Props = Partial<Parameters<typeof FacetList>[0]>;

/**
 * Renders the list with one found value and one without results; props override these defaults.
 * The returned mock records the selections.
 */
function show(props: Props) {
  const onSelect = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => root.unmount());
  root.render(
    <ThemeProvider theme={theme}>
      <FacetList name="type" values={{ a: 2, b: 0 }} selected="" onSelect={onSelect} {...props} />
    </ThemeProvider>,
  );
  return onSelect;
}

const values = () =>
  page
    .getByRole("listitem")
    .elements()
    .map((item) => item.textContent);

test("a facet unfolds its values, and keeps the selected one without results", async () => {
  const onSelect = show({ label: "Type", subName: "s", selected: "b" });
  await page.getByRole("button", { name: "Type (b)" }).click();
  expect(values()).toEqual(["a (2)", "b (0)"]);
  await page.getByRole("button", { name: "a (2)" }).click();
  // The mock changes no props, so "b" is still the selected value and clicking it reports "".
  await page.getByRole("button", { name: "b (0)" }).click();
  expect(onSelect.mock.calls).toEqual([
    ["type", "s", "a"],
    ["type", "s", ""],
  ]);
});

test.each([
  ["type", ["a (2)"]],
  ["facet_queries", ["a (2)", "b (0)"]],
])("%s shows %j", async (name, expected) => {
  // No label is given, so the heading button is found by the name.
  show({ name });
  await page.getByRole("button", { name }).click();
  expect(values()).toEqual(expected);
});

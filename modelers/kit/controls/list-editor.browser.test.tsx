import { useState } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { EditedList } from "./edited-list.ts";
import { ListEditor } from "./list-editor.tsx";

const area = document.createElement("div");
const root = createRoot(area);
afterEach(() => {
  root.unmount();
  area.remove();
});

function Fruits() {
  const [list, setList] = useState<EditedList<string>>({ items: ["pear", "fig", "apple"], selected: -1 });
  return (
    <ListEditor
      label="Fruits"
      list={list}
      isReorderable
      columns={[{ title: "Name", render: (name) => name, compare: (a, b) => a.localeCompare(b) }]}
      emptyText="Nothing selected"
      create={() => ""}
      renderDetails={(name, change) => (
        <input aria-label="Details" value={name} onChange={(event) => change(event.target.value)} />
      )}
      onChange={setList}
    />
  );
}

test("reordering, adding and removing work by keyboard and keep the focus", async () => {
  document.body.append(area);
  root.render(<Fruits />);
  await expect.element(page.getByText("Nothing selected")).toBeVisible();
  const rows = () => Array.from(area.querySelectorAll("tbody tr"), (row) => row.textContent).join(" ");
  const focused = () => document.activeElement?.textContent || document.activeElement?.ariaLabel;

  await page.getByRole("row", { name: "pear" }).click();
  await userEvent.keyboard("{Alt>}{ArrowDown}{/Alt}");
  expect([rows(), focused()]).toEqual(["fig pear apple", "pear"]);
  await userEvent.keyboard("{ArrowDown}{Delete}");
  expect([rows(), focused()]).toEqual(["fig pear", "fig"]);

  await page.getByRole("button", { name: "Add" }).click();
  await userEvent.keyboard("date");
  expect([rows(), focused()]).toEqual(["fig pear date", "Details"]);
  await page.getByRole("button", { name: "Name" }).click();
  expect(rows()).toBe("date fig pear");
  await page.getByRole("button", { name: "Move down" }).click();
  expect([rows(), focused()]).toEqual(["fig date pear", "Move down"]);

  await page.getByRole("row", { name: "fig" }).click();
  await userEvent.keyboard("{Delete}{Delete}{Delete}");
  expect([rows(), focused()]).toEqual(["", "Add"]);
});

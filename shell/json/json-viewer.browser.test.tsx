/*
 * Mounts the viewer in a real browser, since which rows are drawn depends on layout, scrolling,
 * focus and selection. Each test renders a value through `show`, acts with mouse, keys or window
 * events, and compares the text of the rows then in the DOM.
 */
import { ThemeProvider } from "@mui/material";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { theme } from "#shell/theme";
import { JsonViewer } from "./json-viewer.tsx";

let host: HTMLDivElement;
let root: Root;

beforeEach(() => {
  host = document.body.appendChild(document.createElement("div"));
  // The fixed height makes the host the scroll container, so that a long list has rows out of
  // view.
  host.style.cssText = "height: 300px; overflow: auto";
  root = createRoot(host);
});
afterEach(() => {
  root.unmount();
  host.remove();
});

const show = async (jsonValue: unknown, displayType?: string) => {
  root.render(
    <ThemeProvider theme={theme}>
      <JsonViewer jsonValue={jsonValue} displayType={displayType} />
    </ThemeProvider>,
  );
  // Rendering finishes later than the call. A second `show` in the same test finds the old text
  // and returns at once, so that test has to poll for the new text itself.
  await expect.poll(() => host.textContent).not.toBe("");
};

const rows = () => [...host.querySelectorAll(".row")].map((row) => row.textContent);

test("opens and folds by mouse and by keys", async () => {
  await show({ total: 2, items: [{ id: 1 }, { id: 2 }] });
  expect(rows()).toEqual([
    "{  2 keys",
    "total: 2",
    "items: [  2 items",
    "{  1 key",
    "id: 1",
    "}",
    "{ … }  1 key",
    "]",
    "}",
  ]);

  await userEvent.click(page.getByText("items:"));
  expect(rows()).toEqual(["{  2 keys", "total: 2", "items: [ … ]  2 items", "}"]);

  // The click left "items" current. Folding dropped its open children, so both elements come back
  // folded, and two steps down reach the second.
  await userEvent.keyboard("{ArrowRight}{ArrowDown}{ArrowDown}{Enter}");
  expect(rows()).toContain("id: 2");
  // The first press folds the second element, the next goes up to "items", and the last folds
  // that.
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}{ArrowLeft}");
  expect(rows()).toEqual(["{  2 keys", "total: 2", "items: [ … ]  2 items", "}"]);
});

test("draws only what can be seen of a long list, which is copied whole", async () => {
  const ids = Array.from({ length: 9_000 }, (_, id) => id);
  await show(ids);
  expect(rows().length).toBeLessThan(200);
  await userEvent.click(page.getByText("7", { exact: true }));
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}");
  const clipboardData = new DataTransfer();
  const copy = new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true });
  page.getByRole("tree").element().dispatchEvent(copy);
  expect(JSON.parse(clipboardData.getData("text/plain"))).toEqual(ids);
  host.scrollTop = host.scrollHeight;
  // The very last row is the closing bracket, so the last number is the one before it.
  await expect.poll(() => rows().at(-2)).toBe("8999");
  expect(rows().length).toBeLessThan(200);
});

test("says so when there is nothing, and keeps line breaks in plain text", async () => {
  await show(0);
  expect(host.textContent).toBe("No JSON loaded");
  await show({ text: "one\ntwo", done: true }, "static");
  await expect.poll(() => host.textContent).toBe('{\n  "text": "one\ntwo",\n  "done": true\n}\n');
});

test("prints long texts and long lists in full", async () => {
  const text = "word ".repeat(200);
  // The string has 1,000 characters, above the default cut of 150. The list would need 505 rows
  // against a first budget of 200, so it starts folded.
  await show({ text, items: Array.from({ length: 500 }, (_, id) => id) });
  expect(host.textContent).not.toContain(text);
  // The viewer renders synchronously inside this event, so the full text can be checked without
  // polling.
  window.dispatchEvent(new Event("beforeprint"));
  expect(host.textContent).toContain(text);
  expect(host.textContent).toContain("499");
  window.dispatchEvent(new Event("afterprint"));
  expect(host.textContent).not.toContain(text);
});

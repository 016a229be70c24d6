import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { focusIfLost } from "#shell/widgets";
import { closeDetails, focusNextRegion, keepFocus } from "./regions.ts";

beforeEach(() => {
  document.body.innerHTML = `
    <nav data-region="rail"><button>Process</button><button aria-current="page">Library</button></nav>
    <div hidden><main data-region="screen"><button>Behind</button></main></div>
    <main data-region="screen">
      <button>New document</button>
      <table><tbody><tr tabindex="-1"><td>Claims</td></tr><tr tabindex="0"><td>Inbox</td></tr></tbody></table>
      <aside data-region="details"><header><button class="close">Close</button></header><input /></aside>
      <section data-region="values"><button>Add</button><table><tr><td><input value="Net" /><input value="Total" aria-current="true" /></td></tr></table></section>
    </main>`;
  document
    .querySelector(".close")
    ?.addEventListener("click", () => document.querySelector("aside")?.remove());
});

const focused = () => document.activeElement?.textContent;

test("F6 goes around the regions in sight, to where the developer was in each", () => {
  const seen = [1, 1, 1, 1, 1, -1].map((step) => {
    focusNextRegion(step as 1 | -1);
    return focused() || getSelection()?.toString();
  });
  expect(seen).toEqual(["Library", "Inbox", "Total", "Close", "Library", "Close"]);
  document.querySelector("table")?.remove();
  focusNextRegion(-1);
  focusNextRegion(-1);
  expect(focused()).toBe("New document");
});

test("Escape closes the details and leads back to the list, but not out of a field", async () => {
  await userEvent.click(document.querySelector("input") as HTMLElement);
  expect(closeDetails()).toBe(false);
  focusNextRegion(1);
  expect(closeDetails()).toBe(true);
  expect(document.querySelector("aside")).toBeNull();
  expect(focused()).toBe("Inbox");
});

test("the focus stays in its region when its element goes away, but not after a press beside all controls or in an editor", async () => {
  const end = new AbortController();
  keepFocus(end.signal);
  await userEvent.click(document.querySelector(".close") as HTMLElement);
  await expect.poll(focused).toBe("Inbox");
  const [button] = [...document.querySelectorAll("button")].filter(
    ({ textContent }) => textContent === "Process",
  );
  button?.focus();
  if (button) button.disabled = true;
  await expect.poll(() => document.activeElement).toBe(document.querySelector("nav"));
  if (button) button.disabled = false;
  focusIfLost(button);
  expect(focused()).toBe("Process");
  await userEvent.click(document.body);
  document.querySelector("table")?.remove();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(document.activeElement).toBe(document.body);

  const editor = document.querySelector("body > main")?.appendChild(document.createElement("div"));
  const tool = editor?.attachShadow({ mode: "open" }).appendChild(document.createElement("button"));
  tool?.focus();
  expect(document.activeElement).toBe(editor);
  tool?.remove();
  editor?.append("changed");
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(document.activeElement).toBe(document.body);
  end.abort();
});

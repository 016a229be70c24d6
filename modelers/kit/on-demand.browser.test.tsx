/*
 * Runs `dialogOnDemand` in a real browser, since focus and the Escape key are part of what it
 * promises. One test lets the first load fail and the next succeed; the other never finishes
 * loading.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { dialogOnDemand } from "./on-demand.tsx";

const Greeting = ({ name }: { readonly name: string; onClose(): void }) => <p>Hello {name}</p>;

function render(load: () => Promise<typeof Greeting>, onClose = () => {}): void {
  const Dialog = dialogOnDemand(load);
  const area = document.body.appendChild(document.createElement("div"));
  const root = createRoot(area);
  // Both must go, or the text and focus of one test would be found by the next.
  onTestFinished(() => {
    root.unmount();
    area.remove();
  });
  root.render(<Dialog name="Anna" onClose={onClose} />);
}

test("a dialog whose code can't be loaded says so, and opens once it can", async () => {
  // Only the first call rejects; a retry falls through to the function that gives `Greeting`.
  const load = vi.fn(async () => Greeting).mockRejectedValueOnce(new Error("Offline"));
  render(load);
  await expect.element(page.getByText(/^The dialog couldn't be loaded.* Offline$/)).toBeVisible();
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("Hello Anna")).toBeVisible();
});

test("a dialog takes the keys before its code is loaded, and Escape calls it off", async () => {
  const close = vi.fn();
  // This promise never settles, so the placeholder dialog stays.
  render(() => new Promise(() => {}), close);
  await expect.poll(() => document.activeElement?.closest("dialog")).toBeTruthy();
  await userEvent.keyboard("{Escape}");
  expect(close).toHaveBeenCalledOnce();
});

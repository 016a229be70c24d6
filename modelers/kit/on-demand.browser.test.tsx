import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { dialogOnDemand } from "./on-demand.tsx";

const Greeting = ({ name }: { readonly name: string; onClose(): void }) => <p>Hello {name}</p>;

test("a dialog whose code can't be loaded says so, and opens once it can", async () => {
  const load = vi.fn(async () => Greeting).mockRejectedValueOnce(new Error("Offline"));
  const Dialog = dialogOnDemand(load);
  const area = document.body.appendChild(document.createElement("div"));
  const root = createRoot(area);
  onTestFinished(() => {
    root.unmount();
    area.remove();
  });
  root.render(<Dialog name="Anna" onClose={() => {}} />);
  await expect.element(page.getByText(/^The dialog couldn't be loaded.* Offline$/)).toBeVisible();
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("Hello Anna")).toBeVisible();
});

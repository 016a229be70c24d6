import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { ModelerWarningBanner } from "./modeler-warning-banner.tsx";
import { OpenedBar } from "./opened/opened-bar.tsx";
import { render } from "./testing/render.tsx";

beforeEach(() => localStorage.clear());

test("a closed banner comes back unless the developer said never", async () => {
  render(<ModelerWarningBanner />);
  await page.getByRole("button", { name: "Close" }).click();
  await expect.poll(() => localStorage.getItem("lib-hideModelerWarning")).toBe("false");
  render(<ModelerWarningBanner />);
  await page.getByLabelText("Never show warning again").click();
  await page.getByRole("button", { name: "Close" }).click();
  await expect.poll(() => localStorage.getItem("lib-hideModelerWarning")).toBe("true");
  render(<ModelerWarningBanner />);
  await expect.element(page.getByRole("note")).not.toBeInTheDocument();
});

test("a closed banner gives the focus to the name of the open model", async () => {
  render(
    <main data-region="screen">
      <OpenedBar listName="Models" name="Claim intake" onClose={() => {}} />
      <ModelerWarningBanner />
    </main>,
  );
  await page.getByRole("button", { name: "Close" }).click();
  await expect.element(page.getByRole("heading", { name: "Claim intake" })).toHaveFocus();
});

import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { ModelerWarningBanner } from "./modeler-warning-banner.tsx";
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

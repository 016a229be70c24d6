import type { Page } from "playwright-core";

export interface Screen {
  /** Name of its picture. */
  name: string;
  /** Leads there from the first screen after signing in. */
  open(page: Page): Promise<void>;
}

export const screens: Screen[] = [
  {
    name: "library",
    open: (page) => page.getByText("Claims").first().waitFor(),
  },
  {
    name: "search",
    async open(page) {
      await page.getByRole("tab", { name: "Search" }).click();
      await page.getByLabel("Value of Name").fill("O'Brien");
      await page.keyboard.press("Enter");
      await page.getByText("Notice of claim O'Brien.pdf").first().waitFor();
    },
  },
  {
    name: "library-details",
    async open(page) {
      await page.getByText("Internal", { exact: true }).dblclick();
      await page.getByText("Audit report.pdf").click();
      await page.getByText("Mime type").waitFor();
    },
  },
  {
    name: "library-renditions",
    async open(page) {
      await page.getByText("Internal", { exact: true }).dblclick();
      await page.getByText("Claims statistics.csv").click();
      await page.getByRole("tab", { name: "Renditions" }).click();
      await page.getByRole("grid", { name: "Renditions" }).getByText("Claims statistics.csv").dblclick();
      await page.getByRole("button", { name: "Show larger" }).click();
      await page.locator("pre").waitFor();
    },
  },
  {
    name: "create-workspace",
    async open(page) {
      await page.getByRole("button", { name: "More than new document" }).click();
      await page.getByRole("menuitem", { name: "New workspace" }).click();
      await page.getByRole("dialog").getByRole("combobox").first().click();
      await page.getByRole("option", { name: /^Audit/ }).click();
      await page.getByText("Yearly audit").waitFor();
    },
  },
  {
    name: "api-drawer",
    async open(page) {
      await page.getByText("Claims").first().waitFor();
      await page.keyboard.press("Control+j");
      await page.getByRole("tree").waitFor();
    },
  },
  {
    name: "api-drawer-whole",
    async open(page) {
      await page.getByText("Claims").first().waitFor();
      await page.keyboard.press("Control+j");
      for (const name of ["Whole screen", "Settings", "Export"])
        await page.getByRole("button", { name, exact: true }).click();
    },
  },
];

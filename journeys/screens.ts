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
];

import type { Page } from "playwright-core";

/** Opens the migration tool with a folder as its source, given by its path from the root. */
export async function chooseSource(page: Page, ...path: string[]): Promise<void> {
  await page.getByRole("tab", { name: "Migration" }).click();
  await page.getByRole("button", { name: "Select folder" }).click();
  for (const [depth, name] of path.entries()) {
    const row = page.getByRole("dialog").getByRole("grid").getByText(name, { exact: true });
    await (depth < path.length - 1 ? row.dblclick() : row.click());
  }
  await page.getByRole("button", { name: "Select", exact: true }).click();
}

/** Makes the root of the sandbox's second subscription the destination. */
export async function connectDestination(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Connect$|^Destination: / }).click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("Tenant ID").fill("nordwind-test");
  await dialog.getByLabel("Client ID").fill("claims-service");
  await dialog.getByLabel("Client secret").fill("claims-service-secret");
  await dialog.getByRole("button", { name: "Connect" }).click();
  await dialog.waitFor({ state: "detached" });
  await page.getByLabel("Destination folder", { exact: true }).fill("subscription-root");
}

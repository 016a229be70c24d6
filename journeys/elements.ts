import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";

export const elementsAddress = "http://elements.test";

/** Answers a page's requests to `elementsAddress` from `build/elements`, as a static file server with CORS would. */
export async function serveElements(page: Page): Promise<void> {
  await page.route(`${elementsAddress}/**`, (route) => {
    const path = join("build/elements", new URL(route.request().url()).pathname);
    const headers = { "access-control-allow-origin": "*" };
    return route.fulfill(existsSync(path) ? { path, headers } : { status: 404, headers });
  });
}

/*
 * Checks which token, if any, reaches a host that isn't configured. Two local servers play the
 * foreign hosts: one records the calls it gets in `calls`, the other redirects to it. The test
 * plants the foreign address in one place after another, in a stored rendition and in rewritten
 * answers of the platform, and uses the app as a user would. After each step `expectCalls`
 * compares the recorded calls with the list in `expected`, which grows from step to step, so an
 * unwanted call also shows up in later steps.
 */
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { type RunningApp, requestToken, startApp } from "./running-app.ts";
import { openAutomation } from "./screens.ts";

let app: RunningApp;
/** Hosts that nobody has configured. The second one redirects to the first, in the place of a service. */
let foreign: string;
let redirecting: string;
/** The addresses that were called at the foreign host, with the token if there was one. */
const calls: string[] = [];

/**
 * Port 0 lets the system choose a free port. The result has no scheme, because the address is also
 * used behind an "@" below.
 */
async function listen(listener: RequestListener): Promise<string> {
  const server = createServer(listener).listen(0, "127.0.0.1");
  await new Promise((resolve) => server.on("listening", resolve));
  return `127.0.0.1:${(server.address() as AddressInfo).port}`;
}

beforeAll(async () => {
  // The headers of the answer allow the caller's origin, credentials and the authorization header.
  // Without them the browser would itself hold back a call with a token, and the test would pass
  // without showing anything about the app.
  foreign = await listen(({ method, url, headers }, response) => {
    const { authorization = "", origin = "*" } = headers;
    const [token = ""] = authorization.match(/Bearer.*/) ?? [];
    // The browser's preflight requests are left out, since they don't carry the token. A call is
    // noted as its path, followed by the token if it had one: "/step" or "/step Bearer abc".
    if (method !== "OPTIONS") calls.push(`${url} ${token}`.trim());
    response.writeHead(200, {
      "access-control-allow-origin": origin,
      "access-control-allow-credentials": "true",
      "access-control-allow-headers": "authorization,x-view-request-id",
    });
    response.end('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 595 842"/>');
  });
  // The status 307 keeps the method of the request, and the path "/redirected" tells these calls
  // from direct ones.
  redirecting = await listen((_, response) =>
    response.writeHead(307, { location: `http://${foreign}/redirected` }).end(),
  );
  app = await startApp();
});
afterAll(() => app.stop());

const name = "Workshop agreement version 1.pdf";

/** Adds a viewer rendition to the document whose record leads to the foreign host. */
async function storeForgedRendition(): Promise<void> {
  const authorization = `Bearer ${await requestToken(app)}`;
  async function call(path: string, body?: FormData | string): Promise<JsonRecord> {
    const headers = new Headers({ authorization });
    // For a form, `fetch` sets the content type itself, with the boundary of its parts. Setting
    // one here would make the form unreadable.
    if (typeof body === "string") headers.set("content-type", "application/json");
    const answer = await fetch(app.sandbox + path, { method: body ? "POST" : "GET", headers, body });
    return readRecord(await answer.json());
  }
  // Takes the id of the first entry in the embedded list under the given key, so both queries have
  // to find the wanted record first.
  const first = async (path: string, key: string) =>
    readText(readRecord(readList(readRecord((await call(path))._embedded)[key])[0]).id);
  const id = await first(`/cms/instances/file/cms_file?filter=name eq '${name}'`, "collection");
  const publications = "/publication/api/v1/publications";
  const published = await first(`${publications}?contains(tags,objectId=${id})`, "p:get_publications");
  const record = await call(`${publications}/${published}?embed=page_links`);
  const form = new FormData();
  // The stored file is the document's real publication record with its page links changed, so it
  // differs from a proper rendition in nothing but the host.
  form.append("file", new Blob([forge(JSON.stringify(record), "rendition")]), "viewer.json");
  const stored = await call("/v2/tenant/nordwind-dev/content", form);
  const blob_id = readRecord(readList(stored.entries)[0]).id;
  const rendition = { name: "viewer", blob_id, rendition_type: "viewer_rendition" };
  const added = await call(`/cms/instances/file/cms_file/${id}/contents`, JSON.stringify(rendition));
  // If the rendition weren't stored as asked, the viewer would have no forged links to follow and
  // the first check would pass for the wrong reason.
  expect(added).toMatchObject(rendition);
}

/**
 * Replaces each quoted link that ends in a name and `/{page}`. One ending in `/pages/{page}`
 * becomes `/rendition/pages` at the foreign host when `by` is "rendition". The host is read at the
 * call, so `forge` may run only after the servers have started.
 */
const forge = (record: string, by: string) =>
  record.replace(/"http[^"]*\/(\w+)\/\{page\}"/g, `"http://${foreign}/${by}/$1"`);

/** Changes what the platform answers to the calls whose address matches. */
const rewrite = (page: Page, call: RegExp, change: (body: string) => string) =>
  page.route("**/proxy", async (route) => {
    // The requests go to one proxy path, and the header names the real address, so the pattern is
    // tested against the header. `fallback` hands other calls to the handlers registered earlier.
    if (!call.test(route.request().headers().qvproxyurl ?? "")) return route.fallback();
    const response = await route.fetch();
    await route.fulfill({ response, body: change(await response.text()) });
  });

const expected: string[] = [];

/**
 * Waits until the foreign host was called for these too, and for nothing else. Calls of an earlier step may still come.
 * A call with a token would end in it.
 */
async function expectCalls(...paths: string[]): Promise<void> {
  expected.push(...paths);
  // The set counts repeated calls of one path once, and sorting makes their order irrelevant.
  await expect.poll(() => [...new Set(calls)].sort(), { timeout: 20_000 }).toEqual(expected.toSorted());
}

test("no rendition, publication, link, redirect or automation takes the token to a foreign host", {
  timeout: 120_000,
}, async () => {
  await storeForgedRendition();
  const page = await app.signIn();
  const button = (label: string) => page.getByRole("button", { name: label, exact: true }).last();
  const document = page.getByRole("gridcell", { name }).first();
  await page.getByText("Contracts", { exact: true }).dblclick();
  await document.dblclick();
  // The check after this line expects no call at all, which is also true before the viewer has
  // done anything. The visible text shows that the document was loaded first.
  await page.locator(".qv-ny-text-layer span", { hasText: "Autohaus" }).first().waitFor();
  await expectCalls();
  await button("Back to Library").click();
  await rewrite(page, /embed=page_links/, (body) => forge(body, "publication"));
  await document.dblclick();
  await expectCalls("/publication/pages", "/publication/text", "/publication/thumbnails");
  await button("Back to Library").click();

  const download = async () => {
    await document.click({ button: "right" });
    await page.getByRole("menuitem", { name: "Download" }).click();
  };
  // Playwright asks the handler registered last first. This one changes just the addresses that
  // end in "/stream", so the links "/absolute" and "/relative" below aren't sent to the
  // redirecting host.
  await page.route("**/proxy", (route) => {
    const headers = route.request().headers();
    if (!headers.qvproxyurl?.endsWith("/stream")) return route.fallback();
    return route.continue({ headers: { ...headers, qvproxyurl: `http://${redirecting}` } });
  });
  await download();
  await expectCalls("/redirected");
  // The second link works by being joined to a base address. Behind a scheme and a host, the "@"
  // turns that host into user information, and the foreign host becomes the one that is called.
  for (const link of [`http://${foreign}/absolute`, `@${foreign}/relative`]) {
    // The second round adds another handler, which runs before the first. It fetches the
    // platform's own answer, so it still finds the links that end in "/stream".
    await rewrite(page, /\/items\?|\/instances\//, (body) =>
      body.replace(/"http[^"]*\/stream"/g, `"${link}"`),
    );
    await button("Reload").click();
    // The rows must come from the reloaded list, or the download would use the link from before
    // the change.
    await page.locator("[aria-busy=false]").getByRole("gridcell", { name }).first().waitFor();
    await download();
    // A recorded call with a token ends in that token, so it isn't a suffix of the link and
    // wouldn't count here.
    await expect.poll(() => calls.some((path) => link.endsWith(path)), { timeout: 20_000 }).toBe(true);
  }
  await expectCalls("/absolute", "/relative");
  await page.unrouteAll();

  await button("Up").click();
  await rewrite(page, /fromStream/, (body) =>
    body.replace(/"http[^"]*\/stream"/g, `"http://${foreign}/step"`),
  );
  await openAutomation(page, "Towing invoice Nordring 55140.pdf");
  for (const file of ["currentId", "0.css.blobId"]) {
    await button("Add step").click();
    await page.getByRole("combobox", { name: "Action" }).click();
    await page.getByRole("option", { name: "Upload to storage" }).click();
    // The escaped dollar sign stays in the text: for "currentId" the field gets `${currentId}`, an
    // expression for the automation to resolve.
    await page.getByRole("combobox", { name: "Value of file" }).fill(`\${${file}}`);
  }
  await button("Run").click();
  // Both steps lead to the same path, which the set counts once.
  await expectCalls("/step");
});

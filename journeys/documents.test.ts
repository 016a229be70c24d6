/*
 * Checks work with documents from both ends: the browser uploads, edits, locks and assigns access
 * lists, while ask and find talk to the sandbox directly to prepare data and to read what was
 * really stored. Every test signs in on a page of its own, but they share one app, so locks,
 * objects and access lists made by one test are still there for the next. The token for direct
 * calls is requested once, after the app has started.
 */
import { randomBytes } from "node:crypto";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, requestToken, startApp } from "./running-app.ts";

let app: RunningApp;
let token: string;
/**
 * Made while the file loads, before the app starts, and removed with its content after the app has
 * stopped.
 */
const folder = mkdtempSync(join(tmpdir(), "lumetry-documents-"));

beforeAll(async () => {
  app = await startApp();
  token = await requestToken(app);
});
afterAll(async () => {
  await app.stop();
  rmSync(folder, { recursive: true });
});

/** Calls the sandbox directly, bypassing the app. */
async function ask(path: string, data?: object): Promise<Response> {
  return fetch(app.sandbox + path, {
    method: data ? "POST" : "GET",
    headers: { authorization: `Bearer ${token}`, ...(data && { "content-type": "application/json" }) },
    body: data && JSON.stringify(data),
  });
}

/**
 * The filter goes into the query as it is. Spaces are encoded by fetch, but an "&" or "#" in it
 * would cut the filter short.
 */
const find = async (type: string, filter: string) =>
  (await (await ask(`/cms/instances/${type}?items-per-page=1000&filter=${filter}`)).json())._embedded
    .collection;

const dialog = (page: Page) => page.getByRole("dialog");
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

test("an upload whose connection breaks goes on where it stopped, and makes its object only then", async () => {
  const page = await app.signIn();
  await page.getByText("Internal", { exact: true }).dblclick();
  await page.getByText("Claims statistics.csv").waitFor();
  // Random bytes hardly repeat, so parts that were swapped, lost or sent twice would show in the
  // final comparison.
  const content = randomBytes(22_000_000);
  const file = join(folder, "recording.bin");
  writeFileSync(file, content);
  const arrived: string[] = [];
  page.on("response", (response) => {
    // An address without a part number gives no match, and the empty array then leaves "part"
    // undefined. Refused parts aren't counted, because only status 201 is.
    const [, part] = /\/parts\/(\d+)\//.exec(response.request().headers().qvproxyurl ?? "") ?? [];
    if (part && response.status() === 201) arrived.push(part);
  });
  // Has to be set before the upload starts, or the parts would pass without a fault.
  await ask("/sandbox/faults", { method: "PUT", path: "/v3/files", status: 502, body: {}, times: 2 });

  await button(page, "New document").click();
  await dialog(page).locator("input[type=file]").setInputFiles(file);
  await button(page, "Create").click();
  await page.getByText("recording.bin isn't uploaded yet.").waitFor();
  expect(await find("file/cms_file", "name eq 'recording.bin'")).toEqual([]);

  await button(page, "Try again").click();
  await page.getByText("Created recording.bin.").waitFor();
  // Parts may arrive in any order, hence the sorting. A part sent again after it had been accepted
  // would appear twice and fail the check, which proves that "Try again" didn't start over.
  expect(arrived.sort()).toEqual(["0", "1", "2", "3", "4"]);
  const [object] = await find("file/cms_file", "name eq 'recording.bin'");
  // Only the path of the link is kept, because ask puts the sandbox's address in front.
  const stored = await ask(new URL(object._links["urn:quennel:linkrel:download-media"].href).pathname);
  expect(content.equals(Buffer.from(await stored.arrayBuffer()))).toBe(true);
});

test("values of every data type are edited, saved and read back as they were entered", async () => {
  const page = await app.signIn();
  // Both come from the browser, whose language and time zone can differ from those of the test
  // process. A date text without an offset is local time: at two hours ahead of UTC, 10:30 becomes
  // 08:30Z.
  const [locale, time] = await page.evaluate(() => [
    navigator.language,
    new Date("2025-06-11T10:30").toISOString(),
  ]);
  // Under a German locale, 82140 is typed as "82.140" and 5120.5 as "5.120,5".
  const local = (value: number | bigint) => value.toLocaleString(locale);
  // Decimal and bigint are expected as texts. As a number, 9223372036854775807 would be rounded to
  // 9223372036854775808.
  const typed: [type: string, typed: string, stored: unknown][] = [
    ["string", 'O\'Brien "__"', 'O\'Brien "__"'],
    ["integer", local(82140), 82140],
    ["id", "dev-07", "dev-07"],
    ["double", "1e-7", 1e-7],
    ["decimal", "1234567890123456.25", "1234567890123456.25"],
    ["currency", local(5120.5), 5120.5],
    ["numeric", "-0.5", -0.5],
    ["bigint", "9223372036854775807", "9223372036854775807"],
    ["localdate", "2025-07-31", "2025-07-31"],
    ["date", "2025-06-11T10:30", time],
    ["user", "s.haddad@nw.example", { id: "s.haddad", email: "s.haddad@nw.example", service_account: false }],
  ];
  // Boolean is added apart from the list because it is clicked and not filled in. With the eleven
  // typed values it makes the twelve changes awaited below.
  const attributes = [...typed.map(([type]) => type), "boolean"].map((type) => ({
    name: `a__${type}`,
    display_name: `A ${type}`,
    data_type: type,
  }));
  const names = { name: "everything", display_name: "Everything", namespace: "nordwind" };
  // The type must exist before an instance of it can be made, and the page is reloaded afterwards
  // to show the new object.
  await ask("/cms/type-definitions/object", { ...names, attributes });
  await ask("/cms/instances/object/nw_everything", { name: "Everything" });

  await page.reload();
  await page.getByText("Everything", { exact: true }).click();
  await button(page, "Edit").click();
  // Matches the beginning only, so a label may go on after the type. This stays unambiguous as
  // long as no type's name begins with another's.
  const field = (type: string) => page.getByLabel(new RegExp(`^A ${type}`));
  await field("boolean").click();
  for (const [type, text] of typed) await field(type).fill(text);
  await page.keyboard.press("ControlOrMeta+s");
  // The note goes away once the changes are saved. Reloading earlier could cut the request off.
  await page.getByText("12 changes").waitFor({ state: "detached" });
  await page.reload();
  await page.getByText("Everything", { exact: true }).click();
  await page.getByText(local(9223372036854775807n)).waitFor();

  const answer = await ask("/cms/instances/object/nw_everything");
  // Numbers that JavaScript can't hold are compared as texts.
  const text = (await answer.text()).replace(/:(\d{16,}(?:\.\d+)?)/g, ':"$1"');
  const [object] = JSON.parse(text)._embedded.collection;
  const stored = Object.fromEntries(typed.map(([type, , value]) => [`a__${type}`, value]));
  // Compares the whole set of properties, so an extra one fails as well as a wrong one.
  expect(object.properties).toEqual({ ...stored, a__boolean: true });
});

test("who locked a file stands in its properties, and nobody else can change it", async () => {
  const open = async (person: string) => {
    const page = await app.signIn(person);
    await page.getByText("Internal", { exact: true }).dblclick();
    await page.getByText("Audit report.pdf").click();
    return page;
  };
  const page = await open("Miriam Keller");
  await button(page, "Lock").click();
  await page.getByText("Locked by:").waitFor();

  const other = await open("Amara Okafor");
  // isDisabled looks just once, so the lock has to be on display before the button is asked.
  await other.getByText("Locked by:").waitFor();
  expect(await button(other, "Edit").isDisabled()).toBe(true);
  // Without force, Playwright would wait for the button itself to receive the pointer, which a
  // disabled one may never do.
  await button(other, "Edit").hover({ force: true });
  await other.getByText("locked by m.keller@nw.example").waitFor();
});

test("a folder's new access list reaches all that lies in it", async () => {
  const page = await app.signIn();
  // One click selects the folder, whereas the double click in other tests opens it.
  await page.getByText("Internal", { exact: true }).click();
  await button(page, "Assign ACL").click();
  await dialog(page).getByRole("combobox").click();
  await page.getByRole("option", { name: "Legal only" }).click();
  await page.getByLabel("Include contents").click();
  await page.getByLabel("Run in the background").click();
  await button(page, "Assign").click();
  await page.getByText(/^Job ID: /).waitFor();
  const [folder] = await find("folder/cms_folder", "name eq 'Internal'");
  const children = await find("any/cms_any", `IN_TREE('${folder.id}')`);
  expect(children.length).toBeGreaterThan(5);
  // A set with a single entry means that every item found carries this list.
  expect(new Set(children.map(({ acl_id }: { acl_id: string }) => acl_id))).toEqual(new Set(["acl-legal"]));
});

import { readFile } from "node:fs/promises";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { readText, recognize } from "#sandbox/documents";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective, pickDocument } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const word = (page: Page, hasText: string) => page.locator(".qv-ny-text-layer span", { hasText }).first();
const shape = (page: Page) => page.locator(".qv-ny-markups > g > :not(.qv-ny-markup-target)").first();
const boxOf = async (locator: Locator) => (await locator.boundingBox()) ?? expect.unreachable();

async function upload(page: Page, name: string, buffer: Buffer): Promise<void> {
  await button(page, "New document").click();
  await page
    .locator("[role=dialog] input[type=file]")
    .setInputFiles({ name, mimeType: "application/pdf", buffer });
  await button(page, "Create").click();
  await page.getByText(`Created ${name}.`).waitFor();
}

const view = (page: Page, name: string) => page.getByRole("gridcell", { name }).first().dblclick();

async function downloadBy(page: Page, name: string) {
  const [download] = await Promise.all([page.waitForEvent("download"), button(page, name).click()]);
  return { name: download.suggestedFilename(), content: await readFile(await download.path()) };
}

async function openContracts(): Promise<Page> {
  const page = await app.signIn();
  await page.getByText("Contracts", { exact: true }).dblclick();
  // Until then, a new document would go into the folder above.
  await page.getByLabel("Path").locator("strong").getByText("Contracts").waitFor();
  return page;
}

test("a damaged file gives a message; the next upload is viewed and searched, and keeps its markups", async () => {
  const page = await openContracts();
  const pdf = await readFile("public/docs/Case_modeler_constructs_properties.pdf");
  await upload(page, "Damaged.pdf", pdf.subarray(0, 200));
  await view(page, "Damaged.pdf");
  await page.getByRole("alert").getByText("There is an error in the Publication").waitFor();
  await button(page, "Delete publication").click();
  await page.getByRole("listitem").getByText("Publication").waitFor();
  await button(page, "Delete").click();

  await upload(page, "Own.pdf", pdf);
  await view(page, "Own.pdf");
  await word(page, "modeler").waitFor();
  const pages = page.getByRole("document", { name: "Document" });
  await page.keyboard.press("PageDown");
  await expect.poll(() => pages.evaluate((element) => element.scrollTop)).toBeGreaterThan(0);
  // On the pane's button, the letters would turn the pages.
  await page.getByRole("button", { name: "Search", exact: true }).click();
  await page.keyboard.type("modeler");
  await page.keyboard.press("Enter");
  const hit = page.locator(".qv-ny-page-marks > *").first();
  await expect
    .poll(async () => {
      const [marked, written] = [await boxOf(hit), await boxOf(word(page, "modeler"))];
      return Math.hypot(marked.x - written.x, marked.y - written.y) / written.height;
    })
    .toBeLessThan(0.5);

  // A quick move leaves the line without a stop at its last letters, and a selection may start beside the line.
  const line = await word(page, "modeler").evaluate((element) => {
    let [first, last] = [element, element];
    while (first.previousElementSibling?.matches("span")) first = first.previousElementSibling;
    while (last.nextElementSibling?.matches("span")) last = last.nextElementSibling;
    const { right, top, bottom } = last.getBoundingClientRect();
    const { left } = first.getBoundingClientRect();
    return { left, right, y: (top + bottom) / 2, start: first.textContent, end: last.textContent };
  });
  for (const [from, start] of [
    [(await boxOf(word(page, "modeler"))).x + 5, ""],
    [line.left - 30, line.start],
  ] as const) {
    const copied = page.evaluate(
      () =>
        new Promise((resolve) =>
          document.addEventListener("copy", (event) => resolve(event.clipboardData?.getData("text/plain")), {
            once: true,
          }),
        ),
    );
    await page.mouse.move(from, line.y);
    await page.mouse.down();
    await page.mouse.move(line.right - 30, line.y);
    await page.mouse.move(line.right + 30, line.y);
    await page.mouse.up();
    await page.keyboard.press("ControlOrMeta+c");
    expect(await copied).toMatch(new RegExp(`^${start}.*${line.end}$`));
  }

  await button(page, "Markup tools").click();
  await button(page, "Rectangle").click();
  const { x, y } = await boxOf(word(page, "modeler"));
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 80, y + 40, { steps: 2 });
  await page.mouse.up();
  await page.keyboard.press("Escape");
  await button(page, "Back to Library").click();
  await page.getByText("The document has markups that aren't saved.").waitFor();
  await button(page, "Cancel").click();
  const drawn = await shape(page).getAttribute("id");
  // Whoever goes on at once waits for the save, without a question.
  await page.keyboard.press("ControlOrMeta+s");
  await button(page, "Back to Library").click();
  await view(page, "Own.pdf");
  expect(await shape(page).getAttribute("id")).toBe(drawn ?? expect.unreachable());
});

test("on a touch screen, a double tap zooms, two fingers scroll while a tool draws, and a finger finds the handles", async () => {
  const page = await openContracts();
  const session = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints });
  await upload(page, "Touched.pdf", await readFile("public/docs/Case_modeler_constructs_properties.pdf"));
  await view(page, "Touched.pdf");
  const { x, y, width } = await boxOf(word(page, "modeler"));
  await button(page, "Pan").click();
  for (let taps = 0; taps < 2; taps++) {
    await touch("touchStart", { x, y });
    await touch("touchEnd");
  }
  await expect.poll(async () => (await boxOf(word(page, "modeler"))).width / width).toBeCloseTo(2, 1);

  await button(page, "Markup tools").click();
  await button(page, "Freehand line").click();
  const pages = page.getByRole("document", { name: "Document" });
  const scrollTop = () => pages.evaluate((element) => element.scrollTop);
  const before = await scrollTop();
  const fingersAt = (y: number) => [
    { x, y },
    { x: x + 80, y },
  ];
  await touch("touchStart", ...fingersAt(700));
  for (let y = 680; y >= 500; y -= 20) await touch("touchMove", ...fingersAt(y));
  await touch("touchEnd");
  await expect.poll(scrollTop).toBeGreaterThan(before + 100);
  expect(await shape(page).count()).toBe(0);

  const drag = async (x: number, y: number) => {
    await touch("touchStart", { x, y });
    await touch("touchMove", { x: x + 50, y: y + 50 });
    await touch("touchMove", { x: x + 100, y: y + 80 });
    await touch("touchEnd");
  };
  await button(page, "Rectangle").click();
  await drag(x, 400);
  const corner = page.locator("[data-handle=bottomRight]");
  const drawn = await boxOf(corner);
  await drag(drawn.x + 14, drawn.y + 14);
  expect((await boxOf(corner)).x).toBeCloseTo(drawn.x + 100, 0);
});

test("the reason that is typed for a redaction stays with it when another one is selected", async () => {
  const page = await openContracts();
  await view(page, "Workshop agreement version 1.pdf");
  const { x, y } = await boxOf(word(page, "Autohaus"));
  await button(page, "Markup tools").click();
  await button(page, "Redact area").click();
  const tops = [y + 100, y + 200];
  for (const top of tops) {
    await page.mouse.move(x, top);
    await page.mouse.down();
    await page.mouse.move(x + 100, top + 40, { steps: 2 });
    await page.mouse.up();
  }
  await button(page, "Select markups").click();
  const select = (top = 0) => page.mouse.click(x + 50, top + 20);
  await select(tops[0]);
  await page.getByLabel("Add a reason").fill("Trade secret");
  await select(tops[1]);
  const reason = page.getByRole("checkbox", { name: "Trade secret" });
  expect(await reason.isChecked()).toBe(false);
  await select(tops[0]);
  await expect.poll(() => reason.isChecked()).toBe(true);
});

test("a redacted term is in neither the text nor the pixels of the export; a document is transformed", async () => {
  const page = await openContracts();
  const document = "Workshop agreement version 1.pdf";
  await page.getByText(document).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Transform" }).click();
  expect(await readText((await downloadBy(page, "Transform")).content)).toContain("Autohaus");

  await view(page, document);
  await word(page, "Autohaus").waitFor();
  await button(page, "Markup tools").click();
  await button(page, "Redaction").click();
  await page.getByRole("textbox", { name: "Term to redact" }).fill("Autohaus");
  await button(page, "Redact all matches").click();
  await page.getByText('Redacted matches of "Autohaus": 1').waitFor();
  await button(page, "Export").click();
  const { name, content } = await downloadBy(page, "Export");
  expect(name).toBe(document);
  for (const text of [await readText(content), JSON.stringify(await recognize(content, 0))]) {
    expect(text).toContain("Hamburg");
    expect(text).not.toContain("Autohaus");
  }

  // A further export goes on top of the new version, not of the one that is shown.
  for (const _ of ["second", "third"]) {
    await button(page, "Export").click();
    await page.getByLabel("Result").selectOption("newVersion");
    const [answer] = await Promise.all([
      page.waitForResponse((response) => /nextVersion/.test(response.request().headers().qvproxyurl ?? "")),
      button(page, "Export").click(),
    ]);
    expect(answer.status()).toBe(201);
  }
  await page.getByText(`Successfully created a new version of the document ${document}`).waitFor();
  // Text recognition reads two pages.
}, 120_000);

test("an earlier version that is brought back brings its own values", async () => {
  const page = await openContracts();
  await page.getByText("Workshop agreement version 2.pdf").click();
  await page.getByRole("tab", { name: "Versions" }).click();
  await button(page, "New version").click();
  await page.getByLabel("Description").fill("Later");
  const file = { name: "a.txt", mimeType: "text/plain", buffer: Buffer.from("a") };
  await page.locator("[role=dialog] input[type=file]").setInputFiles(file);
  expect(await page.getByRole("dialog").getByLabel("Name").inputValue()).toBe(
    "Workshop agreement version 2.txt",
  );
  await button(page, "Create").click();
  const first = page.locator("[data-region=details]").getByRole("row", { name: "1.0" });
  await first.hover();
  await first.getByRole("button", { name: "View" }).click();
  await word(page, "Autohaus").waitFor();
  await button(page, "Export").click();
  await page.getByLabel("Result").selectOption("newVersion");
  await button(page, "Export").click();
  const [answer] = await Promise.all([
    page.waitForResponse((response) => /nextVersion/.test(response.request().headers().qvproxyurl ?? "")),
    button(page, "Replace").click(),
  ]);
  expect(await answer.json()).toMatchObject({ version_no: "3.0", description: "" });
});

test("a changed script doesn't run; the listed one shows documents in a custom layout, whose events are recorded", async () => {
  const page = await app.signIn();
  await page.route("**/proxy", async (route) => {
    if (!route.request().headers().qvproxyurl?.endsWith("/loader")) return route.fallback();
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replace("cantrixView", "cantrixViex") });
  });
  await openPerspective(page, "View");
  await page.getByText("KZR Viewer JS API load failed!").waitFor();
  expect(await page.evaluate("window.viewDetail")).toBeUndefined();
  await page.unroute("**/proxy");
  await button(page, "Try again").click();

  await button(page, "Open document").click();
  await pickDocument(page, "Service levels.pdf");
  await word(page, "Rule").waitFor();
  await button(page, "Edit layout").click();
  const right = page.getByRole("group", { name: "Right" });
  await right.getByRole("button", { name: "Add control" }).click();
  await right.getByRole("combobox").last().click();
  await page.getByRole("option", { name: "Custom button" }).click();
  await button(page, "Apply").click();
  await button(page, "button").click();
  await page.keyboard.press("ControlOrMeta+j");
  for (const name of ["cantrixView-buttonClick", "setLayout", "addCsrDocBySource"])
    await page.locator("[data-region=drawer]").getByText(name).last().waitFor({ state: "attached" });
});

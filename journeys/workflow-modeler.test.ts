import { BpmnModdle } from "bpmn-moddle";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { fromXml, toXml, validateModel } from "#sandbox/models/bpmn";
import { elementsAddress, serveElements } from "./elements.ts";
import { launchBrowser, windowOptions } from "./running-app.ts";

/** The modeler on its sample page, with services that the page's host offers. */
let browser: Browser;
let page: Page;
/** What the conversion service wrote last. */
let xml = "";

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

beforeEach(async () => {
  page = await browser.newPage(windowOptions());
  await serveElements(page);
  await page.route("**/app/model/*", (route) => {
    const { modelType, modelContent } = route.request().postDataJSON();
    const file = Buffer.from(String(modelContent), "base64");
    if (route.request().url().endsWith("validation")) {
      return route.fulfill({
        json: modelType === "json" ? validateModel(modelContent) : (fromXml(file).issues ?? []),
      });
    }
    if (modelType === "xml") return route.fulfill({ json: { modelContent: fromXml(file).model } });
    xml = toXml(modelContent);
    return route.fulfill({ json: { modelContent: Buffer.from(xml).toString("base64") } });
  });
  await page.goto(`${elementsAddress}/workflow-modeler.html`);
  await page.locator(".stencil-item").first().waitFor();
});

const press = (name: string) => page.getByRole("button", { name, exact: true }).first().click();
const model = () => page.evaluate(() => document.querySelector("workflow-modeler")?.processModelJSON);

/** Types into the selected shape. */
async function name(text: string): Promise<void> {
  await page.keyboard.type(text);
  await page.keyboard.press("ControlOrMeta+Enter");
}

/** From the palette to a place in the window. */
async function drop(group: string, stencil: string, x: number, y: number): Promise<void> {
  const entry = page.locator(`[data-stencil=${stencil}]`);
  if (!(await entry.isVisible())) await press(group);
  await entry.hover();
  await page.mouse.down();
  await page.mouse.move(x, y, { steps: 8 });
  await page.mouse.up();
}

async function choose(content: string): Promise<void> {
  await press("Import");
  await page.locator("dialog input[type=file]").setInputFiles({
    name: "order.bpmn",
    mimeType: "application/octet-stream",
    buffer: Buffer.from(content),
  });
}

test("an order process, drawn by mouse, goes to other tools and comes back as it was", async () => {
  await drop("Swimlanes", "Pool", 760, 360);
  await name("Webshop order");
  await press("Add lane");
  await name("Warehouse");

  await drop("Start Events", "StartNoneEvent", 530, 290);
  await name("Order received");
  for (const [tool, text] of [
    ["Append user task", "Check order"],
    ["Append exclusive gateway", "In stock?"],
    ["Append user task", "Tell customer"],
    ["Append end event", "Refused"],
  ] as const) {
    await press(tool);
    await name(text);
  }
  await drop("Boundary Events", "BoundaryTimerEvent", 880, 330);
  await name("2 days");
  await drop("Structural", "SubProcess", 700, 620);
  await name("Ship");
  await drop("Start Events", "StartNoneEvent", 640, 620);
  await press("Append user task");
  await name("Pack");

  await press("Export");
  await page.getByRole("tab", { name: "XML" }).click();
  await page.locator("#xml").getByText("Webshop order").first().waitFor();
  const download = page.waitForEvent("download");
  await press("Download XML");
  expect((await download).suggestedFilename()).toBe("MyProcess.bpmn20.xml");
  expect((await new BpmnModdle().fromXML(xml)).warnings).toEqual([]);
  for (const text of ["Warehouse", "In stock?", "2 days", "Ship", "Pack"]) expect(xml).toContain(text);

  const drawn = await model();
  await press("Cut");
  expect(await model()).not.toEqual(drawn);
  await choose(xml);
  await page.locator("dialog").waitFor({ state: "detached" });
  expect(await model()).toEqual(drawn);
});

test("a broken file is refused with the parser's words, and the model stays", async () => {
  const before = await model();
  await choose("<definitions>\n  <process></proces>\n</definitions>");
  await page.getByRole("alert").getByText("Line 2").waitFor();
  expect(await model()).toEqual(before);
});

test("a problem leads to its shape", async () => {
  await drop("Activities", "UserTask", 1100, 800);
  await name("Approve");
  await page.mouse.click(700, 300);
  await press("Validate");
  await page.getByRole("row", { name: "Approve" }).first().click();
  await page.getByRole("heading", { name: "Approve" }).waitFor();
  expect(await page.locator("dialog").count()).toBe(0);
});

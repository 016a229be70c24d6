import { execFileSync } from "node:child_process";
import { appendFileSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { runnerImport } from "vite";

/** Megabytes of the file that travels. */
const size = 1_000;

/** Each way is taken so often. The best time counts, so that a busy machine doesn't decide. */
const rounds = 4;

const name = "large.bin";
const folder = mkdtempSync(join(tmpdir(), "lumetry-transfers-"));
const profile = join(folder, "profile");
const file = join(folder, name);
for (let part = 0; part < size; part++) appendFileSync(file, Buffer.alloc(1_000_000, `part ${part} `));

const { startApp } = (await runnerImport("./journeys/running-app.ts")).module;
const { findBrowser } = (await runnerImport("./host/desktop/browser/find-browser.ts")).module;
const app = await startApp();
// A window without a profile of its own would keep whole files in memory.
const context = await chromium.launchPersistentContext(profile, {
  executablePath: findBrowser(process.env, process.platform),
  viewport: { width: 1600, height: 1000 },
});
try {
  const [page] = context.pages();
  await page.goto(app.address);
  const [popup] = await Promise.all([
    page.waitForEvent("popup"),
    page.getByRole("button", { name: "Sign in" }).click(),
  ]);
  await popup.getByRole("button", { name: "Miriam Keller" }).click();
  const [call] = await Promise.all([
    page.waitForRequest((request) => request.headers().authorization !== undefined),
    page.getByRole("row", { name: /^Internal/ }).dblclick(),
  ]);
  const { authorization } = call.headers();
  await page.getByLabel("Path").getByText("Internal").waitFor();

  await compare("Upload", ["-F", `file=@${file}`, `${app.sandbox}/v3/files/fromStream`], async () => {
    await page.getByRole("button", { name: "New document", exact: true }).click();
    await page.locator("input[type=file]").setInputFiles(file);
    // Whoever asks the page for a text all the time slows it down.
    const created = page.waitForResponse((answer) => isCreation(answer.request()), { timeout: 0 });
    await page.getByRole("button", { name: "Create" }).click();
    await created;
  });

  const stored = await fetch(`${app.sandbox}/cms/instances/file/cms_file?filter=name eq '${name}'`, {
    headers: { authorization },
  });
  const [object] = (await stored.json())._embedded.collection;
  const address = object._links["urn:quennel:linkrel:download-media"].href;
  await compare("Download", ["-o", join(folder, "copy"), address], async () => {
    const row = page.getByRole("row", { name }).first();
    await row.hover();
    const saved = page.waitForEvent("download", { timeout: 0 });
    await row.getByRole("button", { name: "Download" }).click();
    await (await saved).path();
  });

  /** Takes turns between curl, which speaks with the service directly, and the app. */
  async function compare(title, parameters, transfer) {
    const curl = ["-sSf", "-H", `authorization: ${authorization}`, ...parameters];
    const direct = [];
    const throughApp = [];
    let grown = 0;
    for (let round = 0; round < rounds; round++) {
      direct.push(await time(() => execFileSync("curl", curl)));
      const before = pageMemory();
      const watch = setInterval(() => {
        grown = Math.max(grown, pageMemory() - before);
      }, 500);
      throughApp.push(await time(transfer));
      clearInterval(watch);
    }
    const ratio = Math.min(...direct) / Math.min(...throughApp);
    console.log(`${title} of 1 GB: ${ratio.toFixed(2)} of the throughput of curl (at least 0.7)`);
    console.log(`${title} of 1 GB: the page grows by ${Math.round(grown)} MB (less than 200)`);
  }
} finally {
  await context.close();
  await app.stop();
  rmSync(folder, { recursive: true, force: true });
}

function isCreation(request) {
  return request.method() === "POST" && /\/cms\/instances\/file\//.test(request.headers().qvproxyurl);
}

async function time(work) {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Megabytes that the pages of this browser take. */
function pageMemory() {
  const processes = execFileSync("ps", ["-eo", "pid=,ppid=,rss=,args="], { encoding: "utf8" })
    .split("\n")
    .map((line) => /^\s*(\d+)\s+(\d+)\s+(\d+)\s+(.*)$/.exec(line) ?? [])
    .map(([, id, parent, kilobytes, command = ""]) => ({ id, parent, kilobytes, command }));
  const own = new Set(processes.filter(({ command }) => command.includes(profile)).map(({ id }) => id));
  let megabytes = 0;
  // A process stands behind the one that started it, as long as the system's numbers don't start over.
  for (const { id, parent, kilobytes, command } of processes) {
    if (!own.has(id) && !own.has(parent)) continue;
    own.add(id);
    if (command.includes("--type=renderer")) megabytes += Number(kilobytes) / 1000;
  }
  return megabytes;
}

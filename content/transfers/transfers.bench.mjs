import { execFileSync } from "node:child_process";
import { appendFileSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { importSource, launchBrowser, openLine, report, sandboxSettings, time } from "#tools/bench";

/** Megabytes of the file that travels. */
const size = 1_000;

/** Megabytes a second between the app and the platform: 1 Gbit. Without a line, the browser's own file handling would decide. */
const lineSpeed = 125;

/** Each way is taken so often. The best time counts, so that a busy machine doesn't decide. */
const rounds = 3;

const name = "large.bin";
const folder = mkdtempSync(join(tmpdir(), "lumetry-transfers-"));
const profile = join(folder, "profile");
const file = join(folder, name);
for (let part = 0; part < size; part++) appendFileSync(file, Buffer.alloc(1_000_000, `part ${part} `));

const { startApp } = await importSource("journeys/running-app.ts");
const { stopRecordingResponses } = await importSource("host/desktop/browser/response-recording.ts");
const platform = await startApp();
const line = await openLine(new URL(platform.sandbox).port, lineSpeed);
const sandbox = `http://localhost:${line.port}`;
// The same platform, at the other end of the line.
Object.assign(process.env, sandboxSettings(line.port));
const app = await startApp();
// A window without a profile of its own would keep whole files in memory.
const context = await launchBrowser(profile);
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

  await compare("Upload", ["-F", `file=@${file}`, `${sandbox}/v3/files/fromStream`], async () => {
    await page.getByRole("button", { name: "New document", exact: true }).click();
    await page.locator("input[type=file]").setInputFiles(file);
    // Whoever asks the page for a text all the time slows it down.
    const created = page.waitForResponse((answer) => isCreation(answer.request()), { timeout: 0 });
    await page.getByRole("button", { name: "Create" }).click();
    await created;
  });

  const stored = await fetch(`${sandbox}/cms/instances/file/cms_file?filter=name eq '${name}'`, {
    headers: { authorization },
  });
  const [object] = (await stored.json())._embedded.collection;
  const address = object._links["urn:quennel:linkrel:download-media"].href;
  // As in the app's own window. Copies of what arrives would take up to a third of the time.
  await stopRecordingResponses(page);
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
    report(`${title} of 1 GB`, ratio, "of the throughput of curl", { atLeast: 0.9 });
    report(`${title} of 1 GB`, grown, "MB more memory in the page", { below: 200 });
  }
} finally {
  await context.close();
  await app.stop();
  await line.close();
  await platform.stop();
  rmSync(folder, { recursive: true, force: true });
}

function isCreation(request) {
  return request.method() === "POST" && /\/cms\/instances\/file\//.test(request.headers().qvproxyurl);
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

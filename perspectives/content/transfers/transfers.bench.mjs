/*
 * Measures how fast a file of 1 GB goes up and down through the app compared with curl, and how
 * much memory the page gains meanwhile. It writes the file to a temporary folder, starts and signs
 * in to the app, and borrows the authorization header of one of the page's requests for its own
 * calls. The upload has to come first, since the download fetches what it stored. The results are
 * printed with their limits but not enforced, and the app and the folder are removed even after an
 * error.
 */
import { execFileSync } from "node:child_process";
import { appendFileSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { runnerImport } from "vite";

/** Megabytes of the file that travels. */
const size = 1_000;

/** Each way is taken so often. The best time counts, so that a busy machine doesn't decide. */
const rounds = 4;

const name = "large.bin";
/**
 * Vite's runner loads the TypeScript module, which this plain script then uses like any other.
 */
const { startApp } = (await runnerImport("./journeys/running-app.ts")).module;
const folder = mkdtempSync(join(tmpdir(), "lumetry-transfers-"));
const file = join(folder, name);
// Appending 1,000 pieces of 1,000,000 bytes gives 1 GB without ever holding more than one piece in
// a buffer. Each piece repeats its own number, so the pieces differ.
for (let part = 0; part < size; part++) appendFileSync(file, Buffer.alloc(1_000_000, `part ${part} `));

const app = await startApp();
try {
  const page = await app.signIn();
  const memory = await watchMemory(page);
  // The wait has to begin before the double click, or the request could be gone before anyone
  // listens.
  const [call] = await Promise.all([
    page.waitForRequest((request) => request.headers().authorization !== undefined),
    page.getByRole("row", { name: /^Internal/ }).dblclick(),
  ]);
  const { authorization } = call.headers();
  await page.getByLabel("Path").getByText("Internal").waitFor();

  // The app's time runs from opening the form to the answer that the object was created, while
  // curl only sends the content.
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
  // Each round of the upload may have left a file of this name; the first one found will do.
  const [object] = (await stored.json())._embedded.collection;
  const address = object._links["urn:quennel:linkrel:download-media"].href;
  await compare("Download", ["-o", join(folder, "copy"), address], async () => {
    const row = page.getByRole("row", { name }).first();
    await row.hover();
    const saved = page.waitForEvent("download", { timeout: 0 });
    await row.getByRole("button", { name: "Download" }).click();
    // The path is there only once the download is complete, so the time covers the whole transfer.
    await (await saved).path();
  });

  /** Takes turns between curl, which speaks with the service directly, and the app. */
  async function compare(title, parameters, transfer) {
    // With -f curl ends with an error code when the service refuses, and execFileSync throws
    // instead of timing a failed call.
    const curl = ["-sSf", "-H", `authorization: ${authorization}`, ...parameters];
    const direct = [];
    const throughApp = [];
    let grown = 0;
    for (let round = 0; round < rounds; round++) {
      direct.push(await time(() => execFileSync("curl", curl)));
      const before = await memory();
      let isMoving = true;
      // Samples the memory alongside the transfer and keeps the highest growth of any round.
      // Awaiting it after the transfer lets the last sample finish before curl's next turn.
      const watching = (async () => {
        while (isMoving) grown = Math.max(grown, (await memory()) - before);
      })();
      throughApp.push(await time(transfer));
      isMoving = false;
      await watching;
    }
    // Both move the same bytes, so the inverse ratio of the times is the ratio of the throughputs:
    // 4 s for curl and 5 s for the app give 0.80.
    const ratio = Math.min(...direct) / Math.min(...throughApp);
    console.log(`${title} of 1 GB: ${ratio.toFixed(2)} of the throughput of curl (at least 0.7)`);
    console.log(`${title} of 1 GB: the page grows by ${Math.round(grown)} MB (less than 200)`);
  }
} finally {
  await app.stop();
  rmSync(folder, { recursive: true, force: true });
}

/**
 * The service's address is looked for in a header, not in the URL of the request. A request
 * without that header doesn't match.
 */
function isCreation(request) {
  return request.method() === "POST" && /\/cms\/instances\/file\//.test(request.headers().qvproxyurl);
}

async function time(work) {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Tells the megabytes that the browser's pages take, twice a second at most. */
async function watchMemory(page) {
  const session = await page.context().browser().newBrowserCDPSession();
  return async () => {
    await new Promise((resolve) => setTimeout(resolve, 500));
    const { processInfo } = await session.send("SystemInfo.getProcessInfo");
    const ids = processInfo.filter(({ type }) => type === "renderer").map(({ id }) => id);
    // ps prints one line of resident kilobytes for each process, without a heading: 250000 and
    // 50000 add up to 300 MB.
    const lines = execFileSync("ps", ["-o", "rss=", "-p", ids.join(",")], { encoding: "utf8" });
    return lines
      .trim()
      .split("\n")
      .reduce((sum, kilobytes) => sum + Number(kilobytes) / 1000, 0);
  };
}

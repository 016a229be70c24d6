import { gzipSync } from "node:zlib";
import { importSource, report } from "#tools/bench";

const { startApp } = await importSource("journeys/running-app.ts");
const app = await startApp();
try {
  const page = await app.signIn();
  const loaded = [];
  page.on("request", (request) => request.url().endsWith(".js") && loaded.push(request.url()));

  /** Kilobytes of script, compressed, loaded since the last call. */
  async function takeSize() {
    for (let seen = -1; seen < loaded.length; await page.waitForTimeout(500)) seen = loaded.length;
    const sizes = loaded.splice(0).map(async (address) => {
      const script = await (await fetch(address)).arrayBuffer();
      return gzipSync(script).length / 1000;
    });
    return Math.round((await Promise.all(sizes)).reduce((sum, size) => sum + size, 0));
  }

  await takeSize();
  await page.reload();
  await page.getByText("Claims").first().waitFor();
  report("First screen", await takeSize(), "KB of compressed script", { atMost: 350 });

  const perspectives = page.getByRole("navigation", { name: "Perspectives" }).locator("section button");
  for (const name of (await perspectives.allInnerTexts()).slice(1)) {
    await perspectives.filter({ hasText: name }).click();
    report(name, await takeSize(), "KB more once it opens");
  }
} finally {
  await app.stop();
}

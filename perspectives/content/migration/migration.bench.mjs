import { importSource, pageMetrics, report, time } from "#tools/bench";

/** Objects of one folder, in the short and in the long run. */
const [few, many] = [200, 2000];

/** Every twentieth object is a document, which makes three items: file, version and rendition. */
const documentEvery = 20;

const { startApp } = await importSource("journeys/running-app.ts");
const { connectDestination } = await importSource("journeys/migration-steps.ts");
const app = await startApp();
try {
  const [source, destination] = await Promise.all(["nordwind-dev", "nordwind-test"].map(signInService));
  const page = await app.signIn();
  await page.getByRole("tab", { name: "Migration" }).click();
  await connectDestination(page);
  await page.evaluate(() => {
    new PerformanceObserver((tasks) => {
      window.longestPause = Math.max(
        window.longestPause ?? 0,
        ...tasks.getEntries().map(({ duration }) => duration),
      );
    }).observe({ type: "longtask" });
  });

  // The first run warms up. The short one comes before and after the long one, since the machine's load drifts.
  await migrate(20);
  const before = await migrate(few);
  const long = await migrate(many);
  const after = await migrate(few);
  const short = (before.each + after.each) / 2;
  report(`Migration of ${few} objects`, short, "ms for each");
  report(`Migration of ${many} objects`, long.each / short, `times as long for each`, { atMost: 1.3 });
  report(`Migration of ${many} objects`, long.pause, "ms longest pause (0 is below 50)", { atMost: 100 });
  report(`Migration of ${many} objects`, long.grown, "MB more heap in the page", { below: 200 });

  async function migrate(count) {
    const folders = "/cms/instances/folder/cms_folder";
    const name = `${count} objects`;
    const [from, to] = [await source(folders, { name }), await destination(folders, { name })];
    await fill(source, from.id, count);
    await page.getByLabel("Source folder or case").fill(from.id);
    await page.getByLabel("Destination folder", { exact: true }).fill(to.id);
    const { heap } = await pageMetrics(page);
    await page.getByRole("button", { name: "Start" }).hover();
    await page.evaluate(() => Object.assign(window, { longestPause: 0 }) && undefined);
    const total = await time(async () => {
      await page.getByRole("button", { name: "Start" }).click();
      const isOver = () => /^Migration finished/.test(document.querySelector(".message").textContent);
      await page.waitForFunction(isOver, null, { polling: 200, timeout: 900_000 });
    });
    const pause = await page.evaluate(() => window.longestPause);
    const items = count + (2 * count) / documentEvery;
    await page.getByText(`${items} done of ${items} found`).waitFor();
    const grown = (await pageMetrics(page)).heap - heap;
    await page.getByRole("button", { name: "New run" }).click();
    return { each: total / count, pause, grown };
  }
} finally {
  await app.stop();
}

/** Returns a function that posts to a tenant's subscription. */
async function signInService(tenant) {
  const post = async (path, body, headers) => {
    const isForm = body instanceof FormData;
    const answer = await fetch(app.sandbox + path, {
      method: "POST",
      headers: { ...headers, ...(!isForm && { "content-type": "application/json" }) },
      body: isForm ? body : JSON.stringify(body),
    });
    if (!answer.ok) throw new Error(await answer.text());
    return answer.json();
  };
  const client = { client_id: "claims-service", client_secret: "claims-service-secret" };
  const { access_token } = await post(`/tenants/${tenant}/oauth2/token`, {
    grant_type: "client_credentials",
    ...client,
  });
  return (path, body) => post(path, body, { authorization: `Bearer ${access_token}` });
}

async function fill(post, parent_folder_id, count) {
  const form = new FormData();
  form.append("file", new Blob([Buffer.alloc(100_000, "policy ")], { type: "text/plain" }), "policy.txt");
  const { id: blob_id } = await post("/v3/files/fromStream", form);
  const renditions = [{ name: "policy.txt", rendition_type: "primary", blob_id, source: "FILE_ID" }];
  for (let index = 0; index < count; index++) {
    const [type, fields] =
      index % documentEvery === 0
        ? ["file/nw_policy", { properties: { policy_number: `A-${index}` }, renditions }]
        : ["object/nw_workshop", { properties: { town: "Kiel", brands: ["A", "B"] } }];
    await post(`/cms/instances/${type}`, { name: `Entry ${index}`, parent_folder_id, ...fields });
  }
}

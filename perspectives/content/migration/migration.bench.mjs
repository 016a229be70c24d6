import axios from "axios";
import { importSource, longestTask, pageMetrics, report, time } from "#tools/bench";

/*
 * A call costs several times as much in a driven browser as in Node. So Node copies most of the long run, and the page
 * imports it and copies the end, where the lists, the call log and the heap are largest.
 */
const [few, many] = [200, 2000];

/** Every tenth object is a document, which makes three items: file, version and rendition. */
const documentEvery = 10;

const passPhrase = "benchmark";
process.env.REACT_APP_PASSPHRASE = passPhrase;

const client = { client_id: "claims-service", client_secret: "claims-service-secret" };

const { startApp } = await importSource("journeys/running-app.ts");
const engine = await importSource("perspectives/content/migration/engine/index.ts");
const app = await startApp();
try {
  const [source, destination] = await Promise.all(["nordwind-dev", "nordwind-test"].map(signInService));
  const runs = await Promise.all(
    [few, many].map(async (count) => {
      const [page, text] = await Promise.all([
        app.signIn(),
        prepare(source, destination, count, count - few),
      ]);
      return { count, page, heap: await importRun(page, text) };
    }),
  );
  // Side by side, so that both meet the same load on the machine.
  let [short, long] = [0, 0];
  const longest = await longestTask(runs[0].page, async () => {
    [short, long] = await Promise.all(runs.map((run) => time(() => finish(run))));
  });
  const grown = (await pageMetrics(runs[1].page)).heap - runs[1].heap;
  const name = `Migration of ${many} objects`;
  report(`Migration of ${few} objects`, short / few, "ms for each");
  report(name, long / short, `times as long for each of the last ${few}`, { atMost: 1.3 });
  report(name, longest, "ms of work in the page's longest task", { atMost: 100 });
  report(name, grown, "MB more heap in the page", { below: 200 });
} finally {
  await app.stop();
}

/** The exported state of a run over a new folder of `count` objects, of which `copied` have been copied. */
async function prepare(source, destination, count, copied) {
  const folder = ({ post }) => post("/cms/instances/folder/cms_folder", { name: `${count} objects` });
  const state = {
    ...engine.newState(),
    rootId: (await folder(source)).id,
    destinationId: (await folder(destination)).id,
  };
  await fill(source.post, state.rootId, count);
  const baseUrl = app.sandbox;
  Object.assign(state.envConfigRead, { baseUrl, tenantId: source.tenantId });
  Object.assign(state.envConfigWrite, {
    baseUrl,
    tenantId: destination.tenantId,
    token: destination.token,
    clientId: client.client_id,
    clientSecret: client.client_secret,
  });
  const migration = new engine.Migration(state, {
    transport,
    readToken: () => source.token,
    pause: async () => {},
  });
  // The objects of the folder are the first items.
  state.envConfigRead.currentStatusCallback = () => state.currentId === copied && migration.stop();
  if (copied > 0) await migration.run(engine.defaultOptions);
  return JSON.stringify(engine.exportMigrationState(state, passPhrase));
}

/** Returns the size of the heap before the import. */
async function importRun(page, text) {
  await page.getByRole("tab", { name: "Migration" }).click();
  await page.getByRole("button", { name: "Start" }).waitFor();
  const { heap } = await pageMetrics(page);
  const file = { name: "state.json", mimeType: "application/json", buffer: Buffer.from(text) };
  await page.locator("input[type=file]").setInputFiles(file);
  await page.getByText(/^Imported/).waitFor();
  await page.getByRole("button", { name: /^(Start|Continue)$/ }).focus();
  // Collects the garbage of the import, which isn't part of a run.
  await pageMetrics(page);
  return heap;
}

/** Starts the imported run, and waits until every item is done. */
async function finish({ page, count }) {
  await page.keyboard.press("Enter");
  const items = count + (2 * count) / documentEvery;
  const isOver = (figure) =>
    document.querySelector(".message").textContent === "Migration finished." &&
    document.querySelector(".figure").textContent.startsWith(figure);
  await page.waitForFunction(isOver, `${items} done of ${items} found`, { polling: 200, timeout: 300_000 });
}

/** The engine's calls from Node, which doesn't resolve sub-domains of localhost. */
async function transport({ url, responseType, ...request }) {
  const isFile = responseType === "blob";
  const { status, data, headers } = await axios.request({
    ...request,
    url: url.replace("//css.", "//"),
    responseType: isFile ? "arraybuffer" : "json",
    proxy: false,
  });
  return { status, headers, data: isFile ? new Blob([data]) : data, finalUrl: url };
}

/** A tenant's token, and a function that posts to its subscription. */
async function signInService(tenantId) {
  const post = async (path, data, headers) =>
    (await transport({ method: "post", url: app.sandbox + path, data, headers })).data;
  const grant = { grant_type: "client_credentials", ...client };
  const { access_token: token } = await post(`/tenants/${tenantId}/oauth2/token`, grant);
  return { tenantId, token, post: (path, body) => post(path, body, { authorization: `Bearer ${token}` }) };
}

async function fill(post, parent_folder_id, count) {
  const form = new FormData();
  form.append("file", new Blob([Buffer.alloc(100_000, "policy ")], { type: "text/plain" }), "policy.txt");
  const { id: blob_id } = await post("/v3/files/fromStream", form);
  const renditions = [{ name: "policy.txt", rendition_type: "primary", blob_id, source: "FILE_ID" }];
  for (let index = 0; index < count; index++) {
    const [type, fields] =
      index % documentEvery === 0
        ? ["file/nw_policy", { properties: { policy_number: `A-${index}`, paperless: false }, renditions }]
        : ["object/nw_workshop", { properties: { town: "Kiel", brands: ["A", "B"] } }];
    await post(`/cms/instances/${type}`, { name: `Entry ${index}`, parent_folder_id, ...fields });
  }
}

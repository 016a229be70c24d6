// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the texts look like templates on purpose.
import { execFile, spawnSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { promisify } from "node:util";
import { afterAll, beforeAll, expect, test } from "vitest";
import { resolve } from "#sandbox/models/expressions";
import { appContext } from "#shell/context";
import type { ApiCallRecord, ApiRequest } from "#shell/net";
import { toDraft } from "../shell/drawer/draft.ts";
import { curlCommand, fetchCode } from "../shell/drawer/exports/call-code.ts";
import { buildCollection } from "../shell/drawer/exports/collection.ts";
import { postmanCollection } from "../shell/drawer/exports/postman.ts";
import { uploadOf } from "../shell/drawer/exports/upload.ts";
import { workflowModel } from "../shell/drawer/exports/workflow.ts";

/**
 * What the local server has noted of the latest request. Each request replaces it as a whole, and
 * the tests read it once their export has run.
 */
interface Arrived {
  query: string | null;
  note: string | undefined;
  body: string;
}

const run = promisify(execFile);
const folder = mkdtempSync(join(tmpdir(), "lumetry-texts-"));
let server: Server;
/**
 * Stays empty until the server listens. Whatever needs the address therefore reads it inside a
 * function that runs later.
 */
let origin = "";
let arrived: Arrived | undefined;

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const note = request.headers["x-note"];
    const query = new URL(request.url ?? "", origin).searchParams.get("q");
    // The body is read to its end before `arrived` changes, and the answer goes out after that. A
    // client that has its answer can thus rely on finding its own request here.
    arrived = { query, note: note && String(note), body: await text(request) };
    response.end("{}");
  });
  // Port 0 lets the system pick a free port, so the address is known only once the server listens.
  await new Promise<void>((done) => server.listen(0, "127.0.0.1", done));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true, force: true });
});

/** What shells, scripts, templates and expressions read as more than text. */
const strange =
  "${order} #{order} \\${a} {{access_token}} {{{x}}} 'a' \"b\" \\ `c` $(d) $HOME %41 🚗 é\r\n\tend";
/**
 * A shorter text for the header, which can carry neither the line break nor the emoji of
 * `strange`.
 */
const inHeader = `\${order} 'a' "b" \\ \`c\` $(d) $HOME %41`;

const callOf = (): ApiCallRecord => {
  // The `%41` within the text becomes `%2541` here. An export that decodes once too often would
  // deliver `A`, and one that doesn't encode would too.
  const params = `q=${encodeURIComponent(strange)}`;
  return {
    id: "1",
    apiTime: 1,
    method: "post",
    origUrl: `${origin}/cms/a?${params}`,
    url: "/cms/a",
    params,
    service: "cms",
    status: "SUCCESS",
    statusCode: 200,
    header: { "Content-Type": "application/json", "X-Note": inHeader },
    data: { text: strange, nested: { list: [[{}]] } },
    response: {},
    postError: null,
    isAction: false,
    isPinned: false,
    expanded: false,
    isBackend: false,
    isJSApi: false,
    contentType: "",
    usesAppToken: true,
  };
};

const file = (name: string, content: string): string => {
  writeFileSync(join(folder, name), content);
  return join(folder, name);
};

const options = { useVariables: true, tokenVariable: "access_token", withAuthentication: false } as const;

/**
 * Each entry writes the export and then runs it as its target would: in a shell, in Node, in
 * Newman or by a fetch in place of the engine. The promise settles after the request is over, and
 * a command that ends with an error rejects it.
 */
const exports: Record<string, (record: ApiCallRecord) => Promise<unknown>> = {
  curl: async (record) => run("sh", ["-c", curlCommand(toDraft(record), await uploadOf(record))]),
  JavaScript: async (record) =>
    run(process.execPath, [file("call.mjs", fetchCode(toDraft(record), await uploadOf(record)))]),
  async Postman(record) {
    const appCtx = { ...appContext(), baseUrl: origin, token: "own-token" };
    const collection = postmanCollection(
      await buildCollection([record], { ...options, kind: "pkce" }, appCtx, ""),
    );
    const path = file("collection.json", JSON.stringify(collection));
    return run(process.execPath, ["node_modules/newman/bin/newman.js", "run", path]);
  },
  workflow(record) {
    const model = workflowModel([record], { ...appContext(), baseUrl: origin });
    // `unreachable` throws, so a model without an HTTP task fails here and `task` is defined
    // below.
    const task = model.childShapes.find(({ stencil }) => stencil.id === "HttpTask") ?? expect.unreachable();
    // Evaluates a property of the task as an expression, with an empty map for the variables. Text
    // that merely looks like an expression has to come out of this unchanged.
    const filled = (name: string) =>
      String(resolve(String((task.properties as Record<string, unknown>)[name]), new Map() as never));
    // Cuts each line at its first `: ` and joins the rest again, so `X-Note: a: b` gives the name
    // `X-Note` and the value `a: b`.
    const headers = filled("httptaskrequestheaders")
      .split("\n")
      .map((line): [string, string] => [line.split(": ")[0] ?? "", line.split(": ").slice(1).join(": ")]);
    return fetch(filled("httptaskrequesturl"), {
      method: "post",
      headers,
      body: filled("httptaskrequestbody"),
    });
  },
};

// Windows has no such shell, and Debian no curl by itself.
if (spawnSync("sh", ["-c", "curl --version"]).status !== 0) delete exports.curl;

// The names are read while the tests are collected, after curl may have been taken out above.
test.each(Object.keys(exports))(
  "texts arrive from the export for %s as they were sent here",
  async (name) => {
    const record = callOf();
    await exports[name]?.(record);
    expect(arrived).toMatchObject({ query: strange, note: inHeader });
    // Compares parsed values, because an export may lay out its JSON in another way.
    expect(JSON.parse(arrived?.body ?? "")).toEqual(record.data);
  },
);

test.each(["curl", "JavaScript"].filter((name) => exports[name]))(
  "a copy for %s brings the JSON files of its form along",
  async (name) => {
    const json = JSON.stringify({ text: strange }, null, 2);
    const data = new FormData();
    data.append("parameters", new Blob([json], { type: "application/json" }), 'a "b".json');
    await exports[name]?.({ ...callOf(), header: {}, data: "form-data", sent: { data } as ApiRequest });
    expect(arrived?.body).toContain(json);
    // Clients write a quote within a file name as `\"` or as `%22`, and both are fine.
    expect(arrived?.body).toMatch(/filename="a (\\"|%22)b(\\"|%22).json"/);
  },
);

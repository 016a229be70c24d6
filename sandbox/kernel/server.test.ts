import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { openSandbox } from "#sandbox/testing";
import { HttpError, type ServiceFactory, startSandbox } from "./index.ts";

const factory: ServiceFactory = (store) => {
  const notes = store.collection<string>("notes");
  return {
    name: "notes",
    seed: () => notes.put("1", "sample"),
    routes: [
      {
        method: "GET",
        path: "/notes/:id",
        answer: ({ params, caller }) => ({ status: 200, body: { ...params, caller } }),
      },
      { method: "DELETE", path: "/notes/:id", answer: () => ({ status: 204 }) },
      { method: "GET", path: "/notes/all", answer: () => ({ status: 200, body: [...notes.values()] }) },
      {
        method: "POST",
        path: "/notes",
        open: true,
        async answer(call) {
          const body = await call.body();
          notes.put("2", JSON.stringify(body));
          return { status: 201, body };
        },
      },
      {
        method: "GET",
        path: "/stream",
        open: true,
        answer: () => ({ status: 200, body: Readable.from(["a", "b"]) }),
      },
      {
        method: "GET",
        path: "/locked",
        open: true,
        answer() {
          throw new HttpError(409, "It is locked", { errorCode: "LOCKED" });
        },
      },
      {
        method: "GET",
        path: "/broken",
        open: true,
        answer: () => ({ status: 200, headers: { "x-name": "a\nb" } }),
      },
      { method: "GET", path: "/organization", unsubscribed: true, answer: () => ({ status: 200 }) },
    ],
  };
};

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([factory]);
});
afterAll(() => platform.close());

test("paths lead to the most literal route that takes the method", async () => {
  expect((await platform.call("GET", "/notes/all")).body).toEqual(["sample"]);
  expect((await platform.call("GET", "/notes/a%2Fb%20c/")).body).toMatchObject({ id: "a/b c" });
  expect(await platform.call("DELETE", "/notes/all")).toMatchObject({ status: 204 });
  const refused = await platform.call("PUT", "/notes/all");
  expect([refused.status, refused.headers.get("allow")]).toEqual([405, "GET, DELETE"]);
  expect(await platform.call("GET", "/notes/a/b")).toMatchObject({ status: 404, body: { status: 404 } });
  expect(await platform.call("GET", "/notes/%E0%A4%A")).toMatchObject({ status: 400 });
});

test("a change is in the journal when its answer arrives", async () => {
  const own = await openSandbox([factory]);
  for (let count = 0; count < 5; count++) {
    await own.call("POST", "/notes", [`note ${count}`]);
    expect(readFileSync(join(own.folder, "records.jsonl"), "utf8")).toContain(`note ${count}`);
  }
  await own.close();
});

test("a token that is missing, foreign, expired, or of another use is refused", async () => {
  const mine = { sub: "m.keller", contract_id: "c" };
  const other = await openSandbox([]);
  const tokens = {
    ACCESS_TOKEN_MISSING: "",
    ACCESS_TOKEN_INVALID: other.tokens.sign({ ...mine, token_use: "access" }, 60),
    ACCESS_TOKEN_EXPIRED: platform.tokens.sign({ ...mine, token_use: "access" }, 0),
  };
  await other.close();
  const idToken = platform.tokens.sign({ ...mine, token_use: "id" }, 60);
  for (const [errorCode, token] of [...Object.entries(tokens), ["ACCESS_TOKEN_INVALID", idToken]]) {
    const authorization = token ? `Bearer ${token}` : "";
    const { status, body } = await platform.call("GET", "/notes/1", undefined, {
      headers: { authorization },
    });
    expect([status, body]).toEqual([401, expect.objectContaining({ errorCode })]);
  }
});

test("who has no subscription reaches only what is meant for them", async () => {
  const nowhere = { claims: { contract_id: undefined } };
  expect(await platform.call("GET", "/notes/1", undefined, nowhere)).toMatchObject({ status: 403 });
  expect(await platform.call("GET", "/organization", undefined, nowhere)).toMatchObject({ status: 200 });
});

test("bodies arrive parsed by their type, and answers leave in theirs", async () => {
  const form = { "content-type": "application/x-www-form-urlencoded" };
  expect((await platform.call("POST", "/notes", "a=1&b=x+y", { headers: form })).body).toEqual({
    a: "1",
    b: "x y",
  });
  expect((await platform.call("POST", "/notes", { a: 1 })).body).toEqual({ a: 1 });
  // A photo of 12 MB, for example.
  const file = "A".repeat(16_000_000);
  expect(await platform.call("POST", "/notes", { file })).toMatchObject({ status: 201 });
  const json = { "content-type": "application/json" };
  expect(await platform.call("POST", "/notes", "{a", { headers: json })).toMatchObject({ status: 400 });
  expect(await platform.call("GET", "/stream")).toMatchObject({ status: 200, body: "ab" });
  expect(await platform.call("GET", "/locked")).toMatchObject({
    status: 409,
    body: { status: 409, message: "It is locked", errorCode: "LOCKED" },
  });
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await platform.call("GET", "/broken")).toMatchObject({ status: 500 });
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test("pages of this machine may read the answers, pages of others get none", async () => {
  const from = (origin: string) => platform.call("OPTIONS", "/notes/1", undefined, { headers: { origin } });
  const near = await from("http://app.localhost:3000");
  expect([near.status, near.headers.get("access-control-allow-origin")]).toEqual([
    204,
    "http://app.localhost:3000",
  ]);
  const far = await from("https://localhost.example");
  expect([far.status, far.headers.get("access-control-allow-origin")]).toEqual([403, null]);
});

test("a reset brings the sample data back and drops everything else", async () => {
  await platform.call("POST", "/notes", {});
  expect((await platform.call("GET", "/notes/all")).body).toEqual(["sample", "{}"]);
  expect(await platform.call("POST", "/sandbox/reset")).toMatchObject({ status: 204 });
  expect((await platform.call("GET", "/notes/all")).body).toEqual(["sample"]);
});

test("a test can make the next calls fail or wait", async () => {
  const order = (fault: object) => platform.call("POST", "/sandbox/faults", fault);
  await order({ method: "GET", path: "/notes/", status: 503, body: { message: "Starting" }, times: 2 });
  expect(await platform.call("DELETE", "/notes/1")).toMatchObject({ status: 204 });
  expect(await platform.call("GET", "/notes/1")).toMatchObject({
    status: 503,
    body: { message: "Starting" },
  });
  expect(await platform.call("GET", "/notes/2")).toMatchObject({ status: 503 });
  expect(await platform.call("GET", "/notes/3")).toMatchObject({ status: 200 });
  await order({ path: "/notes/", delay: [100, 400], times: 8 });
  const start = performance.now();
  const asked = [..."12345678"];
  const arrived: string[] = [];
  await Promise.all(
    asked.map(async (id) => {
      await platform.call("GET", `/notes/${id}`);
      arrived.push(id);
    }),
  );
  expect(performance.now() - start).toBeGreaterThan(95);
  expect(arrived).not.toEqual(asked);
  expect(arrived.sort()).toEqual(asked);
});

test("a folder that another sandbox holds is left alone", async () => {
  const second = startSandbox({
    port: 0,
    folder: platform.folder,
    dataVersion: "1",
    tokens: platform.tokens,
    factories: [],
    reset: true,
  });
  await expect(second).rejects.toThrow(`${platform.address} uses`);
  expect(await platform.call("GET", "/notes/all")).toMatchObject({ status: 200, body: ["sample"] });
});

test("data of another version is set aside, and the samples are written anew", async () => {
  const { tokens } = platform;
  const folder = mkdtempSync(join(tmpdir(), "versions-"));
  const start = (dataVersion: string) =>
    startSandbox({ port: 0, folder, dataVersion, tokens, factories: [factory] });
  const first = await start("1");
  await fetch(`${first.address}/notes`, { method: "POST", body: '{"own":true}' });
  await first.stop();
  const second = await start("2");
  await second.stop();
  const third = await start("2");
  await third.stop();
  expect([first.setAside, third.setAside]).toEqual([undefined, undefined]);
  expect(readFileSync(join(`${second.setAside}`, "records.jsonl"), "utf8")).toContain("own");
  expect(readFileSync(join(folder, "records.jsonl"), "utf8")).toMatch(/^(?!.*own).*sample/s);
  rmSync(folder, { recursive: true });
});

import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import http, { type IncomingMessage, type RequestListener } from "node:http";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterEach, describe, expect, test } from "vitest";
import { builtPages } from "./built-pages.ts";
import { createCallbackServer } from "./callback-server.ts";
import { readEnvironment } from "./environment.ts";
import { startLocalServer } from "./local-server.ts";
import { listenOnLoopback } from "./loopback.ts";

const silent = { debug() {}, info() {}, warn() {}, error() {} };
const openings: (() => Promise<unknown>)[] = [];

afterEach(async () => {
  for (const close of openings.splice(0).reverse()) await close();
});

async function startTarget(handler: RequestListener): Promise<string> {
  const target = await listenOnLoopback(0, handler);
  openings.push(() => target.close());
  return `http://css.localhost:${target.port}`;
}

/** The app's server, with an index page and whatever else the test puts into its folder. */
async function startApp(variables: Record<string, string> = {}, files: Record<string, string> = {}) {
  const folder = await mkdtemp(join(tmpdir(), "lumetry-"));
  openings.push(() => rm(folder, { recursive: true }));
  for (const [name, content] of Object.entries({ "index.html": "<!--settings-->", ...files })) {
    await writeFile(join(folder, name), content);
  }
  const server = await startLocalServer({
    environment: readEnvironment({ PORT: "0", ...variables }, "linux"),
    configurationFolder: folder,
    pages: builtPages([folder]),
    log: silent,
  });
  openings.push(() => server.close());
  return { port: server.port, folder };
}

interface Call {
  path?: string;
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}

async function call(port: number, { path = "/proxy", method = "GET", headers, body }: Call) {
  const request = http.request({ port, path, method, headers, agent: false });
  request.end(body);
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    request.on("response", resolve).on("error", reject);
  });
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) };
}

describe("proxy", () => {
  test("forwards a call with the cookies meant for the target and without the page's own marks", async () => {
    let seen: { url?: string; headers: IncomingMessage["headers"]; body: string } | undefined;
    const target = await startTarget(async (request, response) => {
      seen = { url: request.url, headers: request.headers, body: await text(request) };
      response.writeHead(201, { "access-control-allow-origin": "*", "x-total": "3" }).end("made");
    });
    const { port } = await startApp();
    const answer = await call(port, {
      method: "POST",
      headers: {
        QVPROXYURL: `${target}/cms/files?filter=name%20eq%20%27a%2Bb%26c%27&x=1+2`,
        qvCookies: "a=1",
        cookie: "session=page",
        origin: `http://localhost:${port}`,
        referer: `http://localhost:${port}/`,
        "x-xsrf-token": "t",
        "sec-fetch-site": "same-origin",
        "sec-fetch-mode": "cors",
        "sec-fetch-dest": "empty",
        authorization: "Bearer token",
      },
      body: "content",
    });

    expect(seen).toMatchObject({
      url: "/cms/files?filter=name%20eq%20%27a%2Bb%26c%27&x=1+2",
      body: "content",
    });
    expect(seen?.headers).toEqual({
      host: new URL(target).host,
      cookie: "a=1",
      authorization: "Bearer token",
      connection: "keep-alive",
      "content-length": "7",
    });
    expect(answer).toMatchObject({ status: 201, body: "made", headers: { "x-total": "3" } });
    expect(answer.headers).not.toHaveProperty("access-control-allow-origin");
    expect(answer.headers.qvfinalurl).toMatch(`${target}/cms/files`);
  });

  test("sends calls without an address to the platform, below its path", async () => {
    const target = await startTarget((request, response) => response.end(request.url));
    const { port } = await startApp({ REACT_APP_BASE_URL: `${target}/eu/` });
    expect((await call(port, { path: "/proxy/cms/service?a=%2F&b" })).body).toBe("/eu/cms/service?a=%2F&b");
  });

  test("redirects resolve against the target, and credentials stay with its origin", async () => {
    const seen: string[] = [];
    const redirectTo = (locations: () => Record<string, string>) =>
      startTarget(async (request, response) => {
        const { url = "", headers } = request;
        seen.push([url, await text(request), headers.authorization, headers.cookie, headers["x-key"]].join());
        const location = locations()[url];
        response.writeHead(location ? 307 : 200, location ? { location } : {}).end("service");
      });
    const own: string = await redirectTo(() => ({ "/a/start": "/", "/": `${other}/away` }));
    const other = await redirectTo(() => ({ "/away": `${own}/back` }));
    const { port } = await startApp();
    const answer = await fetch(`http://localhost:${port}/proxy`, {
      method: "POST",
      body: "body",
      headers: { qvProxyUrl: `${own}/a/start`, qvCookies: "c", authorization: "t", "x-key": "k" },
    });
    expect(seen).toEqual(["/a/start,body,t,c,k", "/,body,t,c,k", "/away,body,,,", "/back,body,,,"]);
    expect([await answer.text(), answer.headers.get("qvfinalurl")]).toEqual(["service", `${own}/back`]);
  });

  test("a redirect to the app itself is refused", async () => {
    const { port } = await startApp();
    const target = await startTarget((_, response) =>
      response.writeHead(302, { location: `http://127.1:${port}/` }).end(),
    );
    const answer = await fetch(`http://localhost:${port}/proxy`, { headers: { qvProxyUrl: target } });
    expect(answer.status).toBe(502);
  });

  test("an answer is neither cached nor applied to the app's origin", async () => {
    const headers = { "clear-site-data": '"*"', "set-cookie": "a=1", "www-authenticate": "Basic" };
    const target = await startTarget((_, response) =>
      response.writeHead(401, { ...headers, "cache-control": "max-age=600" }).end(),
    );
    const { port } = await startApp();
    const answer = await call(port, { headers: { qvProxyUrl: target } });
    expect(Object.keys(headers).filter((name) => name in answer.headers)).toEqual([]);
    expect(answer.headers).toMatchObject({
      "cache-control": "no-store",
      "content-security-policy": "sandbox",
    });
  });

  test.each([
    ["200 OK\r\nContent-Length: 2\r\nContent-Disposition: attachment; filename=Müller.pdf", 200],
    ["200 OK\r\nContent-Length: 2\r\nTrailer: X-Sum", 200],
    ["200 O\u0001K\r\nContent-Length: 2", 200],
    ["099 Early\r\nContent-Length: 2", 502],
    ["101 Switching\r\nConnection: upgrade\r\nUpgrade: other", 502],
  ])("survives the answer %j", async (head, status) => {
    const target = await startTarget(({ socket }) => socket.end(`HTTP/1.1 ${head}\r\n\r\nok`, "latin1"));
    const { port } = await startApp();
    const answer = await call(port, { method: "POST", headers: { qvProxyUrl: target } });
    expect(answer.status).toBe(status);
    expect(answer.headers["content-disposition"]).toBe(/attachment.*/.exec(head)?.[0]);
  });

  test("survives a request that announces a trailer without sending chunks", async () => {
    const target = await startTarget((_, response) => response.end());
    const { port } = await startApp();
    const socket = connect(port, "localhost");
    socket.write(
      `GET /proxy HTTP/1.1\r\nHost: localhost:${port}\r\nqvProxyUrl: ${target}\r\nTrailer: X\r\nConnection: close\r\n\r\n`,
    );
    expect(await text(socket)).toMatch(/^HTTP\/1.1 200/);
  });

  test.each([
    ["no address", {}, 400, "no platform address is set"],
    ["no web address", { qvProxyUrl: "file:///etc/passwd" }, 400, "is not a web address"],
    ["a malformed user name", { qvProxyUrl: "http://a%:b@localhost/" }, 400, "can't be sent"],
    ["nobody listening", { qvProxyUrl: "http://localhost:1/" }, 502, "localhost:1 refuses connections"],
    ["a foreign origin", { origin: "http://evil.example" }, 403, "Only the app's own pages"],
    [
      "a request from another site's page",
      { "sec-fetch-site": "cross-site" },
      403,
      "Only the app's own pages",
    ],
    ["a name that only points here", { host: "evil.example" }, 403, "Only the app's own pages"],
  ])("answers %s with a reason", async (_, headers, status, reason) => {
    const { port } = await startApp();
    const answer = await call(port, { headers: headers as Record<string, string> });
    expect(answer.status).toBe(status);
    expect(JSON.parse(answer.body).message).toContain(reason);
  });

  test("an answer that breaks off reaches the page as broken", async () => {
    const target = await startTarget((_, response) => {
      response.writeHead(200, { "content-length": "100" });
      response.write("half", () => response.destroy());
    });
    const { port } = await startApp();
    await expect(call(port, { headers: { qvProxyUrl: target } })).rejects.toThrow("aborted");
  });

  test("a call that the page gives up ends at the target, too", async () => {
    let arrived = () => {};
    const arrival = new Promise<void>((resolve) => {
      arrived = resolve;
    });
    let closed = () => {};
    const closing = new Promise<void>((resolve) => {
      closed = resolve;
    });
    const target = await startTarget((_, response) => {
      response.on("close", closed);
      arrived();
    });
    const { port } = await startApp();
    const request = http.get({ port, path: "/proxy", headers: { qvProxyUrl: target } });
    request.on("error", () => {});
    await arrival;
    request.destroy();
    await closing;
  });

  test("a connection lives on after an answer that came before the target had read the body", async () => {
    const target = await startTarget((_, response) => response.writeHead(413).end("too large"));
    const { port } = await startApp();
    const agent = new http.Agent({ keepAlive: true, maxSockets: 1 });
    for (let round = 0; round < 40; round++) {
      const headers = { qvProxyUrl: target };
      const request = http.request({ port, path: "/proxy", method: "PUT", headers, agent });
      request.end(Buffer.alloc(5_000_000));
      const [answer] = await once(request, "response");
      expect(await text(answer)).toBe("too large");
    }
    agent.destroy();
  });

  test("a body waits at the page while the target doesn't read", async () => {
    const target = await startTarget((request) => request.pause());
    const { port } = await startApp();
    const request = http.request({ port, path: "/proxy", method: "POST", headers: { qvProxyUrl: target } });
    request.on("error", () => {});
    const piece = Buffer.alloc(1_000_000);
    let accepted = 0;
    const full = async (): Promise<void> => {
      while (request.write(piece)) accepted += piece.length;
      accepted += piece.length;
      const drained = new Promise((resolve) => request.once("drain", () => resolve(true)));
      const waited = new Promise((resolve) => setTimeout(() => resolve(false), 300));
      if (accepted < 100_000_000 && (await Promise.race([drained, waited]))) return full();
    };
    await full();
    request.destroy();
    expect(accepted).toBeLessThan(50_000_000);
  });
});

describe("pages", () => {
  test("answers about the host, reading the configuration file anew each time", async () => {
    const { port, folder } = await startApp();
    const ask = async () => (await call(port, { path: "/electron" })).body;
    expect(await ask()).toBe(
      '{"electron":false,"ignoreSubConfig":false,"debug":false,"useProxy":true,"customConfig":""}',
    );
    await writeFile(join(folder, "app.config.json"), '\uFEFF{"library": {}}');
    expect(JSON.parse(await ask()).customConfig).toBe('{"library": {}}');
  });

  test("writes the settings into the page, where no value ends the script", async () => {
    const { port } = await startApp({ REACT_APP_USERNAME: "</script><b>$&", OTHER: "secret" });
    const { body } = await call(port, { path: "/?version=1&action=viewTask" });
    const [, json = ""] = /^<script [^>]*id="lumetry-settings">(.*)<\/script>$/.exec(body) ?? [];
    expect(json).not.toContain("<");
    expect(JSON.parse(json)).toEqual({ REACT_APP_USERNAME: "</script><b>$&" });
  });

  test("serves the files of its folder and nothing else", async () => {
    const { port } = await startApp({}, { "a b.json": "{}" });
    const file = await call(port, { path: "/a%20b.json" });
    expect(file).toMatchObject({
      status: 200,
      headers: { "content-type": "application/json; charset=utf-8" },
    });
    const again = { path: "/a%20b.json", headers: { "if-none-match": String(file.headers.etag) } };
    expect(await call(port, again)).toMatchObject({ status: 304, body: "" });
    for (const path of ["/missing", "/", "/..%2f..%2fetc%2fpasswd", "/../../etc/passwd", "/%", "/a%00"]) {
      expect((await call(port, { path })).status, path).toBe(path === "/" ? 200 : 404);
    }
    expect((await call(port, { path: "/", headers: { host: "evil.example" } })).status).toBe(403);
  });
});

test("the callback server hands the query on as it came, and runs once", async () => {
  const { port, close } = await listenOnLoopback(0, () => {});
  await close();
  const callbacks = createCallbackServer(port, "http://localhost:5000", silent);
  openings.push(() => callbacks.stopTempServer());
  await Promise.all([callbacks.startTempServer(), callbacks.startTempServer()]);
  const query = "?action=orgSelect&code=a%2Bb+c%26d&state=x=y";
  for (const [path, location] of [
    [`/login/oauth2/code${query}`, `http://localhost:5000${query}`],
    ["/kzr-cli/auth-callback", "http://localhost:5000"],
  ] as const) {
    expect(await call(port, { path })).toMatchObject({ status: 302, headers: { location } });
  }
  await callbacks.stopTempServer();
  await expect(call(port, { path: "/login/oauth2/code" })).rejects.toThrow("ECONNREFUSED");
});

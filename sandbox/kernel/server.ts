import { rmSync } from "node:fs";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { join } from "node:path";
import { send } from "./answer.ts";
import { readBody } from "./body.ts";
import { readCaller } from "./caller.ts";
import { corsHeaders, refuseStrangers } from "./cors.ts";
import { listen } from "./listen.ts";
import { pageRoutes } from "./page.ts";
import { Router } from "./router.ts";
import { type Answer, type Call, type Family, Refusal } from "./service.ts";
import { FolderStore } from "./store.ts";
import type { Tokens } from "./tokens.ts";

export interface SandboxOptions {
  /** 0 takes any free port. */
  port: number;
  folder: string;
  tokens: Tokens;
  families: Family[];
}

export interface Sandbox {
  port: number;
  /** Throws all data away and brings the sample data back. */
  reset(): Promise<void>;
  stop(): Promise<void>;
}

/** The families on one store. A reset replaces it whole, so nothing old can linger in a family. */
interface World {
  store: FolderStore;
  router: Router;
}

export async function startSandbox({ port, folder, tokens, families }: SandboxOptions): Promise<Sandbox> {
  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(corsHeaders(request))) response.setHeader(name, value);
    await send(response, await answer(request, (await world).router, tokens));
  }

  const listening = listen(port, () =>
    createServer({ keepAliveTimeout: 75_000, maxHeaderSize: 65_536 }, (request, response) => {
      void handle(request, response);
    }),
  );
  let world = listening.then(() => openWorld(folder, tokens, families));
  await world;
  const servers = await listening;

  return {
    port: servers.port,
    async reset() {
      world = world.then(({ store }) => {
        store.close();
        clearData(folder);
        return openWorld(folder, tokens, families);
      });
      await world;
    },
    async stop() {
      await Promise.all(servers.all.map(close));
      (await world).store.close();
    },
  };
}

async function openWorld(folder: string, tokens: Tokens, families: Family[]): Promise<World> {
  const store = new FolderStore(folder);
  const services = families.map((family) => family(store, tokens));
  const seeded = store.collection<{ time: string }>("sandbox/seeded");
  for (const { name, seed } of services) {
    if (seeded.get(name)) continue;
    await seed?.();
    seeded.put(name, { time: new Date().toISOString() });
  }
  return { store, router: new Router([...pageRoutes, ...services.flatMap(({ routes }) => routes)]) };
}

export function clearData(folder: string): void {
  rmSync(join(folder, "records.jsonl"), { force: true });
  rmSync(join(folder, "blobs"), { recursive: true, force: true, maxRetries: 5 });
}

async function answer(request: IncomingMessage, router: Router, tokens: Tokens): Promise<Answer> {
  try {
    refuseStrangers(request);
    const { method = "GET", url = "/", headers } = request;
    if (method === "OPTIONS") return { status: 204 };
    const [path = "/", query = ""] = split(url);
    const found = router.find(method, path);
    if ("allowed" in found) {
      const { allowed } = found;
      if (!allowed.length) throw new Refusal(404, `Nothing answers ${path}`, { errorCode: "NOT_FOUND" });
      return refused(
        new Refusal(405, `${path} doesn't take ${method}`, { errorCode: "METHOD_NOT_ALLOWED" }),
        { allow: allowed.join(", ") },
      );
    }
    const { route, params } = found;
    let body: Promise<unknown> | undefined;
    const call: Call = {
      method,
      path,
      params,
      query: new URLSearchParams(query),
      headers,
      caller: readCaller(route, headers, tokens),
      origin: `http://${headers.host}`,
      body<T>() {
        body ??= readBody(request);
        return body as Promise<T>;
      },
      request,
    };
    return await route.answer(call);
  } catch (error) {
    return refused(error);
  }
}

function split(url: string): [string, string] {
  const mark = url.indexOf("?");
  return mark < 0 ? [url, ""] : [url.slice(0, mark), url.slice(mark + 1)];
}

function refused(error: unknown, headers: Record<string, string> = {}): Answer {
  if (error instanceof Refusal) return { status: error.status, headers, body: error.body };
  if (error instanceof URIError) return refused(new Refusal(400, "The path is not well encoded"));
  console.error(error);
  return refused(new Refusal(500, "The sandbox failed; its log says why", { errorCode: "INTERNAL_ERROR" }));
}

function close(server: Server): Promise<void> {
  return new Promise((done) => {
    server.close(() => done());
    server.closeAllConnections();
  });
}

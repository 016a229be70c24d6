import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { send } from "./answer.ts";
import { claimFolder } from "./claim.ts";
import { controls } from "./controls.ts";
import { corsHeaders, refuseStrangers } from "./cors.ts";
import { dispatch, refusalOf, targetOf } from "./dispatch.ts";
import { Faults } from "./faults.ts";
import { listen } from "./listen.ts";
import { pageRoutes } from "./page.ts";
import { Router } from "./router.ts";
import type { Answer, Family } from "./service.ts";
import type { Tokens } from "./tokens.ts";
import { clearWorld, openWorld } from "./world.ts";

export interface SandboxOptions {
  /** 0 takes any free port. */
  port: number;
  folder: string;
  /** Starts with nothing but the sample data. */
  reset?: boolean;
  tokens: Tokens;
  families: Family[];
}

export interface Sandbox {
  address: string;
  stop(): Promise<void>;
}

export async function startSandbox(options: SandboxOptions): Promise<Sandbox> {
  const { folder, tokens, families } = options;
  const faults = new Faults();
  const own = new Router([...pageRoutes, ...controls(folder, faults, reset)]);

  async function answer(request: IncomingMessage): Promise<Answer> {
    try {
      refuseStrangers(request);
      if (request.method === "OPTIONS") return { status: 204 };
      const target = targetOf(request);
      if ("route" in own.find(target.method, target.path))
        return await dispatch(request, target, own, tokens);
      const injected = await faults.strike(target.method, target.path);
      if (injected) return injected;
      const { router, store } = await world;
      try {
        return await dispatch(request, target, router, tokens);
      } finally {
        // An acknowledged change must survive a crash.
        store.flush();
      }
    } catch (error) {
      return refusalOf(error);
    }
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(corsHeaders(request))) response.setHeader(name, value);
    try {
      await send(response, await answer(request));
    } catch (error) {
      // An answer that can't be written, such as one with a line break in a header, is its family's fault.
      console.error(error);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    }
  }

  async function open() {
    const { port, servers } = await listening;
    const address = `http://localhost:${port}`;
    try {
      await claimFolder(folder, address);
      if (options.reset) clearWorld(folder);
      return { address, ...(await openWorld(folder, tokens, address, families)) };
    } catch (error) {
      await Promise.all(servers.map(close));
      throw error;
    }
  }

  /** Calls that arrive meanwhile wait for the new world. */
  async function reset(): Promise<void> {
    faults.clear();
    world = world.then(async ({ address, store, stop }) => {
      stop();
      store.close();
      clearWorld(folder);
      return { address, ...(await openWorld(folder, tokens, address, families)) };
    });
    await world;
  }

  const listening = listen(options.port, () =>
    createServer({ keepAliveTimeout: 75_000, maxHeaderSize: 65_536 }, (request, response) => {
      void handle(request, response);
    }),
  );
  let world = open();
  const { address } = await world;

  return {
    address,
    async stop() {
      const [{ servers }, { store, stop }] = await Promise.all([listening, world]);
      stop();
      await Promise.all(servers.map(close));
      store.close();
    },
  };
}

function close(server: Server): Promise<void> {
  return new Promise((done) => {
    server.close(() => done());
    server.closeAllConnections();
  });
}

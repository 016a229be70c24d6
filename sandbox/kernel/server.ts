import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { send } from "./answer.ts";
import { clearData, openBackend, setAsideOtherVersion } from "./backend.ts";
import { controls } from "./controls.ts";
import { corsHeaders, rejectForeignOrigins } from "./cors.ts";
import { dispatch, errorAnswer, targetOf } from "./dispatch.ts";
import { Faults } from "./faults.ts";
import { claimFolder } from "./folder-lock.ts";
import { listen } from "./listen.ts";
import { pageRoutes } from "./page.ts";
import { Router } from "./router.ts";
import type { Answer, ServiceFactory } from "./service.ts";
import type { Tokens } from "./tokens.ts";

export interface SandboxOptions {
  /** 0 takes any free port. */
  port: number;
  folder: string;
  /** Starts with nothing but the sample data. */
  reset?: boolean;
  /** Version of the sample data and of the records' form. Data of another version is set aside. */
  dataVersion: string;
  tokens: Tokens;
  factories: ServiceFactory[];
}

export interface Sandbox {
  address: string;
  /** Folder with the data of another version, if this start has set it aside. */
  setAside?: string;
  stop(): Promise<void>;
}

export async function startSandbox(options: SandboxOptions): Promise<Sandbox> {
  const { folder, tokens, factories } = options;
  const faults = new Faults();
  const own = new Router([...pageRoutes, ...controls(folder, faults, reset)]);

  async function answer(request: IncomingMessage): Promise<Answer> {
    try {
      rejectForeignOrigins(request);
      if (request.method === "OPTIONS") return { status: 204 };
      const target = targetOf(request);
      if ("route" in own.find(target.method, target.path))
        return await dispatch(request, target, own, tokens);
      return await faults.answer(target.method, target.path, async () => {
        const { router, store } = await backend;
        try {
          return await dispatch(request, target, router, tokens);
        } finally {
          // An acknowledged change must survive a crash. What can be read can be so while the disk is full.
          if (target.method !== "GET") store.flush();
        }
      });
    } catch (error) {
      return errorAnswer(error);
    }
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(corsHeaders(request))) response.setHeader(name, value);
    try {
      await send(response, await answer(request));
    } catch (error) {
      // A service returned an answer that can't be sent, such as one with a line break in a header.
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
      if (options.reset) clearData(folder);
      setAside = setAsideOtherVersion(folder, options.dataVersion);
      return { address, ...(await openBackend(folder, tokens, address, factories)) };
    } catch (error) {
      await Promise.all(servers.map(close));
      throw error;
    }
  }

  /** Calls that arrive during a reset wait for it to finish. */
  async function reset(): Promise<void> {
    faults.clear();
    backend = backend.then(async ({ address, store, stop }) => {
      stop();
      store.close();
      clearData(folder);
      return { address, ...(await openBackend(folder, tokens, address, factories)) };
    });
    await backend;
  }

  let setAside: string | undefined;
  const listening = listen(options.port, () =>
    createServer({ keepAliveTimeout: 75_000, maxHeaderSize: 65_536 }, (request, response) => {
      void handle(request, response);
    }),
  );
  let backend = open();
  const { address } = await backend;

  return {
    address,
    setAside,
    async stop() {
      const [{ servers }, { store, stop }] = await Promise.all([listening, backend]);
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

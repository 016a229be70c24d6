import { randomBytes } from "node:crypto";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Claims, type ServiceFactory, startSandbox, Tokens } from "#sandbox/kernel";
import { mainSubscription } from "#sandbox/tenant";

export interface Reply<T> {
  status: number;
  headers: Headers;
  /** Parsed when it is JSON, else the text. */
  body: T;
}

/** The sample developer in the main subscription, with every right. */
const developer: Claims = {
  sub: "m.keller",
  email: "m.keller@nw.example",
  tenant_id: mainSubscription.tenantId,
  contract_id: mainSubscription.id,
  role: [`tenant_admin@${mainSubscription.tenantId}`, `application_admin@${mainSubscription.id}`],
};

/**
 * A sandbox for one test file, with a free port and a folder of its own. Services whose sample data it needs come from
 * `withSamples`, which imports those of all services.
 */
export async function openSandbox(factories: ServiceFactory[]) {
  const folder = await mkdtemp(join(tmpdir(), "sandbox-"));
  const tokens = new Tokens(randomBytes(32));
  const sandbox = await startSandbox({ port: 0, folder, dataVersion: "1", tokens, factories });
  const { address } = sandbox;

  return {
    address,
    folder,
    tokens,

    /** Calls as the sample developer, whose claims a test may change. Objects and lists are sent as JSON. */
    async call<T = unknown>(
      method: string,
      path: string,
      body?: unknown,
      { claims = {}, headers = {} }: { claims?: Claims; headers?: Record<string, string> } = {},
    ): Promise<Reply<T>> {
      const isRaw = body === undefined || typeof body === "string" || body instanceof FormData;
      const response = await fetch(address + path, {
        method,
        redirect: "manual",
        headers: {
          authorization: `Bearer ${tokens.sign({ ...developer, token_use: "access", ...claims }, 60)}`,
          ...(isRaw ? {} : { "content-type": "application/json" }),
          ...headers,
        },
        body: isRaw ? body : JSON.stringify(body),
      });
      const text = await response.text();
      const isJson = response.headers.get("content-type")?.includes("json");
      return { status: response.status, headers: response.headers, body: isJson ? JSON.parse(text) : text };
    },

    async close(): Promise<void> {
      await sandbox.stop();
      await rm(folder, { recursive: true, force: true });
    },
  };
}

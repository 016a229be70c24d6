import type { DemoAccounts } from "#shell/context";
import { buildSetting } from "#shell/settings";

export interface DemoState {
  demoAuthAccounts: DemoAccounts;
  isDemoAuthAuthenticated: boolean;
  demoAuthError: string | null;
}

interface DemoTokenExchangeOptions {
  /** Where tokens are exchanged for accounts. */
  apiUrl?: string;
  /** The one origin whose messages may carry a token. */
  parentOrigin?: string;
  /** Called after every exchange, successful or not. */
  onTokenProcessed(state: DemoState): void;
  /** Ends listening for tokens. */
  signal: AbortSignal;
}

const noAccounts: DemoAccounts = {
  Zephon: null,
  Communications: null,
  Messaging: null,
  Signature: null,
  Intelligence: null,
  Capture: null,
};

/** A hosting demo page names the token in the address, behind a fixed mark such as "#token=". */
const markLength = 7;

/**
 * A demo page hands the app a token, in the address or by message, which a demo service exchanges for one
 * ready-made account a service.
 */
export function startDemoTokenExchange({
  apiUrl = buildSetting("REACT_APP_API_URL"),
  parentOrigin = buildSetting("REACT_APP_PARENT_ORIGIN"),
  onTokenProcessed,
  signal,
}: DemoTokenExchangeOptions): void {
  let demoAuthAccounts = noAccounts;

  async function exchange(token: unknown): Promise<void> {
    try {
      demoAuthAccounts = await requestAccounts(apiUrl, token);
      onTokenProcessed({ demoAuthAccounts, isDemoAuthAuthenticated: true, demoAuthError: null });
    } catch (error) {
      const demoAuthError = (error as Error).message;
      onTokenProcessed({ demoAuthAccounts, isDemoAuthAuthenticated: false, demoAuthError });
    }
  }

  window.addEventListener(
    "message",
    ({ origin, data }: MessageEvent<unknown>) => {
      if (origin === parentOrigin && data) void exchange(data);
    },
    { signal },
  );

  const token = window.location.hash.slice(markLength);
  if (!token) return;
  // The token must not stay in the address, nor in the history.
  window.history.replaceState(null, "", window.location.pathname);
  void exchange(token);
}

async function requestAccounts(apiUrl: string, token: unknown): Promise<DemoAccounts> {
  const answer = await fetch(apiUrl, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ token }),
  });
  if (!answer.ok) throw new Error("Token exchange failed");
  const given = ((await answer.json()) ?? {}) as Partial<DemoAccounts>;
  const accounts = { ...noAccounts };
  for (const name of Object.keys(noAccounts) as (keyof DemoAccounts)[]) accounts[name] = given[name] || null;
  if (Object.values(accounts).every((account) => account === null)) {
    throw new Error("No valid account settings received");
  }
  return accounts;
}

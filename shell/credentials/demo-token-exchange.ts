import { messageOf } from "#base/result";
import type { DemoAccounts } from "#shell/context";
import { installationSetting } from "#shell/settings";

export interface DemoState {
  demoAuthAccounts: DemoAccounts;
  isDemoAuthAuthenticated: boolean;
  /** Why the last exchange failed. */
  demoAuthError: string | null;
}

interface DemoTokenExchangeOptions {
  /** Where tokens are exchanged for accounts. */
  apiUrl?: string;
  /** The one origin whose messages may carry a token. */
  parentOrigin?: string;
  /** Called after every exchange, successful or not. */
  onTokenProcessed(state: DemoState): void;
}

/** The token follows a prefix of seven characters in the fragment, such as "#token=". */
const prefixLength = 7;

const noAccounts: DemoAccounts = {
  Zephon: null,
  Communications: null,
  Messaging: null,
  Signature: null,
  Intelligence: null,
  Capture: null,
};

/**
 * A demo page hands the app a token, in the address or by message. A demo service exchanges it for ready-made
 * accounts of the document services.
 */
export class DemoTokenExchange implements DemoState {
  demoAuthAccounts = noAccounts;
  isDemoAuthAuthenticated = false;
  demoAuthError: string | null = null;

  readonly #apiUrl: string;
  readonly #onTokenProcessed: (state: DemoState) => void;
  readonly #listening = new AbortController();

  constructor({
    apiUrl = installationSetting("REACT_APP_API_URL"),
    parentOrigin = installationSetting("REACT_APP_PARENT_ORIGIN"),
    onTokenProcessed,
  }: DemoTokenExchangeOptions) {
    this.#apiUrl = apiUrl;
    this.#onTokenProcessed = onTokenProcessed;
    window.addEventListener(
      "message",
      ({ origin, data }: MessageEvent<unknown>) => {
        if (origin === parentOrigin && data) void this.#exchange(data);
      },
      this.#listening,
    );
    const token = window.location.hash.slice(prefixLength);
    if (!token) return;
    // The token must not stay in the address, nor in the history.
    window.history.replaceState(null, "", window.location.pathname);
    void this.#exchange(token);
  }

  /** Takes no more tokens. */
  stop(): void {
    this.#listening.abort();
  }

  async #exchange(token: unknown): Promise<void> {
    try {
      this.demoAuthAccounts = await requestAccounts(this.#apiUrl, token);
      this.isDemoAuthAuthenticated = true;
      this.demoAuthError = null;
    } catch (error) {
      this.isDemoAuthAuthenticated = false;
      this.demoAuthError = messageOf(error);
    }
    const { demoAuthAccounts, isDemoAuthAuthenticated, demoAuthError } = this;
    this.#onTokenProcessed({ demoAuthAccounts, isDemoAuthAuthenticated, demoAuthError });
  }
}

async function requestAccounts(apiUrl: string, token: unknown): Promise<DemoAccounts> {
  const answer = await fetch(apiUrl, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ token }),
  });
  if (!answer.ok) throw new Error("Token exchange failed");
  const given: Partial<DemoAccounts> | null = await answer.json();
  const accounts = { ...noAccounts };
  for (const name of Object.keys(noAccounts) as (keyof DemoAccounts)[]) {
    accounts[name] = given?.[name] || null;
  }
  if (Object.values(accounts).every((account) => account === null)) {
    throw new Error("No valid account settings received");
  }
  return accounts;
}

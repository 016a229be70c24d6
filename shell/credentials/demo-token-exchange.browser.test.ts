import { afterEach, expect, test, vi } from "vitest";
import { type DemoState, DemoTokenExchange } from "./demo-token-exchange.ts";

const sent: unknown[] = [];
let exchange: DemoTokenExchange;

function begin(answer: () => Response) {
  vi.stubGlobal("fetch", async (_url: string, { body }: RequestInit) => {
    sent.push(JSON.parse(String(body)));
    return answer();
  });
  const states: DemoState[] = [];
  exchange = new DemoTokenExchange({
    apiUrl: "https://demo/exchange",
    parentOrigin: "https://parent",
    onTokenProcessed: (state) => states.push(state),
  });
  return states;
}

const post = (data: unknown, origin = "https://parent") =>
  window.dispatchEvent(new MessageEvent("message", { data, origin }));

afterEach(() => {
  exchange.stop();
  sent.length = 0;
  window.history.replaceState(null, "", window.location.pathname + window.location.search);
});

test("a token in the address is exchanged and taken out of it", async () => {
  const address = window.location.pathname + window.location.search;
  window.history.replaceState(null, "", "#token=abc");
  const states = begin(() => Response.json({ Zephon: { Url: "z" }, Capture: "" }));
  await vi.waitFor(() => expect(states).toHaveLength(1));
  expect(sent).toEqual([{ token: "abc" }]);
  expect(window.location.hash + window.location.search).toBe("");
  expect(states[0]).toMatchObject({
    isDemoAuthAuthenticated: true,
    demoAuthError: null,
    demoAuthAccounts: { Zephon: { Url: "z" }, Capture: null, Signature: null },
  });
  window.history.replaceState(null, "", address);
});

test("a message counts only from the parent's origin and with a token", async () => {
  const states = begin(() => Response.json({}));
  post("abc", "https://elsewhere");
  post("");
  post("def");
  await vi.waitFor(() => expect(states).toHaveLength(1));
  expect(sent).toEqual([{ token: "def" }]);
  expect(states[0]?.demoAuthError).toBe("No valid account settings received");
});

test("a failure keeps the accounts that are there", async () => {
  let status = 200;
  const states = begin(() => Response.json({ Capture: { Url: "c" } }, { status }));
  post("one");
  await vi.waitFor(() => expect(states).toHaveLength(1));
  status = 500;
  post("two");
  await vi.waitFor(() => expect(states).toHaveLength(2));
  expect(states[1]).toMatchObject({
    isDemoAuthAuthenticated: false,
    demoAuthError: "Token exchange failed",
    demoAuthAccounts: { Capture: { Url: "c" } },
  });
});

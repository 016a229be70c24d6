/*
 * Checks the route that exchanges a demo token for accounts, on a sandbox opened with the demo
 * service. One platform serves the whole file and is closed at the end.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { openSandbox } from "#sandbox/testing";
import { demoAccounts } from "./index.ts";

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([demoAccounts]);
});
afterAll(() => platform.close());

test("a demo token gives accounts at the sandbox's own address, any other text gives none", async () => {
  const exchange = (token: unknown) => platform.call("POST", "/demo/exchange-token", { token });
  const Token = platform.tokens.sign({ email: "m.keller@nw.example" }, 60);
  const { status, body } = await exchange(Token);
  expect([status, body]).toEqual([
    200,
    expect.objectContaining({
      Zephon: null,
      Messaging: { Url: platform.address, Token },
      Communications: expect.objectContaining({ UserName: "m.keller@nw.example" }),
    }),
  ]);
  // The route turns the token into text first, so a missing one is read as "undefined" and refused
  // like the rest.
  for (const token of ["a.b.c", "", undefined, platform.tokens.sign({}, 0)]) {
    expect(await exchange(token)).toMatchObject({ status: 401 });
  }
});

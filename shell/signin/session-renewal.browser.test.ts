import { expect, test, vi } from "vitest";
import { clientStorage } from "./client-storage.ts";
import { renewSession } from "./session-renewal.ts";

const storage = clientStorage({ storage: "local", storageKeyPrefix: "ROCP_a " });

const store = (token: string, isOld = false) => {
  const entries = { token, refreshToken: "r", tokenExpire: isOld ? 0 : 1e10, refreshTokenExpire: 1e10 };
  for (const [name, value] of Object.entries(entries))
    localStorage.setItem(`ROCP_a ${name}`, JSON.stringify(value));
};

const refuse = () => Promise.reject(Object.assign(new Error("invalid_grant"), { status: 400 }));

test("one window at a time renews the session; a refusal ends it for good unless another has stored a newer token", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const onExpired = vi.fn();
  const refresh = vi.fn(() => store("new"));
  store("old", true);
  await Promise.all([1, 2, 3].map(() => renewSession(storage, refresh, onExpired)));
  expect(refresh).toHaveBeenCalledTimes(1);

  store("old", true);
  const refuseLate = () => {
    store("of another window");
    return refuse();
  };
  await renewSession(storage, refuseLate, onExpired);
  expect(onExpired).not.toHaveBeenCalled();
  store("old", true);
  await renewSession(storage, refuse, onExpired);
  expect(onExpired).toHaveBeenCalledTimes(1);

  await renewSession(storage, refresh, onExpired);
  expect(refresh).toHaveBeenCalledTimes(1);
});

import { expect, test } from "vitest";
import type { StoredSignIn } from "./client-storage.ts";
import { findSignInTask } from "./sign-in-task.ts";

const none = { underWay: false, inPopup: false, session: "none" } as const;

test.each<[string, Partial<StoredSignIn>, string]>([
  ["", {}, "none"],
  ["?code=a&state=b", {}, "none"],
  ["?code=a&state=b", { underWay: true }, "redirect"],
  ["?error=access_denied", { underWay: true, inPopup: true }, "popup"],
  ["?autologin=true", { underWay: true }, "startOver"],
  ["?autologin=true", {}, "signIn"],
  ["?autologin=true", { session: "valid" }, "none"],
  ["?autologin=true", { session: "stale" }, "renew"],
  ["?autologin=true", { session: "ended" }, "signIn"],
  ["?forcelogin=true", { session: "valid" }, "signIn"],
  ["?id=7", { session: "ended" }, "expired"],
])("a page with the query %j and the stored sign-in %j has the task %s", (search, stored, task) => {
  expect(findSignInTask(search, { ...none, ...stored }, true)).toBe(task);
});

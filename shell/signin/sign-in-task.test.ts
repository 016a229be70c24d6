import { expect, test } from "vitest";
import { findSignInTask, type SignInTask } from "./sign-in-task.ts";

const redirect = { inPopup: false };
const popup = { inPopup: true };

test.each<[string, { inPopup: boolean } | null, boolean, SignInTask]>([
  ["", null, true, "none"],
  ["?code=a&state=b", redirect, true, "redirect"],
  ["?error=access_denied", popup, false, "popup"],
  ["?autologin=true", redirect, false, "none"],
  ["?autologin=true", popup, false, "signIn"],
  ["?autologin=true", null, true, "none"],
  ["?forcelogin=true", null, true, "signIn"],
])(
  "a page with the query %j, the started sign-in %j and a session: %j has the task %s",
  (search, started, hasSession, task) => {
    expect(findSignInTask(search, started, hasSession, true)).toBe(task);
  },
);

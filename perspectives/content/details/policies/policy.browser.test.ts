import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { approval, readPolicy } from "./policy.ts";

test("approves in the name of the developer, and sends back to review in nobody's", () => {
  updateAppContext({ userId: "m.keller" });
  const policy = (approved_state: string) => readPolicy("retention", { id: "1", approved_state });
  expect(approval(policy("review"))).toEqual({
    approved_date: expect.stringMatching(/^\d{4}-\d\d-\d\dT.*Z$/),
    approved_state: "approved",
    approver: "m.keller",
  });
  expect(approval(policy("approved"))).toEqual({
    approved_date: null,
    approved_state: "review",
    approver: null,
  });
});

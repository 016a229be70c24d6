/*
 * Switches the signed-in person by replacing the token and counts the drafts that each one sees.
 */
import { expect, test, vi } from "vitest";
import { updateAppContext } from "#shell/context";
import { callForms } from "./form-service.ts";

test("each person of a tenant has drafts of their own", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  // Only `sub` differs between the tokens, so the owner keys share their tenant and differ in the
  // person.
  const enter = (sub: string) =>
    updateAppContext({ baseUrl: "https://one.example", token: `.${btoa(JSON.stringify({ sub }))}.` });
  const count = async () => {
    const drafts = await callForms("listLocalForms", {});
    return drafts.ok ? drafts.data.length : drafts.reason;
  };
  enter("ada");
  const form = { namespace: "claims", name: "payout", displayName: "Payout", description: "" };
  const properties = { amount: { type: "number" } };
  const schema = { defaultLocale: "en", schema: { $id: "root", type: "object", properties, required: [] } };
  expect(await callForms("createForm", { ...form, schema: JSON.stringify(schema) })).toMatchObject({
    ok: true,
  });
  // The first call noted ada as the tenant's first person, so eve's drafts get a name with her own
  // `sub` in it.
  enter("eve");
  expect(await count()).toBe(0);
  enter("ada");
  expect(await count()).toBe(1);
});

import { createElement } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { type ContentObject, readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { render } from "#shell/widgets/testing";
import DeletePolicyDialog from "./delete-policy-dialog.tsx";
import { approval, readPolicy } from "./policy.ts";
import PolicyStatusDialog from "./policy-status-dialog.tsx";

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

test.each([
  { name: "Delete", Dialog: DeletePolicyDialog, line: "DELETE /cms/instances/file/cms_file/b/policies/tax" },
  {
    name: "Approve",
    Dialog: PolicyStatusDialog,
    line: "PUT /cms/instances/file/cms_file/b/policies/tax/approver",
  },
])(
  "$name goes to the version that somebody has added since the list was loaded",
  async ({ name, Dialog, line }) => {
    updateAppContext({ baseUrl: "https://a.example", useProxy: false });
    const version = (id: string, latest: boolean) => ({ id, latest, category: "file", type: "cms_file" });
    const sent: string[] = [];
    answerCalls((call) => {
      if (!call.line.startsWith("GET")) sent.push(call.line);
      if (call.line.includes("/versions?")) return { _embedded: { collection: [version("b", true)] } };
      return version(call.line.split("/").at(-1) ?? "", !call.line.endsWith("/a"));
    });
    const object = readContentObject({ ...version("a", true), name: "Report" }) as ContentObject;
    render(createElement(Dialog, { object, policy: readPolicy("retention", { id: "tax" }), onClose() {} }));
    await page.getByRole("button", { name, exact: true }).click();
    await expect.poll(() => sent).toEqual([line]);
  },
);

/*
 * Runs adoptForms on a small process whose three tasks cover its three outcomes: a form replaced,
 * kept, or not found. The form list comes from an answered call, and the result is read back in
 * the form the modeler works with.
 */
import { expect, test } from "vitest";
import { dataOr } from "#base/result";
import { fromRuntimeModelJson } from "#perspectives/process/services";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { adoptForms } from "./adopt-forms.ts";

/**
 * An exported task keeps the form's id and version apart; once opened they are one text, such as
 * "there|v".
 */
const task = (name: string, form: string, variable: string) => ({
  stencil: { id: "UserTask" },
  properties: { name, formkeydefinition: form, formVersionId: "v", formDataVariableName: variable },
});

// "there" is unknown here, but claims$payout names the listed form "here", so the task and the
// data object both get "here|v1". "kept" is a listed id and stays at version v, although its
// variable names no listed form. "gone" matches neither way, so it stays and is warned about.
test("a process from another tenant shows the forms that have the same names here, and one without a namesake is named", async () => {
  updateAppContext({ baseUrl: "https://one.example", token: "t", useProxy: false });
  const form = (id: string, name: string) => ({ id, versionId: "v1", name, namespace: "claims" });
  answerCalls(() => ({ definitions: [form("here", "payout"), form("kept", "intake")] }));
  const adopted = await adoptForms({
    properties: {
      dataproperties: { items: [{ property_type: "form", dataproperty_formid: "there|v" }] },
    },
    childShapes: [
      task("Approve", "there", "claims$payout"),
      task("Take in", "kept", "claims$other"),
      task("Ask", "gone", "claims$feedback"),
    ],
  });
  const { model, warnings } = dataOr(adopted, { model: {}, warnings: [] });
  expect(fromRuntimeModelJson(model)).toMatchObject({
    properties: { dataproperties: { items: [{ dataproperty_formid: "here|v1" }] } },
    childShapes: ["here|v1", "kept|v", "gone|v"].map((formversionid) => ({ properties: { formversionid } })),
  });
  expect(warnings).toEqual([expect.stringMatching(/^The form of Ask was not found/)]);
});

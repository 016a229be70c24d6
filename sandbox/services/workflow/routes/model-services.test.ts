/*
 * Sends models through the conversion and validation routes of the process family and checks both
 * directions, as well as the answers to files that can't be read. The tests share one sandbox,
 * which works because the routes store nothing between calls.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ValidationIssue } from "#sandbox/models/bpmn";
import { processFamily } from "#sandbox/services/workflow-records";
import { openSandbox } from "#sandbox/testing";
import { modelServiceRoutes } from "./model-services.ts";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  sandbox = await openSandbox([
    () => ({ name: "models", routes: modelServiceRoutes({ family: processFamily }) }),
  ]);
});
afterAll(() => sandbox.close());

const ask = <Body>(service: string, modelType: string, modelContent: unknown) =>
  sandbox.call<Body>("POST", `/workflow/v1/models/${service}`, { modelType, modelContent });
const base64 = (text: string) => Buffer.from(text).toString("base64");

test("a model goes out as XML in base64 and comes back as it was", async () => {
  // The name has letters outside ASCII, so the round trip also shows that the text survives the
  // encoding as bytes and base64.
  const start = { resourceId: "s", stencil: { id: "StartNoneEvent" }, properties: { name: "Größe" } };
  const model = { properties: { process_id: "p" }, childShapes: [start] };
  const xml = await ask<{ modelContent: string }>("conversion", "json", model);
  expect(Buffer.from(xml.body.modelContent, "base64").toString()).toContain('name="Größe"');
  const back = await ask("conversion", "xml", xml.body.modelContent);
  expect(back).toMatchObject({ status: 200, body: { modelContent: model } });

  // As JSON the model gets the full check, which finds one issue at s. The same model as XML gives
  // none, because reading it succeeds.
  const issues = await ask<ValidationIssue[]>("validation", "json", model);
  expect(issues).toMatchObject({ status: 200, body: [{ activityId: "s", warning: false }] });
  // A drawing that lacks something can be read all the same.
  expect((await ask("validation", "xml", xml.body.modelContent)).body).toEqual([]);
});

test("a file that can't be read is refused with the parser's text and line", async () => {
  const problem = "Line 2, column 4: unexpected close tag.";
  const refused = await ask("conversion", "xml", base64("<a>\n</b>"));
  expect(refused).toMatchObject({ status: 400, body: { message: problem } });
  // The same file that conversion refuses with status 400 is a normal result for validation, which
  // lists the problem as an issue.
  const { body } = await ask("validation", "xml", base64("<a>\n</b>"));
  expect(body).toMatchObject([{ validatorSetName: "XML parsing", problem, xmlLineNumber: 2 }]);
  // A JSON model must be an object; a bare text is refused as a client error.
  expect((await ask("conversion", "json", "text")).status).toBe(400);
});

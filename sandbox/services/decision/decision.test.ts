/*
 * Tests the decision models through their HTTP routes, in one sandbox that also runs workflow and
 * history, each with its samples. The tests share that sandbox, so what one deploys is there for
 * the next: the version that the deploying test expects holds because the test before it deploys
 * only into another tenant. The helpers list models, fetch the content of a key's latest version,
 * and post content in its envelope.
 */
import { afterAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { history } from "#sandbox/services/history";
import { workflow } from "#sandbox/services/workflow";
import { openSandbox } from "#sandbox/testing";
import { decision } from "./index.ts";

const { call, close } = await openSandbox([decision, workflow, history].map(withSamples));
afterAll(close);

const MODELS = "/decision/v1/runtime/decision-models";
const variables = (values: object) => Object.entries(values).map(([name, value]) => ({ name, value }));

async function list(query: string, options = {}) {
  type Row = { id: string; key: string; version: number };
  const { body } = await call<{ _embedded: Record<string, Row[]> }>(
    "GET",
    `${MODELS}?${query}`,
    undefined,
    options,
  );
  return body._embedded["decision-models"] ?? [];
}

async function contentOf(key: string) {
  // The list carries no content, so it only provides the id for the second call.
  const [model] = await list(`latest=true&key=${key}`);
  return (await call<{ modelContent: object }>("GET", `${MODELS}/${model?.id}`)).body.modelContent;
}

const post = (path: string, modelContent: unknown, modelType = "json") =>
  call<{ modelContent: unknown }>("POST", path, { modelType, modelContent });

test("an exported diagram brings its tables into another tenant, and decides the same", async () => {
  const conversion = "/decision/v1/decision-models/conversion";
  // The export is XML in base64, and goes back unchanged to the same route as `xml`, which returns
  // JSON again.
  const xml = (await post(conversion, await contentOf("nw-claim-triage"))).body.modelContent;
  const { modelContent } = (await post(conversion, xml, "xml")).body;
  const elsewhere = { claims: { tenant_id: "other" } };
  expect(await list("", elsewhere)).toEqual([]);
  await call("POST", MODELS, { modelType: "json", modelContent }, elsewhere);
  // The diagram and the tables it brought: one deployment stores four models.
  expect(await list("", elsewhere)).toHaveLength(4);

  const claim = { netAmount: 400, hasInjuries: false, earlierClaims: 3, policyMonths: 2, cause: "hail" };
  const request = { decisionKey: "nw-claim-triage", isDRD: true, inputVariables: variables(claim) };
  // The second round finds tables only in the other tenant, so an equal result shows that the
  // diagram arrived with all it needs.
  for (const options of [{}, elsewhere]) {
    expect((await call("POST", "/decision/v1/execute", request, options)).body).toEqual({
      resultVariables: [
        { name: "team", type: "string", value: "Investigation" },
        { name: "answerDays", type: "integer", value: 20 },
      ],
    });
  }
});

test("deploying counts versions, and refuses an invalid model or the key of another kind", async () => {
  const table = await contentOf("nw-fraud-risk");
  expect((await post(MODELS, { ...table, hitIndicator: "" })).status).toBe(400);
  // This key belongs to a diagram, so the table is refused instead of becoming its next version.
  expect((await post(MODELS, { ...table, key: "nw-claim-triage" })).status).toBe(409);
  await post(MODELS, table);
  // `%25` is an encoded `%`, so the filter reads `%risk`. Version 2 also shows that the two
  // refused deployments stored nothing.
  expect(await list("latest=true&keyLike=%25risk")).toMatchObject([{ version: 2 }]);
});

test.each([
  [12_000, "review"],
  ["much", 'Net amount: \\"much\\" is no value of the type number'],
])("a decision task with the amount %s leads to: %s", async (netAmount, expected) => {
  const { body } = await call<{ id: string }>("POST", "/workflow/v1/process-instances", {
    processDefinitionKey: "nw-quick-settlement",
    variables: variables({ netAmount }),
  });
  // Fetches both the tasks and the failed jobs, because the outcome depends on the amount: the
  // process goes on, or its job fails.
  const state = () =>
    Promise.all(
      ["tasks", "process-instances/administration/failedasync-jobs"].map((name) =>
        call("GET", `/workflow/v1/${name}?processInstanceId=${body.id}`),
      ),
    );
  // Polls, as the decision may run after the start was answered. The state is compared as JSON
  // text, which is why the expected message has backslashes before its quotes.
  await expect.poll(async () => JSON.stringify(await state())).toContain(expected);
});

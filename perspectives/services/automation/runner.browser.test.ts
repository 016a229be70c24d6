// biome-ignore-all lint/suspicious/noTemplateCurlyInString: automations write their placeholders so.
import { createElement } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { formatTypedDate } from "#base/date";
import { readRecord } from "#base/json";
import { writeDigits } from "#base/number";
import { readContentObject } from "#content/objects";
import { updateAppContext, useAppContext } from "#shell/context";
import { useCallLog } from "#shell/net";
import { answerCalls, type SentCall } from "#shell/net/testing";
import { render } from "#shell/widgets/testing";
import { AutomationRunner } from "./runner.ts";
import { AutomationSession } from "./session.ts";
import { StepView } from "./step-view.tsx";
import { type AutomationStep, newStep, userInputRequests } from "./steps.ts";
import { UserInputPrompt } from "./user-input-prompt.tsx";

/**
 * The content, storage and Quarrow addresses are all set to this one origin, so a call that leaves
 * the platform can be told by its origin alone.
 */
const baseUrl = "https://platform.example";

/** A JSON body, a file or a status, by a piece of the request's line. The first that fits counts. */
type Answers = Record<string, object | number | (() => object | number)>;

/**
 * Defaults that take a file object from its record to its bytes. "/contents" stands before "/cms/"
 * because an address that holds both pieces must get the listing and not the object.
 */
const library: Answers = {
  "/contents": { _embedded: { collection: [{ name: "a.pdf", blob_id: "b1", rendition_type: "primary" }] } },
  "/cms/": { id: "o1", category: "file", type: "cms_file" },
  "/download": new Blob(["%PDF"], { type: "application/pdf" }),
};

/**
 * Replaced by each call of runnerOf and filled as requests go out. A test that calls answerCalls
 * itself leaves it as it was.
 */
let sent: SentCall[];
const lastPost = () => sent.findLast(({ line }) => line.startsWith("POST"));

function runnerOf(answers: Answers, ...steps: AutomationStep[]) {
  // A test's own answers are searched before the library, so they can override it. A key can also
  // be a method: "POST" fits each POST, whatever its address. A request that nothing fits gets
  // 404.
  sent = answerCalls(({ line }) => {
    const [, found = 404] =
      [answers, library].flatMap(Object.entries).find(([piece]) => line.includes(piece)) ?? [];
    // A function is called anew for each request, which lets a test hand out a queue of answers
    // with shift().
    const answer = typeof found === "function" ? found() : found;
    // A Response made from a blob takes its content type from the blob's type, and the file's type
    // and extension depend on that later.
    return answer instanceof Blob ? new Response(answer) : answer;
  });
  const object = readContentObject({ id: "o1", category: "file", type: "cms_file" }) ?? undefined;
  return new AutomationRunner({ steps, file: null }, object);
}

const stepsOf = (runner: AutomationRunner) => runner.store.getState().steps;

/**
 * Drops the runner's true or false and returns the steps as the run left them, so a test of a
 * failure looks at `execution` and `result`.
 */
async function run(answers: Answers, ...steps: AutomationStep[]) {
  const runner = runnerOf(answers, ...steps);
  await runner.run();
  return stepsOf(runner);
}

/** Each input is "name type value". */
const step = (action: string, ...inputs: string[]): AutomationStep => ({
  ...newStep(action),
  componentName: "key|model",
  variableMappings: inputs.map((input) => {
    // Splits at each space and keeps three pieces, so a value can't contain a space. A leading
    // space makes the name empty: " string x" gives name "", type "string" and value "x".
    const [name = "", type = "", value = ""] = input.split(" ");
    return { name, type, value };
  }),
});

const currentFile = "file file ${currentId}";
/**
 * The tiny wait time lets polls follow each other quickly. `refreshVar` names the instance
 * variable whose value the step shows as `refreshValue`.
 */
const waiting = { ...step("workflow"), componentWait: true, componentWaitTime: "0.001", refreshVar: "state" };
/**
 * Turns { state: "Reading" } into [{ name: "state", value: "Reading" }]. `more` is spread last, so
 * it adds fields such as `endTime` and would win over `id` or `variables`.
 */
const instance = (variables: object, more?: object) => ({
  id: "i1",
  variables: Object.entries(variables).map(([name, value]) => ({ name, value })),
  ...more,
});

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  updateAppContext({
    baseUrl,
    cssUrl: baseUrl,
    quarrowUrl: baseUrl,
    cssVersion: "v2",
    token: "app",
    useProxy: false,
  });
});

// Some tests set `userId` or `saveOutput`, which beforeEach doesn't set again. Without this reset
// they would reach the tests that follow.
afterEach(() => {
  useAppContext.setState(useAppContext.getInitialState());
});

test("results and session values reach a workflow in the types of its inputs", async () => {
  // The upload's answer serves two inputs below: `blobId` is the id of its first entry, "b2", and
  // `json` is the whole answer.
  const stored = { entries: [{ id: "b2" }] };
  const steps = await run(
    { "/tenant/": stored, "process-instances": { id: "i1" } },
    step("css", currentFile),
    {
      ...step(
        "workflow",
        "a string ${0.css.blobId}",
        "b json ${0.css.json}",
        "c string ${currentFileName}",
        "d integer ${userInput}|7",
        "e string ${token}",
      ),
      componentWait: true,
      componentWaitTime: 0,
    },
  );
  // toEqual compares the whole body, so an encryption flag on a plain input would fail too. The
  // entered "7" has to arrive as the number 7 because its input is an integer, and the token has
  // to be marked for encryption although its input doesn't ask for it.
  expect(lastPost()?.body).toEqual({
    processDefinitionKey: "key",
    name: expect.stringMatching(/^automation \(\w+\) - unsaved - /),
    variables: [
      { name: "a", type: "string", value: "b2" },
      { name: "b", type: "json", value: stored, encryption: false, scope: "local" },
      { name: "c", type: "string", value: "a.pdf" },
      { name: "d", type: "integer", value: 7 },
      { name: "e", type: "string", value: "app", encryption: true, scope: "local" },
    ],
  });
  expect(steps[1]).toMatchObject({ execution: "success", fileName: "workflow" });
});

test("a failed step leaves the later ones pending, and runs again by itself on the earlier results", async () => {
  // The first call to the service fails and the second succeeds. Any further one would fail again.
  const answers = [500, { risk: "none" }];
  const runner = runnerOf(
    { "/tenant/": { entries: [{ id: "b2" }] }, vigilor: () => answers.shift() ?? 500 },
    step("css", currentFile),
    step("vigilor", "file file ${0.css.blobId}"),
    step("output", "a string ${userInput}"),
  );
  const states = () => stepsOf(runner).map(({ execution }) => execution);
  // Inputs still to be entered come back with their place: step 2, mapping 0. The value is empty
  // because no "|" and text follow the placeholder.
  expect(runner.resetRun()).toEqual([{ index: 2, varIndex: 0, name: "a", type: "string", value: "" }]);
  expect(await runner.run()).toBe(false);
  expect(states()).toEqual(["success", "error", "pending"]);
  expect(stepsOf(runner)[1]?.result).toMatchObject({ error: "Vigilor returned error." });

  // With true, the reset prepares a single step, here the failed one. Nothing is asked for, since
  // the open input belongs to step 2, and step 1 can still read the blob id that step 0 left in
  // the store.
  expect(runner.resetRun(true)).toEqual([]);
  expect(await runner.run()).toBe(true);
  expect(states()).toEqual(["success", "success", "pending"]);
});

test.each([
  [instance({ call_array: [] }, { endTime: "now" }), { execution: "successwait" }],
  [
    instance({}, { endTime: "now", terminateReason: "Withdrawn" }),
    { execution: "error", result: { detail: "Withdrawn" } },
  ],
  [500, { execution: "error", result: { error: "Could not get the instance details. ID: i1" } }],
])(
  "a wait ends with the instance or a refused poll, and outlasts a busy service: %#",
  async (last, ended) => {
    // The 503 in the middle must not end the wait, whereas a 500 in the last place does.
    const polls = [instance({ state: "Reading" }), 503, last];
    const [step] = await run({ history: () => polls.shift() ?? 404, POST: { id: "i1" } }, waiting);
    // The later answers have no `state`, so "Reading" has to survive from the first poll. A
    // `timerRun` of -1 shows that no wait is running any more.
    expect(step).toMatchObject({ ...ended, refreshValue: "Reading", timerRun: -1 });
    // The fixed count shows that polling stops: one more poll would get 404 and raise it.
    expect(sent).toHaveLength(5);
  },
);

test("a workflow whose start wasn't confirmed isn't started again by the next run", async () => {
  updateAppContext({ userId: "u1" });
  // Read by the answer below at the time of each request. While it is undefined, the search for
  // instances fails as well, so the first run can't find out whether its start went through.
  let started: object[] | undefined;
  const runner = runnerOf(
    {
      POST: 503,
      "instances?offset": () => (started ? { _embedded: { "historic-process-instances": started } } : 503),
    },
    step("workflow", "a string b"),
  );
  expect(await runner.run()).toBe(false);
  // The name has a generated part, so it is known only from the body that was sent. The instance
  // listed below needs the same name to be recognised as this step's.
  const { name } = readRecord(sent[0]?.body);
  started = [{ id: "i1", name, startTime: new Date().toISOString(), startUserId: "u1" }];
  // There is no resetRun in between: the second run has to find the listed instance and take over
  // its id.
  expect(await runner.run()).toBe(true);
  expect(stepsOf(runner)[0]).toMatchObject({ execution: "success", result: { id: "i1" } });
  // Two runs but one POST. A second one would start the same workflow twice.
  expect(sent.filter(({ line }) => line.startsWith("POST"))).toHaveLength(1);
});

test.each([
  [
    { _embedded: { "failedasync-jobs": [{ elementName: "Classify", exceptionMessage: "No such file" }] } },
    { result: { error: 'The instance has failed at "Classify". ID: i1', detail: "No such file" } },
  ],
  [403, { execution: "success", hidesFailure: true }],
])("a failed job ends the wait, and a refused list of jobs doesn't: %#", async (jobs, ended) => {
  // In the first case the failed job ends the wait although the instance has no `endTime` yet. In
  // the second the wait goes on until the poll that has one.
  const polls = [instance({}), instance({}), instance({}, { endTime: "now" })];
  const [step] = await run(
    { "jobs?processInstanceId=i1": jobs, history: () => polls.shift() ?? 404, POST: { id: "i1" } },
    waiting,
  );
  expect(step).toMatchObject(ended);
  // The count of one has a different cause in each case: the failure ends the wait, or the list is
  // not requested again at later polls once it was refused.
  expect(sent.filter(({ line }) => line.includes("jobs"))).toHaveLength(1);
});

test("a workflow that fails on the way to its first task isn't reported as done", async () => {
  const job = { elementId: "owner", exceptionMessage: "Variable 'amount' not found" };
  // The step sets no wait here, and the start itself is answered with success. The failure can
  // therefore come only from the list of failed jobs, which has to be read after the start.
  const [started] = await run(
    { "jobs?processInstanceId=i1": { _embedded: { "failedasync-jobs": [job] } }, POST: { id: "i1" } },
    step("workflow"),
  );
  expect(started).toMatchObject({ execution: "error", result: { detail: job.exceptionMessage } });
});

test("a failed job of a called process ends the wait", async () => {
  const job = { elementName: "Pay", exceptionMessage: "No account" };
  // The order of the answers matters: the jobs of i2 must stand before the bare "jobs", which
  // would fit them too and return an empty list. The instance i1 never gets an `endTime`, so the
  // job of i2 is what ends the wait.
  const [step] = await run(
    {
      "jobs?processInstanceId=i2": { _embedded: { "failedasync-jobs": [job] } },
      jobs: { _embedded: { "failedasync-jobs": [] } },
      activity: {
        _embedded: {
          "historic-activity-instances": [
            { calledProcessInstanceId: "i0", endTime: "now" },
            { calledProcessInstanceId: "i2" },
          ],
        },
      },
      "historic-process": instance({}),
      POST: { id: "i1" },
    },
    waiting,
  );
  // The message names i2, the called instance in which the job failed, and not i1, which the step
  // started.
  expect(step?.result).toMatchObject({
    error: 'The instance has failed at "Pay". ID: i2',
    detail: "No account",
  });
  // The called instance i0 has an `endTime`, so its jobs aren't requested.
  expect(sent.some(({ line }) => line.includes("i0"))).toBe(false);
});

test("the token that an instance returns is in no recorded body, but reaches a later step", async () => {
  const token = "a-token-of-some-length";
  updateAppContext({ token, saveOutput: true });
  await run(
    { POST: instance({ auth: token }) },
    step("workflow", "auth string ${token}"),
    step("workflow", "again string ${0.workflow.auth}"),
  );
  // The second step gets the real token out of the first one's result. It is marked for encryption
  // even though the input is called "again" and its value isn't the token's placeholder.
  expect(lastPost()?.body).toMatchObject({ variables: [{ value: token, encryption: true }] });
  // The record differs from what was sent: the encrypted input and the token in the answer are
  // both replaced before they are kept.
  expect(useCallLog.getState().records.findLast(({ isAction }) => isAction)).toMatchObject({
    data: { variables: [{ value: "<encrypted>" }] },
    response: { variables: [{ value: "<token>" }] },
  });
});

test("what an instance keeps encrypted stays so in the instance of a later step", async () => {
  const pin = { name: "pin", type: "string", value: "s3cret", encryption: true };
  // The second step declares a plain string. The encryption flag has to come along with the value
  // from the variable of the first instance, while the name changes from "pin" to "code".
  const steps = await run(
    { POST: { id: "i1", variables: [pin] } },
    step("workflow"),
    step("workflow", "code string ${0.workflow.pin}"),
  );
  expect(lastPost()?.body).toMatchObject({ variables: [{ ...pin, name: "code" }] });
  expect(steps[1]?.inputs).toMatchObject([{ encryption: true }]);
});

test("a number and a day that a run asks for are typed as in the user's region", async () => {
  const steps = [step("workflow", "total double ${userInput}", "due date ${userInput}")];
  // A mock doesn't hand the changed steps back to the prompt, so the second edit starts from
  // unfilled steps again. That is why each expectation leaves the other input open with {}.
  const setAutomations = vi.fn();
  const userInputArray = userInputRequests(steps);
  await render(createElement(UserInputPrompt, { inputAutomations: steps, setAutomations, userInputArray }));
  // The field is filled in the region's notation, but what is kept after the "|" has one notation
  // for all regions: 1234.5 here, and an ISO time at midnight UTC for the day below.
  await page.getByLabelText("total").fill(writeDigits("1234.5"));
  expect(setAutomations.mock.lastCall).toMatchObject([
    [{ variableMappings: [{ value: "${userInput}|1234.5" }, {}] }],
  ]);
  await page.getByLabelText("due").fill(formatTypedDate("2030-12-31", false));
  expect(setAutomations.mock.lastCall).toMatchObject([
    [{ variableMappings: [{}, { value: "${userInput}|2030-12-31T00:00:00.000Z" }] }],
  ]);
});

test("a step that succeeds by itself doesn't finish the automation while others are pending", async () => {
  const onSuccess = vi.fn();
  const steps = [step("output"), step("output")];
  const session = new AutomationSession({ steps, file: null }, undefined, onSuccess);
  // Prepares one of the two steps, so the first proceed() succeeds while the other is still
  // pending.
  session.runner.resetRun(true);
  await session.proceed();
  expect(onSuccess).not.toHaveBeenCalled();
  // A full reset makes both steps part of the run, and only then is the success reported, once.
  session.runner.resetRun();
  await session.proceed();
  expect(onSuccess).toHaveBeenCalledOnce();
});

test.each([
  ["the user's own, with the token", null, "user", "${token}", false],
  ["a file's", "f1", "file", "text", false],
  ["a file's, with the token", "f1", "file", "${token}", true],
  ["those that a link opened", "f1", "link", "text", true],
])("steps run only once the user agrees, where that is needed: %s", async (_, id, origin, value, asks) => {
  // This runner never runs. It installs the answers and supplies the steps, while the session
  // builds a runner of its own.
  const steps = stepsOf(runnerOf({ POST: { id: "i1" } }, step("workflow", `a string ${value}`)));
  const file = readContentObject({ id, category: "file", type: "cms_file" });
  const session = new AutomationSession({ steps, file }, undefined, () => {}, origin === "link");
  // Where consent is needed, a run of all steps (undefined) and a run of step 0 alone must both
  // ask. Where it isn't, the list is empty and the loop is skipped.
  for (const position of asks ? [undefined, 0] : []) {
    session.start(position);
    expect(session.store.getState().question).toEqual({ position, origin });
    session.answer(false);
  }
  // After both refusals nothing may have been sent.
  expect(sent).toEqual([]);
  session.start();
  if (asks) session.answer(true);
  // start() isn't awaited, so the outcome is polled for.
  await vi.waitFor(() => expect(stepsOf(session.runner)[0]?.execution).toBe("success"));
  // A second start asks nothing, also in the cases that asked before: one consent holds for later
  // runs of the session.
  session.start();
  expect(session.store.getState().question).toBeNull();
});

test("a token that a workflow's model asks for needs the user's consent", async () => {
  // The token comes from the model's default and not from the user. An unsaved automation that
  // names the token itself runs without a question, so the origin of the value decides here.
  const items = [{ dataproperty_name: "a", dataproperty_type: "string", dataproperty_value: "${token}" }];
  const model = { modelContent: { properties: { dataproperties: { items } } } };
  const steps = stepsOf(runnerOf({ "/models/": model }, step("workflow")));
  const session = new AutomationSession({ steps, file: null }, undefined, () => {});
  await session.loadWorkflowModelVariables("key|model", 0);
  session.start();
  // `position` is undefined for a run of all steps, and toEqual treats that like a missing key.
  expect(session.store.getState().question).toEqual({ origin: "model" });
});

test("a step can't run while the inputs of the workflow that was chosen for it are read", async () => {
  let arrive = () => {};
  // The body stays open until `arrive` closes it, which holds the load in its reading phase. The
  // stream calls start() while it is constructed, so `arrive` is set before the test uses it.
  const model = new ReadableStream({
    start(controller) {
      arrive = () => controller.close();
    },
  });
  const steps = stepsOf(runnerOf({ "/models/": new Response(model) }, step("workflow")));
  const session = new AutomationSession({ steps, file: null }, undefined, () => {});
  render(createElement(StepView, { session, canEdit: false }));
  const run = page.getByRole("button", { name: "Run this step" });
  await expect.element(run).toBeEnabled();
  // Not awaited yet: the load can't end before arrive() is called below, so awaiting it here would
  // hang.
  const loaded = session.loadWorkflowModelVariables("key|model", 0);
  await expect.element(run).toBeDisabled();
  arrive();
  await loaded;
  await expect.element(run).toBeEnabled();
});

test("a workflow that was deployed again keeps its name, and an added input can be named at once", async () => {
  // The step holds "key|model", and "model" is the id of neither entry. The name has to be found
  // by the key, and the matching entry stands second so that taking the first would show "Payout".
  const models = [
    { id: "m1", key: "other", name: "Payout" },
    { id: "m2", key: "key", name: "Renewal" },
  ];
  const steps = stepsOf(runnerOf({ "/models?": { _embedded: { models } } }, step("workflow")));
  const session = new AutomationSession({ steps, file: null }, undefined, () => {});
  render(createElement(StepView, { session, canEdit: true }));
  await expect.element(page.getByRole("combobox", { name: "Workflow" })).toHaveTextContent("Renewal");
  await page.getByRole("button", { name: "Add input" }).click();
  await expect.element(page.getByLabelText("Name of input 1")).toHaveFocus();
});

test("a save that ends late leaves an automation alone that was opened meanwhile, and edits unsaved", async () => {
  const file = { id: "o1", category: "file", type: "cms_file", name: "First" };
  // Answers are installed directly, so both saves below find an empty listing and then get a
  // created file back.
  answerCalls(({ line }) =>
    line.startsWith("GET")
      ? { _embedded: { collection: [] } }
      : Response.json({ ...file, entries: [{ id: "b1" }] }, { status: 201 }),
  );
  const session = new AutomationSession({ steps: [step("css")], file: null }, undefined, () => {});
  const saving = session.save("First", null);
  // Edited while the save is under way: what was sent holds the old steps, so the save may set the
  // file but must not clear `hasChanges`.
  session.edit([step("capture")]);
  expect(await saving).toBe(true);
  expect(session.runner.store.getState().file?.name).toBe("First");
  expect(session.store.getState().hasChanges).toBe(true);

  const second = readContentObject({ ...file, id: "o2", name: "Second" });
  const savingAs = session.save("Copy", null);
  // Another automation is opened before the copy is stored. The late answer must not put the
  // copy's file in place of this one.
  session.open({ steps: [step("css")], file: second });
  await savingAs;
  expect(session.runner.store.getState().file).toBe(second);
});

test("stopping ends a wait at once, and no further step starts", async () => {
  const runner = runnerOf(
    { POST: { id: "i1" } },
    { ...waiting, componentWaitTime: 3600 },
    step("css", currentFile),
  );
  const running = runner.run();
  // A `timerRun` of 0 shows that the wait has begun. Stopping earlier could hit the start request
  // instead of the wait.
  await vi.waitFor(() => expect(stepsOf(runner)[0]?.timerRun).toBe(0));
  runner.stop();
  expect(await running).toBe(false);
  // Stopping ends the waiting here and not the instance, so the message says that it goes on and
  // gives its id.
  expect(stepsOf(runner)).toMatchObject([
    { execution: "error", timerRun: -1, result: { error: expect.stringMatching(/goes on\. ID: i1$/) } },
    { execution: "pending" },
  ]);
  // Just the start was sent: no poll, and nothing of the second step.
  expect(sent).toHaveLength(1);
});

/** A TIFF of 40 by 20 pixels that has only its directory. */
function tiff(x: number, y: number): Blob {
  // An entry takes 12 bytes, written as six 16-bit numbers: tag, type, then count and value as
  // 32-bit numbers with the low half first. The high halves are 0, so a value must stay below
  // 65536.
  const entry = (tag: number, type: number, value: number) => [tag, type, 1, 0, value, 0];
  // Four entries in ascending order of tag: width, height, and the resolution across and down. A
  // resolution is a fraction stored elsewhere, so its entry holds an offset. The header takes 8
  // bytes and the directory 2 + 4 × 12 + 4 = 54, which puts the fractions at 62 and 70.
  const directory = [
    4,
    ...entry(256, 4, 40),
    ...entry(257, 4, 20),
    ...entry(282, 5, 62),
    ...entry(283, 5, 70),
    0,
    0,
  ];
  // A Blob joins its parts without padding, which the offsets rely on, as 62 is no multiple of 4.
  // Each resolution is written as a fraction over 1.
  return new Blob(["II*\0", new Uint32Array([8]), new Uint16Array(directory), new Uint32Array([x, 1, y, 1])]);
}

/**
 * The ids of the variables steer the cases. A TIFF is recognised by a final "TIF" in capitals, so
 * "3tif" is refused before any download. "b0" leads to an empty blob, which counts as no document.
 */
const started = {
  "process-instances": instance({
    far: "https://other.example/a",
    blob: "b1",
    empty: "b0",
    even: "1TIF",
    odd: "2TIF",
    low: "3tif",
  }),
  "/b0/": new Blob([]),
  "files/1TIF": tiff(200, 200),
  "files/2TIF": tiff(200, 100),
};

test("the variables of an instance name files: an unnamed download gets its type's extension, a TIFF its details", async () => {
  const steps = await run(
    { ...started, "session/files": { id: "1PDF" } },
    step("workflow"),
    step("capture", "file file ${0.workflow.blob.css}"),
    step("output", "a json ${0.workflow.even.tiffDetails}", "b json ${0.workflow.odd.tiffDetails}"),
  );
  // The download sends no file name, so it falls back to "tempfile", and the blob's type
  // application/pdf adds the extension.
  expect(steps[1]?.fileName).toBe("tempfile.pdf");
  // 200 across and down is kept. 200 by 100 has no single resolution, so the default of 300 takes
  // its place.
  expect(steps[2]?.result).toMatchObject({
    variables: [{ value: { resolution: 200, width: 40, height: 20 } }, { value: { resolution: 300 } }],
  });
});

test("an input without a name stops the run before its first step", async () => {
  const steps = await run({}, step("css", currentFile), step("output", " string x"));
  // The faulty step is the second one, yet the first stays pending: names are checked for all
  // steps before any request goes out.
  expect(steps.map(({ execution }) => execution)).toEqual(["pending", "error"]);
  expect(sent).toEqual([]);
});

// Step 0 is a workflow in each case, and the failing step follows as step 1. So `gone` is a
// variable that its instance lacks, and `${0.css.blobId}` asks a workflow's result for something
// it doesn't have.
test.each([
  [step("css", "file file ${0.workflow.far.url}"), "holds no address of the platform"],
  [step("css", "file file ${0.workflow.gone.cms}"), "has no variable gone"],
  [step("output", "a json ${0.workflow.low.tiffDetails}"), "Input file is not a TIFF result. 3tif"],
  [
    step("output", "a integer ${-1.cms.json}"),
    "CMS result cannot be cast into variable type integer for variable a",
  ],
  [step("capture", "file file ${0.workflow.blob.text}"), "Extension not supported:txt."],
  [step("signature", currentFile), "Signature upload did not work."],
  [step("quarrow", currentFile, "endPoint string extract"), "Please select an action"],
  [step("quarrow", currentFile, "endPoint string ${userInput}|classify"), "Quarrow returned error."],
  [step("vigilor", currentFile), "Vigilor returned error."],
  [step("output", "a string ${0.css.blobId}"), "The result of step 0 has no blobId."],
  [step("vigilor", "file file ${0.workflow.empty.css}"), "CSS did not return any document."],
  [step("print"), "Current runAction not found: print"],
])("a step fails with its reason: %#", async (failing, reason) => {
  // The "FAILURE" answers arrive with a successful HTTP status, so the step has to look into the
  // body to fail. Services without an answer here fail with 404.
  const steps = await run(
    {
      ...started,
      "/api/v1/process": { status: { message: "FAILURE" } },
      classify: { status: { message: "FAILURE" } },
    },
    step("workflow"),
    failing,
  );
  expect(steps[1]).toMatchObject({ execution: "error", result: { error: expect.stringContaining(reason) } });
  // Matters for the `far` case: an address on another origin must be refused before it is
  // requested.
  expect(sent.filter(({ url }) => url.origin !== baseUrl)).toEqual([]);
});

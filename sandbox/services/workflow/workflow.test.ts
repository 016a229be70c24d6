/*
 * Tests the workflow service through its HTTP interface, together with history, mailbox, content,
 * storage and sign-in. Most tests draw a small model from steps and flows, deploy and start it
 * with `start`, and then compare the answer, the open tasks, the failed jobs or the history. All
 * of them share one sandbox and the counter behind the model keys, so what one test deploys is
 * still there for the next. Queries are therefore narrowed to an instance or a key.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { fromXml, toXml } from "#sandbox/models/bpmn";
import { drawModel, type Flow, fill, flow, type Step, step } from "#sandbox/models/sketch";
import { contentMetadata } from "#sandbox/services/cms";
import { history } from "#sandbox/services/history";
import { mailbox } from "#sandbox/services/mailbox";
import { signIn } from "#sandbox/services/signin";
import { contentStorage } from "#sandbox/services/storage";
import { workflow } from "#sandbox/services/workflow";
import { openSandbox } from "#sandbox/testing";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  sandbox = await openSandbox([workflow, history, mailbox, contentMetadata, contentStorage, signIn(300)]);
  // The first script starts the thread that runs them, which takes its time on a busy machine.
  await sandbox.call("POST", INSTANCES, { processDefinitionKey: "nw-damage-photos" });
});
afterAll(() => sandbox.close());

interface Variable {
  name: string;
  type: string;
  value: unknown;
  encryption?: boolean;
}
interface Instance {
  id: string;
  startUserId: string;
  endTime?: string;
  suspended: boolean;
  variables: Variable[];
}

/**
 * Serves as the path of the collection and as the prefix for everything below one instance.
 */
const INSTANCES = "/workflow/v1/process-instances";

/**
 * Lists arrive under `_embedded`, below a key that differs by resource, so the first value is
 * taken whatever its key is. An answer without one counts as an empty list.
 */
async function rows<Row>(path: string): Promise<Row[]> {
  const { status, body } = await sandbox.call<{ _embedded: Record<string, Row[]> }>("GET", path);
  expect(status).toBe(200);
  return Object.values(body._embedded)[0] ?? [];
}

/**
 * Numbers the models: trial-0, trial-1 and so on. `start` raises it before its first await, so
 * right after a call the key is known as `count - 1`, even while the instance is still running.
 */
let count = 0;

/** Deploys a small model, and starts an instance of it. */
async function start(steps: Step[], flows: Flow[], variables: Partial<Variable>[] = [], more = {}) {
  const key = `trial-${count++}`;
  // `more` comes last and adds to the drawing, for example the properties of the process.
  const modelContent = drawModel({ key, name: key, steps, flows, ...more });
  const deployed = await sandbox.call("POST", "/workflow/v1/runtime/models", {
    modelType: "json",
    modelContent,
  });
  // Checked here, so that a model that is refused shows up as such and not as a missing process
  // later.
  expect(deployed).toMatchObject({ status: 201, body: { key } });
  const request = { processDefinitionKey: key, name: "A trial", variables };
  const { status, body } = await sandbox.call<Instance>("POST", INSTANCES, request);
  expect(status).toBe(201);
  return body;
}

/**
 * The history also knows instances that have ended, but gives their variables only when the query
 * asks for them.
 */
const past = async (id: string) =>
  (
    await sandbox.call<Instance>(
      "GET",
      `/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`,
    )
  ).body;
/**
 * Gives undefined when there is no such variable, which differs from a variable whose value is
 * null.
 */
const valueIn = ({ variables }: Instance, name: string) =>
  variables.find((variable) => variable.name === name)?.value;

const begin = step("StartNoneEvent", "begin");
const end = step("EndNoneEvent", "end");
const script = (id: string, text: string) => step("ScriptTask", id, id, { script: text });
/**
 * Joins neighbours: chain("a", "b", "c") gives a flow from a to b and one from b to c. After
 * `slice(1)`, `index` points at the predecessor in `ids`. A single id gives no flow.
 */
const chain = (...ids: string[]) => ids.slice(1).map((id, index) => flow(ids[index] ?? "", id));

test("variables arrive typed, a script changes one, and a run without waits has ended when it answers", async () => {
  const variables = [
    { name: "claimId", type: "string", value: "KFZ-08817" },
    { name: "amount", type: "double", value: 4862.4 },
    { name: "lossDate", type: "date", value: "2030-05-01T10:00:00.000Z" },
    { name: "covered", type: "boolean", value: true },
    { name: "policy", type: "json", value: { excess: 300 } },
  ];
  // `covered` is true, so the script computes 4862.4 - 300 = 4562.4. This needs a number, a
  // boolean and an object; plain texts wouldn't give it.
  const work = script("work", 'execution.setVariable("amount", covered ? amount - policy.excess : 0)');
  const answer = await start([begin, work, end], chain("begin", "work", "end"), variables);
  // Just the amount changes. The order has to stay too, since arrays are compared position by
  // position.
  const expected = variables.map((each) => (each.name === "amount" ? { ...each, value: 4562.4 } : each));
  const ended = { endTime: expect.any(String), variables: expected };
  expect(answer).toMatchObject(ended);
  expect(await past(answer.id)).toMatchObject(ended);
  // An instance that has ended is gone from the runtime and remains in the history.
  expect((await sandbox.call("GET", `${INSTANCES}/${answer.id}`)).status).toBe(404);
  // trial-0 is the key of the first model that `start` deploys, so it exists by now and the value
  // alone causes the refusal: "12a" is no integer.
  const refused = {
    processDefinitionKey: "trial-0",
    variables: [{ name: "n", type: "integer", value: "12a" }],
  };
  expect((await sandbox.call("POST", INSTANCES, refused)).status).toBe(400);
});

test("scripts of parallel paths see each other's variables", async () => {
  // Five instances of the script run in parallel, and each adds 1 to the same `n`. From 0 they
  // reach 5 only if each one reads what the others have written.
  const add = {
    multiinstance_type: "Parallel",
    multiinstance_cardinality: "5",
    script: 'execution.setVariable("n", n + 1)',
  };
  const steps = [begin, step("ScriptTask", "add", "Add", add), end];
  const { id } = await start(steps, chain("begin", "add", "end"), [{ name: "n", type: "integer", value: 0 }]);
  expect(valueIn(await past(id), "n")).toBe(5);
});

test("tasks without a due date come after the others", async () => {
  const task = (id: string, duedatedefinition = "") => step("UserTask", id, id, { duedatedefinition });
  const steps = [begin, task("open"), task("later", "P5D"), task("soon", "P2D"), end];
  const ids = ["open", "later", "soon"];
  // Three paths lead from begin to end, one through each task, so all three are open at the same
  // time.
  const { id } = await start(
    steps,
    ids.flatMap((name) => chain("begin", name, "end")),
  );
  const sorted = async (order: string) =>
    (
      await rows<{ name: string }>(`/workflow/v1/tasks?processInstanceId=${id}&sort=dueDate&order=${order}`)
    ).map(({ name }) => name);
  // The direction turns only the dated tasks around: two days before five, then five before two.
  // The task without a date stays last in both.
  expect([await sorted("asc"), await sorted("desc")]).toEqual([
    ["soon", "later", "open"],
    ["later", "soon", "open"],
  ]);
});

test("a task waits for its person: claimed, delegated, resolved and completed", async () => {
  const assess = step("UserTask", "assess", "Assess", {
    possibleoutcomes: "Approve:Yes,Reject:No",
    outcomevariable: "decision",
    assignment: { assignment: { type: "static", candidateUsers: [{ value: "a.okafor" }] } },
  });
  const { id } = await start([begin, assess, end], chain("begin", "assess", "end"));
  const tasks = () =>
    rows<{ id: string; assignee: string | null }>(`/workflow/v1/tasks?processInstanceId=${id}`);
  const [task] = await tasks();
  const act = async (body: object) =>
    (await sandbox.call("POST", `/workflow/v1/tasks/${task?.id}`, body)).status;
  // Hides the counter of the same name within this test.
  const count = async (filter: string) =>
    (await rows(`/workflow/v1/tasks?${filter}&processInstanceId=${id}`)).length;
  const filters = [
    "unassigned=true",
    "candidateUser=a.okafor",
    "candidateUser=m.keller",
    "candidateGroup=legal",
  ];
  // The open task counts as unassigned and is found for its candidate, but not for another user or
  // a group that it doesn't name.
  expect(await Promise.all(filters.map(count))).toEqual([1, 1, 0, 0]);
  expect(await act({ action: "claim", assignee: "a.okafor" })).toBe(204);
  // A claimed task can't be claimed by a second person.
  expect(await act({ action: "claim", assignee: "m.keller" })).toBe(409);
  expect(await act({ action: "delegate", assignee: "m.keller" })).toBe(204);
  // A delegated task has to be resolved before it can be completed.
  expect(await act({ action: "complete", outcome: "Approve" })).toBe(409);
  expect(await act({ action: "resolve", assignee: "m.keller" })).toBe(204);
  // Resolving gives the task back to its owner, who is then its assignee again.
  expect(await tasks()).toMatchObject([
    { assignee: "a.okafor", owner: "a.okafor", delegationState: "resolved" },
  ]);
  // Completes the task as a given user without roles, so that nothing but the relation to the task
  // decides.
  const completeAs = async (sub: string) => {
    const body = { action: "complete", outcome: "Approve" };
    return (await sandbox.call("POST", `/workflow/v1/tasks/${task?.id}`, body, { claims: { sub, role: [] } }))
      .status;
  };
  // The former delegate has no right left once the task is resolved. The refused attempt must
  // leave the task open for the next line.
  expect(await completeAs("m.keller")).toBe(403);
  expect(await completeAs("a.okafor")).toBe(204);
  // A completed task leaves the runtime list; the history below still has it, with an end time.
  expect(await tasks()).toEqual([]);
  expect(valueIn(await past(id), "decision")).toBe("Yes");
  expect(
    await rows(`/workflow-history/v1/historic-task-instances?processInstanceId=${id}&sort=startTime`),
  ).toMatchObject([{ name: "Assess", activityId: "assess", endTime: expect.any(String) }]);
});

// Each row names who the task belongs to, and the status that the initiator gets. Only the last
// row lets the initiator complete a task of somebody else.
test.for([
  [{ assignee: "somebody.else" }, 403],
  [{ candidateUsers: [{ value: "somebody.else" }] }, 403],
  [{ assignee: "somebody.else", initiatorCanCompleteTask: true }, 204],
] as const)(
  "the initiator's attempt on another's task with %j gets %s, a stranger's 403",
  async ([person, status]) => {
    const assignment = { assignment: { type: "static", ...person } };
    const steps = [begin, step("UserTask", "assess", "Assess", { assignment }), end];
    const { id, startUserId } = await start(steps, chain("begin", "assess", "end"));
    const [task] = await rows<{ id: string }>(`/workflow/v1/tasks?processInstanceId=${id}`);
    const completeAs = async (sub: string) =>
      (
        await sandbox.call(
          "POST",
          `/workflow/v1/tasks/${task?.id}`,
          { action: "complete" },
          { claims: { sub, role: [] } },
        )
      ).status;
    // The stranger has to try first: the initiator may succeed, and then the task is gone. The
    // array evaluates its awaits from left to right.
    expect([await completeAs("stranger"), await completeAs(startUserId)]).toEqual([403, status]);
  },
);

test("script and expression listeners of the process, a task and a flow run in their order", async () => {
  // Builds a listener that runs a script. The script stands both in `scriptInfo` and among the
  // fields, and `kind` completes the class name for an execution or a task.
  const scripted = (event: string, kind: string, script: string) => ({
    event,
    className: `org.workflow.scripting.secure.listener.WorkflowSecureJavascript${kind}Listener`,
    isExecuteScriptEnabled: true,
    scriptInfo: { scriptType: "javascript", script },
    fields: [
      { name: "language", stringValue: "javascript", expression: "", string: "" },
      { name: "script", stringValue: script, expression: "", string: "" },
    ],
  });
  // `text` is an expression and not a plain word, so literals bring their own quotes: note('"start
  // "') appends start and a space to the log.
  const note = (text: string) => `execution.setVariable("log", log + ${text})`;
  const evaluated = (event: string, text: string) => ({ event, expression: fill(note(text)) });
  const ofExecution = (...executionListeners: object[]) => ({ executionlisteners: { executionListeners } });
  // The listeners build on each other: the script at creation sets a local variable and an
  // assignee, the new assignee sets off the assignment listener, and the one at completion reads
  // the local variable.
  const review = step("UserTask", "review", "Review", {
    tasklisteners: {
      taskListeners: [
        scripted(
          "create",
          "Task",
          'task.setVariableLocal("agents", " [a1]"); task.setAssignee("t.brenner");',
        ),
        evaluated("assignment", 'task.getAssignee() + " "'),
        evaluated("complete", "task.getName() + agents"),
      ],
    },
  });
  // The listener belongs to the flow, so it writes after the process has started and before the
  // task is created.
  const flows = [
    { ...flow("begin", "review"), properties: ofExecution(evaluated("take", '"take "')) },
    flow("review", "end"),
  ];
  const properties = ofExecution(
    scripted("start", "Execution", note('"start "')),
    scripted("end", "Execution", note('" end"')),
  );

  const drawn = drawModel({
    key: "listening",
    name: "Listening",
    steps: [begin, review, end],
    flows,
    properties,
  });
  // The model has to survive the way to XML and back unchanged, with listeners of the process, the
  // task and the flow.
  expect(fromXml(Buffer.from(toXml(drawn))).model).toEqual(drawn);
  const { id } = await start([begin, review, end], flows, [{ name: "log", type: "string", value: "> " }], {
    properties,
  });
  const [task] = await rows<{ id: string }>(`/workflow/v1/tasks?processInstanceId=${id}`);
  await sandbox.call("POST", `/workflow/v1/tasks/${task?.id}`, { action: "complete" });
  const ended = await past(id);
  // The log begins as "> " and gets "start ", "take ", "t.brenner ", "Review", " [a1]" and " end"
  // in turn. A listener that is left out, runs twice or comes at the wrong moment changes this
  // text.
  expect([valueIn(ended, "log"), ended.endTime]).toEqual([
    "> start take t.brenner Review [a1] end",
    expect.any(String),
  ]);
});

test("an instance is suspended, activated, given variables and terminated", async () => {
  const wait = step("UserTask", "wait");
  const { id } = await start([begin, wait, end], chain("begin", "wait", "end"));
  // The comment that goes with the action is what the history shows at the end of the test.
  const act = (action: string) =>
    sandbox.call("PUT", `${INSTANCES}/${id}`, { action, comment: { message: `UI action: ${action}` } });
  expect((await act("suspend")).body).toMatchObject({ suspended: true });
  const [task] = await rows<{ id: string }>(`/workflow/v1/tasks?processInstanceId=${id}`);
  // While the instance is suspended, its task can be listed but not completed.
  expect((await sandbox.call("POST", `/workflow/v1/tasks/${task?.id}`, { action: "complete" })).status).toBe(
    409,
  );
  expect((await act("activate")).body).toMatchObject({ suspended: false });

  // The space and the slash in the name test the path: the name has to be encoded there as
  // a%20b%2Fc, or the slash would begin a new part.
  const variable = { name: "a b/c", type: "integer", value: 1 };
  expect((await sandbox.call("POST", `${INSTANCES}/${id}/variables`, [variable])).status).toBe(201);
  const path = `${INSTANCES}/${id}/variables/a%20b%2Fc`;
  expect((await sandbox.call("PUT", path, { ...variable, value: 2 })).status).toBe(200);
  // One row with the value 2 shows that the update replaced the variable and didn't add a second
  // one.
  expect(await rows(`${INSTANCES}/${id}/variables?offset=0&count=1000`)).toMatchObject([
    { ...variable, value: 2 },
  ]);

  expect((await act("terminate")).status).toBe(200);
  // The message of the termination also becomes the reason for the deletion.
  expect(await past(id)).toMatchObject({ deleteReason: "UI action: terminate", endTime: expect.any(String) });
  const path2 = `/workflow-history/v1/historic-process-instances?processInstanceId=${id}&includeProcessComments=true`;
  // Suspending, activating and terminating left one comment each, in this order. The author is the
  // user of the sandbox's calls.
  expect(await rows(path2)).toMatchObject([
    { comments: [{}, {}, { message: "UI action: terminate", author: "m.keller" }] },
  ]);
});

test("a write to a read-only data object is refused, but a form's data object takes it", async () => {
  // Both data objects are marked as not writable and differ only in name and property type, so the
  // type must be what lets the second write through.
  const items = [{ dataproperty_name: "limit" }, { dataproperty_name: "form", property_type: "form" }].map(
    (item) => ({ ...item, dataproperty_type: "json", dataproperty_value: [], writable: false }),
  );
  const steps = [begin, step("UserTask", "work"), end];
  const { id } = await start(steps, chain("begin", "work", "end"), [], {
    properties: { dataproperties: { items } },
  });
  const write = (name: string) =>
    sandbox.call("PUT", `${INSTANCES}/${id}/variables/${name}`, { type: "json", value: { a: 1 } });
  expect([(await write("limit")).status, (await write("form")).status]).toEqual([400, 200]);
});

test("an endless script becomes a failed job, which runs again with mended variables; others are served meanwhile", async () => {
  const steps = [begin, script("loop", "while (endless) {}; 'done'"), end];
  // Not awaited on purpose: the test has to look at the service while the script is still running.
  const running = start(steps, chain("begin", "loop", "end"), [
    { name: "endless", type: "boolean", value: true },
  ]);
  let hasEnded = false;
  running.then(() => {
    hasEnded = true;
  });
  // `start` has already raised the counter, so `count - 1` is the key of this model. Polling
  // bridges the time until it is deployed and its instance is listed.
  await expect.poll(() => rows(`${INSTANCES}?processDefinitionKey=trial-${count - 1}`)).toHaveLength(1);
  // Shows that the list above was served during the script and not after it.
  expect(hasEnded).toBe(false);

  // The start is answered once the script has been stopped; its failure is kept as a job of the
  // instance.
  const { id } = await running;
  const path = `${INSTANCES}/administration/failedasync-jobs`;
  const [job] = await rows<{ id: string }>(`${path}?processInstanceId=${id}`);
  expect(job).toMatchObject({ elementName: "loop", exceptionMessage: "The script took longer than 1000 ms" });
  // With `endless` false, the loop ends at once and the same script can finish.
  await sandbox.call("PUT", `${INSTANCES}/${id}/variables/endless`, { type: "boolean", value: false });
  expect((await sandbox.call("POST", `${path}/${job?.id}`, { action: "move" })).status).toBe(204);
  // Read without polling: the instance has already ended when the move is answered.
  expect(await past(id)).toMatchObject({ endTime: expect.any(String) });
});

test("an HTTP task calls this machine alone, and tells its calls without what is encrypted", async () => {
  // The server gives 404 only for the real key, so reaching the error path also proves that the
  // task sent the decrypted value. The other answer returns the authorization header that came in.
  const server = createServer((request, response) => {
    response.statusCode = request.url === "/gone?key=s3cret" ? 404 : 200;
    response
      .setHeader("content-type", "application/json")
      .end(JSON.stringify({ token: request.headers.authorization }));
  }).listen(0, "127.0.0.1");
  await new Promise((done) => server.once("listening", done));
  // Port 0 let the system choose a free port, which is read here. A name below localhost also
  // tests that such names lead to this machine.
  const url = `http://policies.localhost:${(server.address() as AddressInfo).port}`;
  // The id doubles as the prefix of the result variables, so the step policy fills
  // `policyStatusCode` and `policyBody`.
  const http = (id: string, target: string, more = {}) =>
    step("HttpTask", id, id, {
      httptaskrequesturl: target,
      httptasksaveresponseasjson: true,
      httptaskresultvariableprefix: id,
      ...more,
    });

  // The 404 of the step gone is caught by the boundary event, whose path leads to the script and
  // on to the end.
  const steps = [
    begin,
    http("policy", fill("url"), { authenticationdetails: { useCurrentAuthToken: true } }),
    http("gone", `${url}/gone?key=${fill("key")}`),
    step("BoundaryErrorEvent", "refused", "", { errorref: "HTTP404" }, { on: "gone" }),
    end,
    script("note", 'execution.setVariable("was404", true)'),
  ];
  const flows = [...chain("begin", "policy", "gone", "end"), flow("refused", "note"), flow("note", "end")];
  const instance = await start(steps, flows, [
    { name: "url", type: "string", value: url },
    { name: "key", type: "string", value: "s3cret", encryption: true },
  ]);
  server.close();
  // An encrypted variable is listed, but its value is withheld.
  expect(valueIn(instance, "key")).toBeNull();
  expect(valueIn(instance, "policyStatusCode")).toBe(200);
  // The long bearer token in the echo shows that the step called with a real token, which the
  // record below masks.
  expect(valueIn(instance, "policyBody")).toEqual({ token: expect.stringMatching(/^Bearer .{100}/) });
  expect(valueIn(instance, "was404")).toBe(true);
  // Two calls, in the order in which they were made. The encrypted value is masked even inside the
  // URL.
  expect(valueIn(instance, "call_array")).toMatchObject([
    { url, method: "GET", headers: "Authorization: Bearer ***", status: "SUCCESS", statusCode: 200 },
    { url: `${url}/gone?key=***`, status: "ERROR", statusCode: 404 },
  ]);

  const outside = await start(
    [begin, http("away", "http://example.org/"), end],
    chain("begin", "away", "end"),
  );
  const jobs = `${INSTANCES}/administration/failedasync-jobs?processInstanceId=${outside.id}`;
  // A foreign host is refused before anything is sent, and the refusal becomes a failed job. The
  // start itself still succeeds.
  expect(await rows(jobs)).toMatchObject([
    { exceptionMessage: expect.stringContaining("only this machine") },
  ]);
});

test("a content task writes a file into the library, and a mail task into the mailbox", async () => {
  // Both steps fill in `claimId`, one in the file name and one in the subject, so KFZ-1 has to
  // appear in the library and in the mail.
  const steps = [
    begin,
    step("CMSContentTask", "file", "", {
      category: "file",
      operation: "CREATE",
      filename: `${fill("claimId")}.txt`,
      filecontent: "Paid",
      responsevariablename: "letter",
    }),
    step("MailTask", "tell", "", {
      mailtaskto: "p.albers@mail.example",
      mailtasksubject: `About ${fill("claimId")}`,
    }),
    end,
  ];
  const given = [{ name: "claimId", type: "string", value: "KFZ-1" }];
  const instance = await start(steps, chain("begin", "file", "tell", "end"), given);
  // The result variable holds the library's answer, and its id leads to the stored file.
  const { id } = valueIn(instance, "letter") as { id: string };
  expect((await sandbox.call("GET", `/cms/instances/file/cms_file/${id}`)).body).toMatchObject({
    name: "KFZ-1.txt",
  });
  expect((await sandbox.call("GET", "/sandbox/mail")).body).toMatchObject([{ subject: "About KFZ-1" }]);
});

/** Runs the steps in a row. */
const runInRow = (steps: Step[], variables: Partial<Variable>[] = []) =>
  start([begin, ...steps, end], chain("begin", ...steps.map(({ id }) => id), "end"), variables);

test("content tasks list a folder, store a file that isn't text, and grant and revoke access", async () => {
  // Bytes of 0xff are never valid UTF-8, and 300 of them make 400 characters of base64, more than
  // the 200 from which `Library` takes content for a file.
  const scan = new Uint8Array(300).fill(0xff);
  // The id of a step is also its result variable, so later steps can refer to `folder.id` or
  // `letter.id`.
  const content = (id: string, category: string, operation: string, fields: object) =>
    step("CMSContentTask", id, id, { category, operation, responsevariablename: id, ...fields });
  const access = (id: string, aclaction: string, email: string, permissions: string) =>
    content(id, "file", "UPDATE_ACL", { fileid: fill("letter.id"), aclaction, email, permissions });
  // Long enough to count as a file: 11 characters, 50 times, are 550 bytes in windows-1252 and 736
  // characters in base64.
  const greetings = "Grüße, 5 € ".repeat(50);
  // The order matters: the folder must exist before the letter goes into it, and the letter before
  // its access is changed. The template writes the euro sign as the single byte 0x80, its place in
  // windows-1252, which isn't valid UTF-8 and so forces the other decoding.
  const instance = await runInRow([
    content("folder", "folder", "CREATE", { foldername: "Letters" }),
    content("letter", "file", "CREATE", {
      filename: "a.txt",
      filecontent: "Paid",
      parentfolderid: fill("folder.id"),
    }),
    content("items", "folder", "GET_CONTENT", { folderid: fill("folder.id") }),
    content("scan", "file", "CREATE", {
      filename: "a.pdf",
      filecontent: Buffer.from(scan).toString("base64"),
    }),
    content("template", "file", "CREATE", {
      filename: "template.txt",
      filecontent: Buffer.from(greetings.replaceAll("€", "\x80"), "latin1").toString("base64"),
    }),
    content("greetings", "file", "GET_CONTENT", { fileid: fill("template.id") }),
    access("first", "grant", "m.keller@nw.example", "browse, write"),
    access("second", "grant", "i.duarte@nw.example", "browse"),
    access("third", "revoke", "m.keller@nw.example", "write"),
    content("after", "file", "GET", { fileid: fill("letter.id") }),
  ]);
  // Only the letter names the folder as its parent, so the later files don't matter here.
  expect(valueIn(instance, "items")).toMatchObject({ _embedded: { collection: [{ name: "a.txt" }] } });
  // The text comes back with its umlauts and the euro sign, although it was stored in another
  // encoding.
  expect(valueIn(instance, "greetings")).toBe(greetings);
  // A size of 300 shows that the bytes were stored and not the 400 characters of base64. The type
  // follows from the name's ending.
  expect(valueIn(instance, "scan")).toMatchObject({
    content_size: scan.length,
    mime_type: "application/pdf",
  });
  // The file was read again after the three changes, and names its access list.
  const { acl_id } = valueIn(instance, "after") as { acl_id: string };
  // One user was granted browse and write and then lost write, so browse remains. The other user's
  // grant is untouched.
  expect((await sandbox.call("GET", `/cms/permissions/${acl_id}`)).body).toMatchObject({
    permits: [
      { email: "i.duarte@nw.example", permissions: ["browse"] },
      { email: "m.keller@nw.example", permissions: ["browse"] },
    ],
  });
});

/**
 * The URL is a path without a host, so the step has to complete it with the address of the
 * sandbox.
 */
const serviceClient = {
  authenticationUrl: "/tenants/nordwind-test/oauth2/token",
  clientId: "claims-service",
  grantType: "client_credentials",
};
/**
 * An empty text stands for a step without authentication details.
 */
const callWith = (authenticationdetails: object | "") =>
  step("HttpTask", "call", "", { httptaskrequesturl: "/cms/permissions", authenticationdetails });

// Without details the call carries no token and gets 401. The others use the initiator's token or
// fetch one with the client's credentials, once with the secret from a variable and once with a
// typed one and a JSON request.
test.for([
  ["", 401],
  [{ authTokenType: "initiator" }, 200],
  [{ ...serviceClient, clientSecret: fill("secret") }, 200],
  [{ ...serviceClient, clientSecret: "claims-service-secret", contentType: "application/json" }, 200],
] as const)("an HTTP task with the authentication %j gets status %i", async ([details, status]) => {
  const secret = { name: "secret", type: "string", value: "claims-service-secret" };
  // A 401 doesn't fail the step here; it ends up in the status variable like any other status.
  expect(valueIn(await runInRow([callWith(details)], [secret]), "responseStatusCode")).toBe(status);
});

// Each row pairs a part of the expected message with a step that can't do its work. The texts are
// what a developer reads in the failed job, so changing a message means changing its row.
test.for<[string, Step]>([
  ["The client secret is wrong", callWith({ ...serviceClient, clientSecret: "guess" })],
  ["no authentication URL", callWith({ clientId: "claims-service" })],
  ["no connection crm", callWith({ connectionName: "crm", useConnectionAuthToken: true })],
  ["no file id", step("CMSContentTask", "get", "", { category: "file", operation: "GET" })],
  [
    "damaged when it was read as text",
    step("CMSContentTask", "file", "", {
      category: "file",
      operation: "CREATE",
      filename: "a.pdf",
      filecontent: "%PDF \uFFFD",
    }),
  ],
  ["no document id", step("SignatureTask", "sign", "", { signatureoperation: "getdocument" })],
  [
    "exporttype SFTP",
    step("TesselCaptureTask", "scan", "", { operation: "EXPORT_BATCH", exporttype: "SFTP" }),
  ],
  ["no request items", step("TesselCaptureTask", "scan", "", { operation: "CREATE_TASK" })],
])("a service task that can't run fails with the reason: %s", async ([reason, task]) => {
  // The start is answered with 201 all the same, since the failure belongs to the job and not to
  // the request.
  const { id } = await runInRow([task]);
  expect(await rows(`${INSTANCES}/administration/failedasync-jobs?processInstanceId=${id}`)).toMatchObject([
    { exceptionMessage: expect.stringContaining(reason) },
  ]);
});

test("a called process gets variables and gives some back; its error is the caller's", async () => {
  const fees = [begin, script("add", 'execution.setVariable("total", net * 1.19)'), end];
  // Deploys the process that is called later. `start` also runs it once by itself, which is why it
  // needs a value for `net`.
  await start(fees, chain("begin", "add", "end"), [{ name: "net", type: "double", value: 1 }]);
  // Has to be read before the next `start`, which raises the counter again.
  const called = `trial-${count - 1}`;
  // The amount of 100 enters as `net`, so the called process computes a total of 100 * 1.19 = 119.
  // On the way back, the expression adds net / 100 = 1, which makes 120. It is evaluated where
  // `total` and `net` are known, in the called process.
  const call = step("CallActivity", "call", "", {
    calledelement: called,
    inparameters: { inParameters: [{ source: "amount", target: "net" }] },
    outparameters: {
      outParameters: [
        { sourceExpression: fill('total + execution.getVariable("net") / 100'), target: "due" },
      ],
    },
  });
  const instance = await start([begin, call, end], chain("begin", "call", "end"), [
    { name: "amount", type: "double", value: 100 },
  ]);
  expect(valueIn(instance, "due")).toBe(120);
  // Only the history of the call activity tells which instance was called.
  const activities = await rows<{ calledProcessInstanceId: string }>(
    `/workflow-history/v1/historic-activity-instances?processInstanceId=${instance.id}&activityId=call`,
  );
  // The link has to work in the other direction too.
  expect(await past(activities[0]?.calledProcessInstanceId ?? "")).toMatchObject({
    superProcessInstanceId: instance.id,
  });

  // This process ends with the error LIMIT. Run by itself, it has no caller to catch it, and its
  // start is still answered with 201.
  await start([begin, step("EndErrorEvent", "limit", "", { errorref: "LIMIT" })], chain("begin", "limit"));
  const failing = step("CallActivity", "call", "", { calledelement: `trial-${count - 1}` });
  // Catches the error by its code at the calling step, though it was raised inside the called
  // process.
  const caught = step("BoundaryErrorEvent", "caught", "", { errorref: "LIMIT" }, { on: "call" });
  const steps = [begin, failing, caught, script("note", 'execution.setVariable("caught", true)'), end];
  // The two chains are the normal path and the one after the error. They share only the end.
  const rescued = await start(steps, [...chain("begin", "call", "end"), ...chain("caught", "note", "end")]);
  expect(valueIn(rescued, "caught")).toBe(true);
});

test("a called model runs in its latest version, unless its id is typed", async () => {
  const version = (text: string) => {
    const steps = [begin, script("set", `execution.setVariable("version", "${text}")`), end];
    // The key is the same for both texts, so the second deployment becomes a new version of the
    // first.
    return drawModel({ key: "called", name: "Called", steps, flows: chain("begin", "set", "end") });
  };
  const deploy = (modelContent: unknown) =>
    sandbox.call<{ id: string }>("POST", "/workflow/v1/runtime/models", { modelContent });
  const { id } = (await deploy(version("one"))).body;
  await deploy(version("two"));
  const outparameters = { outParameters: [{ source: "version", target: "version" }] };
  // Runs a caller whose only step is the call, and gives the text that the called version wrote.
  const versionOf = async (called: Step["properties"]) => {
    const call = step("CallActivity", "call", "", { ...called, outparameters });
    return valueIn(await start([begin, call, end], chain("begin", "call", "end")), "version");
  };
  // The reference carries the id of the first version, yet the second one runs: such a reference
  // means the model and not the version.
  expect(await versionOf({ processreference: { id, name: "Called" } })).toBe("two");
  // The same id, now typed as an id, picks exactly the first version.
  expect(await versionOf({ calledelement: id, calledelementtype: "id" })).toBe("one");
});

test("processes begin at a time or by a message, and a signal reaches those that wait for it", async () => {
  // Messages and signals are found by their definitions, so the sending and the receiving models
  // get the same ones.
  const definitions = {
    messagedefinitions: [{ id: "m1", name: "Claim paid" }],
    signaldefinitions: [{ id: "s1", name: "Office closed", scope: "global" }],
  };
  // Deploys without starting, since these processes have to begin by themselves.
  const deploy = async (key: string, ...steps: Step[]) => {
    const flows = chain(...steps.map(({ id }) => id));
    const modelContent = drawModel({ key, name: key, steps, flows, properties: definitions });
    const { status } = await sandbox.call("POST", "/workflow/v1/runtime/models", { modelContent });
    expect(status).toBe(201);
  };
  // Counts in the history, where an instance is found whether it still runs or has ended.
  const count = async (key: string) =>
    (await rows(`/workflow-history/v1/historic-process-instances?processDefinitionKey=${key}`)).length;
  const wait = step("CatchSignalEvent", "closed", "", { signalref: "s1" });
  await deploy("by-message", step("StartMessageEvent", "paid", "", { messageref: "m1" }), wait, end);
  await deploy("by-time", step("StartTimerEvent", "soon", "", { timeduration: "PT0.1S" }), end);
  const report = step("SendTask", "tell", "", { messageref: "m1" });
  // Sending the message is all that starts the other process; nothing here refers to its key.
  await start([begin, report, end], chain("begin", "tell", "end"), [], { properties: definitions });
  // The instance is still in the runtime, because it waits for the signal.
  const [woken] = await rows<Instance>(`${INSTANCES}?processDefinitionKey=by-message`);
  expect(woken).toBeDefined();
  // The timer fires on its own after a tenth of a second, so the test has to poll.
  await expect.poll(() => count("by-time")).toBe(1);

  const close = step("EndSignalEvent", "close", "", { signalref: "s1" });
  // The signal comes from an instance of another model and still reaches the waiting one, as its
  // scope is global.
  await start([begin, close], chain("begin", "close"), [], { properties: definitions });
  // The woken instance has gone on from the signal to its end event.
  expect(await past(woken?.id ?? "")).toMatchObject({ endActivityId: "end" });
});

test("a debug run halts before each activity, and its executions are listed with their parents first", async () => {
  const steps = [begin, script("one", "1"), step("UserTask", "two"), end];
  const modelContent = drawModel({
    key: "debug",
    name: "Debug",
    steps,
    flows: chain("begin", "one", "two", "end"),
  });
  await sandbox.call("POST", "/workflow/v1/runtime/models", { modelType: "json", modelContent });
  const request = { processDefinitionKey: "debug", name: "", variables: [], debugMode: true };
  const { id, variables } = (await sandbox.call<Instance>("POST", INSTANCES, request)).body;
  // The mode is also visible as a variable of the instance, although the request gave none.
  expect(variables).toMatchObject([{ name: "debugMode", type: "boolean", value: true }]);
  const executions = () =>
    rows<{ id: string; parentId: string; activityId: string }>(
      `${INSTANCES}/executions?processInstanceId=${id}`,
    );
  // The start event causes no halt. Each pass finds the run before the next activity and lets it
  // go on, which leads to the halt of the following pass.
  for (const expected of ["one", "two"]) {
    // Relies on the order of the list: the execution of the instance itself comes first, then its
    // child, which stands at the activity.
    const [root, place] = await executions();
    expect(root).toMatchObject({ id, parentId: null });
    expect(place).toMatchObject({ parentId: id, activityId: expected });
    expect(
      (await sandbox.call("PUT", `/workflow/v1/debugger/breakpoints/${place?.id}/continue`)).status,
    ).toBe(200);
  }
  // Only the second continue lets the user task begin, so now there is one.
  expect(await rows(`/workflow/v1/tasks?processInstanceId=${id}`)).toHaveLength(1);
});

test("the diagram of an instance is a picture, also when it has ended", async () => {
  const { id } = await start([begin, script("one", "1"), end], chain("begin", "one", "end"));
  const { status, headers } = await sandbox.call(
    "GET",
    `/workflow-history/v1/historic-process-instances/${id}/diagram`,
  );
  expect([status, headers.get("content-type")]).toEqual([200, "image/png"]);
  // The runtime has no diagram of an instance that has ended; only the history still draws it.
  expect((await sandbox.call("GET", `${INSTANCES}/${id}/diagram`)).status).toBe(404);
});

test("models have versions; a deleted one ends its instances, and what is stored comes back respelled", async () => {
  // These properties are spelled in lower case here, and are expected in camel case when the model
  // is read back.
  const task = step("UserTask", "a", "", {
    formkeydefinition: "orders",
    formversionid: "3",
    formdatavariablename: "f",
  });
  const draw = (name: string) =>
    drawModel({ key: "versions", name, steps: [begin, task, end], flows: chain("begin", "a", "end") });
  const deploy = async (name: string) =>
    (
      await sandbox.call<{ id: string }>("POST", "/workflow/v1/runtime/models", {
        modelType: "json",
        modelContent: draw(name),
      })
    ).body;
  // The awaits in the array run one after the other, so "One" surely becomes the first version and
  // "Two" the second.
  const [first, second] = [await deploy("One"), await deploy("Two")];
  const models = "/workflow/v1/runtime/models";
  // %25 is an encoded percent sign, the wildcard of the pattern, so "vers%" finds the key
  // "versions". Of its two versions, only the latest is listed.
  expect(await rows(`${models}?latestVersion=true&keyLike=vers%25`)).toMatchObject([
    { id: second.id, version: 2 },
  ]);
  expect(await rows(`${models}?latestVersion=false&key=versions`)).toHaveLength(2);
  const { body } = await sandbox.call("GET", `${models}/${first.id}?modelType=json`);
  // The five shapes are three steps and two flows. The task is the second, and arrays are compared
  // by position and length.
  expect(body).toMatchObject({
    modelContent: {
      childShapes: [{}, { properties: { formVersionId: "3", formDataVariableName: "f" } }, {}, {}, {}],
    },
  });

  // Started by its key, the instance runs the latest version, which is the one deleted next.
  const { id } = (await sandbox.call<Instance>("POST", INSTANCES, { processDefinitionKey: "versions" })).body;
  expect((await sandbox.call("DELETE", `${models}/${second.id}`)).status).toBe(204);
  // The instance was waiting at its user task and is ended together with its model, with the
  // reason in the history.
  expect(await past(id)).toMatchObject({ deleteReason: "Its model was deleted" });
  expect((await sandbox.call("DELETE", `${models}/${second.id}`)).status).toBe(404);
  // With the second version gone, the first is the latest again.
  expect(await rows(`${models}?latestVersion=true&key=versions`)).toMatchObject([{ id: first.id }]);
});

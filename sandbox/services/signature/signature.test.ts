/*
 * Runs the signature service together with the mailbox, workflow, history and messaging services
 * in one sandbox, and checks them over HTTP as a client would. Signers are followed through the
 * links in their mails. The sandbox and its mailbox are shared by all tests, so each test gives
 * its documents names of their own to find the right invitation.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { readText } from "#sandbox/documents";
import { drawModel, fill, flow, step } from "#sandbox/models/sketch";
import { administration } from "#sandbox/services/admin";
import { history } from "#sandbox/services/history";
import { mailbox, type SentMail } from "#sandbox/services/mailbox";
import { messaging } from "#sandbox/services/messaging";
import { signature } from "#sandbox/services/signature";
import { workflow } from "#sandbox/services/workflow";
import { openSandbox } from "#sandbox/testing";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  sandbox = await openSandbox([administration, signature, messaging, mailbox, workflow, history]);
  // The first document starts the thread that reads them.
  await upload("First");
});
afterAll(() => sandbox.close());

interface Document {
  uuid: string;
  url: string;
  status: string;
  pdf: string;
  signing_log: { pdf: string };
}

const DOCUMENTS = "/api/v1/documents/";

async function upload(text: string): Promise<Document> {
  const body = { file_from_content: btoa(text), file_from_content_name: `${text}.txt` };
  return (await sandbox.call<Document>("POST", DOCUMENTS, body)).body;
}

const read = async ({ uuid }: Document) => (await sandbox.call<Document>("GET", DOCUMENTS + uuid)).body;

const send = ({ url }: Document, ...signers: object[]) =>
  sandbox.call("POST", "/api/v1/signature-requests/", { document: url, signers });

const mails = async () => (await sandbox.call<SentMail[]>("GET", "/sandbox/mail")).body;

/** The link in somebody's invitation to a document. */
async function linkFor(email: string, name: string): Promise<string> {
  const mail = (await mails()).find(({ to, subject }) => to === email && subject.includes(name));
  return /http\S+/.exec(mail?.text ?? "")?.[0] ?? "";
}

/**
 * `form` is spread last, so a test can replace the default action with `decline`. `fetch` follows
 * the redirect, so the status is that of the page the signer ends up on.
 */
const answer = (link: string, form: Record<string, string>) =>
  fetch(link, { method: "POST", body: new URLSearchParams({ action: "accept", ...form }) });

const textAt = async (url: string) => readText(new Uint8Array(await (await fetch(url)).arrayBuffer()));

test("signers are invited in their order, and the signed file and its log name them", async () => {
  const document = await upload("Lease");
  // The first signer is the caller and signs at once, so Ann at order 1 is invited straight away.
  // The group at order 2 has to wait for her.
  await send(
    document,
    { email: "m.keller@nw.example", full_name: "Miriam Keller", auto_sign: true },
    { email: "ann@x.example", order: 1, password: "open" },
    { group_name: "legal", members: ["bo@x.example", "cy@x.example"], order: 2 },
  );
  expect(await linkFor("cy@x.example", "Lease")).toBe("");
  const ann = await linkFor("ann@x.example", "Lease");
  // The wrong password must leave the status at `se`: the document counts as viewed only once it
  // has been shown.
  expect((await answer(ann, { name: "Ann", password: "wrong" })).status).toBe(400);
  expect((await read(document)).status).toBe("se");
  await answer(ann, { name: "Ann Lee", password: "open" });

  const cy = await linkFor("cy@x.example", "Lease");
  // This signer has no password, so opening the link is enough for `vi`.
  await fetch(cy);
  expect((await read(document)).status).toBe("vi");
  await answer(cy, { name: "Cy Young" });
  // Cy has answered for the group, so Bo's refusal comes too late and the document stays signed.
  await answer(await linkFor("bo@x.example", "Lease"), { action: "decline" });

  const signed = await read(document);
  expect(signed.status).toBe("si");
  // With the `s` flag, `.` also matches line breaks, so the pattern checks the order: first the
  // document's own text, then the signatures as they were given.
  expect(await textAt(signed.pdf)).toMatch(/^Lease\n.*Miriam Keller.*Ann Lee.*Cy Young\nSigned by cy@x/s);
  expect(await textAt(signed.signing_log.pdf)).toMatch(/uploaded.*Ann Lee.*cy@x.example viewed.*is signed/s);
});

test("what can't be signed, or isn't the caller's to sign, is refused", async () => {
  // The first only begins like a PDF, and the second is HTML under a PDF's name. Neither name may
  // decide what the content is.
  for (const [name, content] of [
    ["damaged.pdf", "%PDF-1.7\0\0"],
    ["contract.pdf", "<h1>Contract</h1>"],
  ] as const) {
    const file = { file_from_content: btoa(content), file_from_content_name: name };
    expect((await sandbox.call("POST", DOCUMENTS, file)).status).toBe(400);
  }
  const document = await upload("Order");
  const beyond = { image: "AA==", page: 2, x: 0, y: 0, width: 9, height: 9 };
  // Refused are an automatic signature for somebody other than the caller, an image that can't be
  // placed, and a group without known members.
  for (const signer of [
    { email: "ann@x.example", auto_sign: true },
    { email: "m.keller@nw.example", auto_sign: true, signatures: [beyond] },
    { group_name: "nobody" },
  ]) {
    expect((await send(document, signer)).status).toBe(400);
  }
  const path = DOCUMENTS + document.uuid;
  // The answer is 404 and not 403, so it doesn't tell another contract that the document exists.
  expect((await sandbox.call("GET", path, undefined, { claims: { contract_id: "other" } })).status).toBe(404);
  const setUp = `/sign/setup/${document.uuid}?site=nordwind-dev&qvds_username=m.keller&redirect_url=`;
  expect((await sandbox.call("GET", `${setUp}https://evil.example`)).status).toBe(400);

  // Succeeds only because the three refused requests left the document new. The next one then gets
  // 409, as a document is sent once.
  expect((await send(document, { group_name: "legal" })).status).toBe(201);
  expect((await send(document, { email: "ann@x.example" })).status).toBe(409);
  expect((await sandbox.call("DELETE", path, { force_delete: false })).status).toBe(409);
  expect((await sandbox.call("DELETE", path, { force_delete: true })).status).toBe(204);
});

test("a triggerable signature task waits until the signer has answered, and the next one deletes the document", async () => {
  const task = (id: string, signatureoperation: string, properties: object) =>
    step("SignatureTask", id, id, { signatureoperation, responsevariablename: id, ...properties });
  // `fill` refers to variables of the process: the first task stores its answer as `created`, and
  // the later ones take the document's URL and UUID from it.
  const steps = [
    step("StartNoneEvent", "begin"),
    task("created", "createdocument", { filename: "Payout.txt", filecontent: "Pay 300" }),
    task("sent", "sendforsignature", {
      documenturl: fill("created.url"),
      signaturesigners: { signers: [{ type: "user", email: fill("signer"), password: "s3cret" }] },
      signaturetriggerable: true,
    }),
    task("deleted", "deletedocument", { documentid: fill("created.uuid"), forcedelete: true }),
    step("EndNoneEvent", "end"),
  ];
  const flows = [
    flow("begin", "created"),
    flow("created", "sent"),
    flow("sent", "deleted"),
    flow("deleted", "end"),
  ];
  const modelContent = drawModel({ key: "signing", name: "Signing", steps, flows });
  await sandbox.call("POST", "/workflow/v1/runtime/models", { modelType: "json", modelContent });
  const { body } = await sandbox.call<{ id: string }>("POST", "/workflow/v1/process-instances", {
    processDefinitionKey: "signing",
    variables: [{ name: "signer", type: "string", value: "dee@x.example" }],
  });
  const past = `/workflow-history/v1/historic-process-instances/${body.id}?includeProcessVariables=true`;
  const instance = async () =>
    (await sandbox.call<{ endTime?: string; variables: object[] }>("GET", past)).body;
  // The process runs on its own after the start call, so the test polls. Once the variable shows
  // `se`, the missing end time proves that the task is waiting.
  await expect.poll(async () => JSON.stringify(await instance())).toContain('"status":"se"');
  expect((await instance()).endTime).toBeUndefined();

  await answer(await linkFor("dee@x.example", "Payout"), { name: "Dee", password: "s3cret" });
  await expect.poll(async () => (await instance()).endTime).toBeDefined();
  // The last task has deleted the document by now, but the variable `sent` still holds the
  // request's final state.
  const { variables } = await instance();
  expect(variables).toContainEqual(
    expect.objectContaining({ name: "sent", value: expect.objectContaining({ status: "si" }) }),
  );
  // The signer's password was an input of the task and must not show up in the history.
  expect(JSON.stringify(variables)).not.toContain("s3cret");
});

test("a job reaches the mailbox for all its destinations, or for none", async () => {
  const sms = (...numbers: string[]) =>
    sandbox.call("POST", "/mra/v1/outbound/sms", {
      destinations: numbers.map((sms) => ({ sms })),
      sms_text: "Code 7",
    });
  // One wrong number refuses the whole job. The list below has no message to 1111, which shows
  // that the valid number before it got nothing either.
  expect((await sms("+49 30 1111", "nobody")).status).toBe(400);
  expect((await sms("+49 30 2222", "+49 30 3333")).status).toBe(201);
  expect((await mails()).filter(({ channel }) => channel === "sms")).toMatchObject([
    { to: "+49 30 2222", text: "Code 7" },
    { to: "+49 30 3333" },
  ]);
});

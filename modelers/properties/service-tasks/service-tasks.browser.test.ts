// biome-ignore-all lint/suspicious/noTemplateCurlyInString: expressions of the engine
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import {
  alertText,
  choose,
  control,
  dialog,
  field,
  fill,
  find,
  modeler,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  press,
  select,
  shape,
  undo,
} from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

/**
 * Takes the label that the user sees, such as "Folder", while the assertions check the stored
 * value, "folder".
 */
const pick = (property: string, option: string) => userEvent.selectOptions(field(property, "select"), option);
/**
 * Gives those of the ids that are in the page at this moment, in the order passed. It doesn't
 * wait, so the first call after a selection has to be polled.
 */
const shown = (...properties: string[]) => properties.filter((id) => find(`[data-property=${id}]`));

test("selecting a content task changes nothing; a choice empties unused fields in one undo step", async () => {
  // GET doesn't use `filename`, so the field is hidden, but its value must survive until the user
  // makes a choice.
  const stored = { category: "file", operation: "GET", fileid: "f-1", filename: "left over" };
  await open({ childShapes: [shape("task", "CMSContentTask", 100, stored)] });
  // Taken before the selection, because showing the fields must not write to the model. The same
  // text has to come back after a single undo, although choosing Folder changes three properties.
  const before = JSON.stringify(modeler.processModelJSON);
  await select("task");
  await expect.poll(() => shown("fileid", "filename", "folderid")).toEqual(["fileid"]);
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);

  await pick("category", "Folder");
  expect(ofShape("task")).toMatchObject({ category: "folder", fileid: "", filename: "" });
  expect(shown("fileid", "filename", "folderid")).toEqual(["folderid"]);
  undo();
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);

  // The undo has brought back the file category. UPDATE_ACL empties just the folder fields of a
  // file task, so `fileid` keeps "f-1".
  await pick("operation", "Update access list");
  await pick("aclaction", "REVOKE");
  expect(ofShape("task")).toMatchObject({ operation: "UPDATE_ACL", fileid: "f-1", aclaction: "revoke" });
});

// The rows run in order on one task and build on each other. Level None leaves the
// `${requestItems}` of Batch level in place, and routing to Users clears the `${processOwner}`
// that Owner has filled in.
test("a capture task's level and routing fill the fields that depend on them", async () => {
  await open({ childShapes: [shape("task", "TesselCaptureTask", 100)] });
  await select("task");
  await pick("operation", "Create task");
  for (const [property, option, requestitems, routetousers, isShown] of [
    ["tasklevel", "Document level", "${ziv_request_item}", "", true],
    ["tasklevel", "Batch level", "${requestItems}", "", true],
    ["tasklevel", "None", "${requestItems}", "", true],
    ["routingkind", "Owner", "${requestItems}", "${processOwner}", false],
    ["routingkind", "Users", "${requestItems}", "", true],
  ] as const) {
    await pick(property, option);
    // The option serves as the message, so a failure names the row of the loop.
    expect(ofShape("task"), option).toMatchObject({ requestitems, routetousers });
    expect(shown("routetousers").length > 0, option).toBe(isShown);
  }
});

test("an agent task takes the initiator's token unless another source is chosen", async () => {
  await open({ childShapes: [shape("task", "agentTask", 100)] });
  await select("task");
  await openPopup("authenticationdetails");
  // Nothing is chosen before saving, so the stored token source can come only from the default of
  // the stencil.
  await press("Save");
  expect(ofShape("task").authenticationdetails).toEqual({ useInitiatorAuthToken: true });
});

test("an unreadable value that may hold a secret is shown only on request", async () => {
  // The closing brace is missing, so this doesn't parse as JSON.
  const authenticationdetails = '{"clientSecret":"s3cret"';
  await open({ childShapes: [shape("task", "HttpTask", 100, { authenticationdetails })] });
  await select("task");
  await openPopup("authenticationdetails");
  // Wait for the dialog first: before it is drawn, the check for the missing secret would pass
  // without proving anything.
  await expect.element(dialog).toBeVisible();
  expect(modeler.shadowRoot?.innerHTML).not.toContain("s3cret");
  await dialog.getByRole("checkbox").click();
  await expect.element(dialog).toHaveTextContent("s3cret");
});

// Signers and subject are two properties of the task, so the wizard has to write both at once for
// a single undo to empty both.
test("the signers wizard refuses an incomplete step, and saves signers and subject in one undo step", async () => {
  await open({
    childShapes: [shape("task", "SignatureTask", 100, { signatureoperation: "sendforsignature" })],
  });
  await select("task");
  await openPopup("signaturesigners");
  await press("Add recipient");
  await press("Next");
  await expect.poll(alertText).toContain("Fill in the required fields.");
  await fill("Email", "first@example.org");
  await expect.poll(() => alertText() ?? "").toBe("");
  await press("Add recipient");
  // No field is named here, so the text arrives only if adding a recipient moves the focus to its
  // email. Typing the subject after Next relies on the focus in the same way.
  await userEvent.keyboard("second@example.org");
  await choose("Action", "Approve only");
  await dialog.getByRole("button", { name: "Remove" }).first().click();
  await press("Next");
  await userEvent.keyboard("Please sign");
  // Going back and forth checks that the draft keeps the subject between the steps.
  await press("Back");
  await press("Next");
  await press("Save");
  expect(ofShape("task")).toMatchObject({
    subject: "Please sign",
    signaturesigners: { signers: [{ email: "second@example.org", needsToSign: true, approveOnly: true }] },
  });
  undo();
  expect(ofShape("task")).toMatchObject({ subject: "", signaturesigners: "" });
});

// The recipients are a variable here, shown without its `${}`. Escape has to ask before closing
// although they are unchanged; without that question there would be no "Keep editing" to press.
test("a changed subject alone counts as an unsaved change", async () => {
  const stored = { signatureoperation: "sendforsignature", signaturesigners: "${signers}" };
  await open({ childShapes: [shape("task", "SignatureTask", 100, stored)] });
  await select("task");
  await openPopup("signaturesigners");
  expect(find("dialog .form-control")).toHaveValue("signers");
  await press("Next");
  await userEvent.keyboard("Urgent{Escape}");
  await press("Keep editing");
  await press("Save");
  expect(ofShape("task")).toMatchObject({ ...stored, subject: "Urgent" });
});

testPopups([
  {
    stencil: "HttpTask",
    property: "authenticationdetails",
    stored: {
      connectionName: "sign",
      connectionType: "DocuSignOAuth",
      userId: "u-1",
      useConnectionAuthToken: true,
    },
    summary: "Configured",
    shows: ["sign", "u-1"],
    // Without a connection type the user id has no use, so `edited` lacks both members.
    edit: () => choose("Connection type", "None"),
    edited: { connectionName: "sign", useConnectionAuthToken: true },
  },
  {
    stencil: "TesselCaptureTask",
    property: "asynccallbackdetails",
    others: { operation: "CLASSIFY" },
    stored: JSON.stringify({ clientId: "${clientid}", clientSecret: "${secretpassword}", note: "kept" }),
    summary: "Configured",
    shows: ["${clientid}"],
    // The record is stored as JSON text here. `note` is not a member of the form and must survive
    // the edit, while the emptied secret loses its member instead of being stored as an empty
    // string.
    async edit() {
      expect(find("dialog [type=password]")).toHaveValue("${secretpassword}");
      await press("Show client secret");
      expect(find("dialog [type=password]")).toBeNull();
      await fill("Client secret", "");
    },
    edited: { clientId: "${clientid}", note: "kept" },
  },
  {
    stencil: "TesselCaptureTask",
    property: "taskpermissions",
    others: { operation: "CREATE_TASK" },
    stored: { allowimageedit: false, allowmovingpages: true },
    summary: "Configured",
    shows: ["Move pages"],
    // This was the one permission that was on. With it off nothing is left to store, even though
    // `stored` also holds a `false`.
    edit: () => control("switch", "Move pages").click(),
    edited: undefined,
  },
  {
    stencil: "SignatureTask",
    property: "filefromurl",
    others: { signatureoperation: "createdocument", docname: "Contract", linkexpiredays: "7" },
    stored: "https://files.example/contract.pdf",
    summary: "Configured",
    shows: ["https://files.example/contract.pdf", "Contract", "7"],
    // Changing the source empties the URL, which is the edited property itself, hence the empty
    // `edited`. Without both a file name and a content, `writeDocument` would refuse to save.
    async edit() {
      await control("radio", "From file content").click();
      await fill("File name", "contract.txt");
      await fill("File content", "Terms");
    },
    edited: "",
  },
]);

// biome-ignore-all lint/suspicious/noTemplateCurlyInString: expressions of the engine

import { expect, test } from "vitest";
import { workflowEditorVariant } from "../editor-variants.ts";
import { readDocument, writeDocument } from "./signature-document.ts";
import { isSignatureFieldVisible } from "./signature-task.ts";
import { readSigners, removeSigner, type SignersDraft, toPersonalize, writeSigners } from "./signers.ts";

const none = {};
const rules = workflowEditorVariant.signature;
/**
 * The cast drops the `undefined` that `readSigners` gives for an unreadable value, so pass only
 * readable ones.
 */
const opened = (value: unknown) => readSigners(value, none) as SignersDraft;

// The expected values follow the order of `ids` in the body. `subject` stays hidden even for
// sendforsignature, since the signers popup edits it. `authenticationdetails` is a common field,
// so an unknown operation shows it and null hides it.
test.for([
  ["sendforsignature", [true, false, false, true, undefined]],
  ["deletedocument", [false, true, false, true, undefined]],
  ["unknown", [false, false, false, true, undefined]],
  [null, [false, false, false, false, undefined]],
  ["", [undefined, undefined, undefined, undefined, undefined]],
])("the fields of the operation %j", ([operation, expected]) => {
  const values = { signatureoperation: operation };
  const ids = ["signaturesigners", "forcedelete", "subject", "authenticationdetails", "name"];
  expect(ids.map((id) => isSignatureFieldVisible(id, values, workflowEditorVariant))).toEqual(expected);
});

test("signers are saved with the flags of their action and only the members of their type", () => {
  // The flags contradict each other. `approveOnly` counts only together with `needsToSign`, so the
  // first signer becomes one who signs; for the group it wins over `notifyOnly`. The unknown type
  // "robot" is read as a user.
  const draft = opened({
    signers: [
      { email: "a@x", name: "stray", approveOnly: true, needsToSign: "false", order: 1 },
      {
        type: "group",
        name: "legal",
        email: "stray",
        needsToSign: true,
        approveOnly: true,
        notifyOnly: true,
      },
      { type: "robot", email: "c@x", notifyOnly: true },
    ],
  });
  const flags = (needsToSign: boolean, approveOnly: boolean, notifyOnly: boolean) => ({
    needsToSign,
    approveOnly,
    notifyOnly,
  });
  expect(writeSigners(draft, "", none, rules).value).toEqual({
    signers: [
      { type: "user", email: "a@x", order: 1, ...flags(true, false, false) },
      { type: "group", name: "legal", displayName: "", ...flags(true, true, false) },
      { type: "user", email: "c@x", ...flags(false, false, true) },
    ],
  });
  // Opens and saves a value without an edit, and returns the result beside the value, so that
  // `toBe` can check for the very same object.
  const saved = (flags: object) => {
    const value = { signers: [{ type: "user", email: "a@x", ...flags }] };
    return [writeSigners(opened(value), value, none, rules).value, value];
  };
  // These flags match no action, so they are corrected even without an edit. The text "true" below
  // is readable, and its value comes back untouched.
  const [mended] = saved({ needsToSign: false, approveOnly: true });
  expect(mended).toMatchObject({ signers: [flags(true, false, false)] });
  const [kept, stored] = saved({ needsToSign: "true" });
  expect(kept).toBe(stored);
  // Removing the first of three signers selects the new first one; removing the last selects index
  // 1, the new last.
  expect([0, 2].map((index) => removeSigner(draft.signers, index).selected)).toEqual([0, 1]);
  expect(readSigners("someone", none)).toBeUndefined();
  // A variable takes the place of the draft's three signers, and its trailing space is cut off.
  expect(writeSigners({ ...draft, multiSignersVariable: "${team} " }, "", none, rules).value).toBe("${team}");
});

// The group in the second row has an email but no name, so it is incomplete. `${}` counts as a
// variable without a name and gets its own message.
test.for([
  ["", "Fill in the required fields."],
  [{ signers: [{ email: "a@x" }, { type: "group", email: "b@x" }] }, "Fill in the required fields."],
  ["${}", "Enter the name of the variable."],
  ["${signers}", undefined],
])("leaving the recipients %j: %s", ([value, error]) => {
  const result = toPersonalize(opened(value));
  expect([result.error, result.draft.activeTab]).toEqual([error, error ? "recipients" : "personalize"]);
});

test("a document keeps only the fields of its source, and needs them", () => {
  // The 0 is read as never filled and saved as `undefined`, which `toEqual` ignores, so the
  // expected properties don't mention it.
  const values = {
    filename: "a.txt",
    filecontent: "QQ==",
    isbase64filecontent: "true",
    linkexpiredays: 0,
  };
  const save = (edit: object) => writeDocument({ ...readDocument("", values), ...edit }, "", values);
  expect(save({ docCreateType: "1" })).toHaveProperty("error");
  // The source was derived before the edit and is still the content, so emptying the name leaves
  // it incomplete.
  expect(save({ fileName: "" })).toHaveProperty("error");
  expect(save({ docCreateType: "1", documentUrl: "u" })).toEqual({
    value: "u",
    otherProperties: { filename: "", filecontent: "", isbase64filecontent: "" },
  });
  // The source is the content, so the typed URL is dropped, and the stored text "true" is saved as
  // a boolean.
  expect(save({ documentUrl: "u" })).toEqual({
    value: "",
    otherProperties: {
      filename: "a.txt",
      filecontent: "QQ==",
      isbase64filecontent: true,
    },
  });
});

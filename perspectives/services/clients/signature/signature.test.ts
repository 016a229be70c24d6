import { expect, test } from "vitest";
import { describeField, linkExpireDays, readDocument, renderDocumentCell } from "./document.ts";
import { checkSigners, newSigner, toServiceSigner, updateSigner } from "./signer.ts";

test.each([
  ["45", false, 30],
  ["12", false, 12],
  ["", false, undefined],
  ["soon", false, undefined],
  ["20", true, 7],
])("links entered as %j, fixed %s, expire after %s days", (entered, isFixed, days) =>
  expect(linkExpireDays(entered, isFixed)).toBe(days),
);

test("only the developer's own address keeps automatic signing", () => {
  const signatures = [{ image: "AA==", page: 1, x: 0, y: 0, width: 9, height: 9 }];
  const own = { ...newSigner(2), email: "me@x", auto_sign: true, signatures };
  const sent = (change: object) => toServiceSigner(updateSigner(own, change, "me@x"));
  expect(sent({ email: "Me@x " })).toEqual({ order: 2, email: "Me@x", auto_sign: true, signatures });
  expect(sent({ auto_sign: false })).toEqual({ order: 2, email: "me@x" });
  expect(sent({ email: "you@x" })).toEqual({ order: 2, email: "you@x" });
  expect(sent({ isGroup: true })).toEqual({ order: 2 });
});

test.each([
  ["ann@x.example ", "", true],
  ['"Lee, Ann" <ann@x.example\u200b>', "Lee, Ann", true],
  ["ann@x,example", "", false],
  ["ann@x.example;bo@x.example", "", false],
])("the address %j brings the name %j, valid: %s", (email, full_name, isValid) => {
  const signer = updateSigner(newSigner(), { email }, "me@x");
  expect(signer.full_name).toBe(full_name);
  expect(signer.email).toMatch(/^[ -~]+$/);
  expect(checkSigners([signer]) === undefined).toBe(isValid);
});

test("cells and fields show labels, and unknown codes as they are", () => {
  const row = readDocument({
    status: "zz",
    who: "x",
    signer_emails: ["a", "b"],
    signature_request: { who: "o" },
  });
  const columns = ["status", "who", "signature_request__who", "signer_emails", "signing_log__pdf"];
  expect(columns.map((column) => renderDocumentCell(row, column))).toEqual([
    "zz",
    "x",
    "Only others",
    "a\nb",
    "",
  ]);
  expect([{ type: "s", text: "Ann" }, { type: "t" }, { type: "c" }].map(describeField)).toEqual([
    "Signature, text: Ann",
    "Text",
    "Check box, value: false",
  ]);
});

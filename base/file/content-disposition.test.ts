import { expect, test } from "vitest";
import { attachmentHeader, fileNameFromHeader } from "./content-disposition.ts";

test.each([
  ['attachment; filename="a; \\"b\\".pdf"', 'a; "b".pdf'],
  ["inline;filename=a.pdf ; size=3", "a.pdf"],
  [`attachment;filename="M_ller.pdf";filename*=UTF-8''M%C3%BCller.pdf`, "Müller.pdf"],
  [`attachment;filename*=UTF-8''%E0%A4;filename="a.pdf"`, "a.pdf"],
  ["attachment", ""],
])("the file name in %s", (header, name) => expect(fileNameFromHeader(header)).toBe(name));

test("a header carries any file name", () => {
  const name = `Müller's "A/B" 100 % (1)*; é.pdf`;
  const header = attachmentHeader(name);
  expect(header).toMatch(/^attachment; filename\*=UTF-8''[\w.%-]+$/);
  expect(fileNameFromHeader(header)).toBe(name);
});

import { expect, test } from "vitest";
import { fileNameFromHeader } from "./content-disposition.ts";

test.each([
  ['attachment; filename="a; \\"b\\".pdf"', 'a; "b".pdf'],
  ["inline;filename=a.pdf ; size=3", "a.pdf"],
  [`attachment;filename="M_ller.pdf";filename*=UTF-8''M%C3%BCller.pdf`, "Müller.pdf"],
  [`attachment;filename*=UTF-8''%E0%A4;filename="a.pdf"`, "a.pdf"],
  ["attachment", ""],
])("the file name in %s", (header, name) => expect(fileNameFromHeader(header)).toBe(name));

/*
 * Runs checkBatch on small made-up batches and looks at the states it gives. The table covers the
 * name and size rules with one file at a time; the last test covers the count rule, with an
 * earlier batch as the present files.
 */
import { expect, test } from "vitest";
import { checkBatch, type UploadLimits } from "./attachments.ts";

const limits: UploadLimits = {
  maxFileSize: "2",
  maxFileSizeUnit: "MB",
  maxFileCount: 3,
  supportedFileTypes: "pdf, GZ,, env",
};
const file = (name: string, size = 1) => ({ name, size, type: "" });

// TB is no known unit and counts as MB, so 2,097,153 bytes are one too many. For large.exe both
// rules fail, and the type is reported.
test.each([
  ["report.PDF", 2 * 1024 ** 2, {}, "WAITING"],
  ["report.pdf", 2 * 1024 ** 2 + 1, { maxFileSizeUnit: "TB" }, "EXCEEDEDFILELIMIT"],
  ["report.pdf", 2049, { maxFileSizeUnit: "KB" }, "EXCEEDEDFILELIMIT"],
  ["archive.tar.gz", 1, {}, "WAITING"],
  [".env", 1, {}, "WAITING"],
  ["jingle.WAV", 1, { supportedFileTypes: "mp3, .wav" }, "WAITING"],
  ["pdf", 1, {}, "FILETYPENOTSUPPORTED"],
  ["report.", 1, {}, "FILETYPENOTSUPPORTED"],
  ["large.exe", 1e9, {}, "FILETYPENOTSUPPORTED"],
  ["report.pdf", 1, { supportedFileTypes: " " }, "FILETYPENOTSUPPORTED"],
])("%s of %i bytes with %j is %s", (name, size, changes, state) => {
  expect(checkBatch([file(name, size)], [], { ...limits, ...changes }).added[0]?.uploadState).toBe(state);
});

test("a batch over the count loses all its acceptable files; refused files never count", () => {
  const present = checkBatch([file("a.pdf"), file("b.pdf"), file("c.exe")], [], limits).added;
  // a.pdf, b.pdf and d.pdf make 3, which is still allowed.
  expect(checkBatch([file("d.pdf"), file("e.exe")], present, limits).isTooMany).toBe(false);
  // f.pdf makes it 4.
  expect(checkBatch([file("d.pdf"), file("e.exe"), file("f.pdf")], present, limits)).toMatchObject({
    isTooMany: true,
    added: [{ file: { name: "e.exe" } }],
  });
});

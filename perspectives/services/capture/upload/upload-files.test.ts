import { expect, test, vi } from "vitest";
import { uploadFiles } from "./upload-files.ts";

test("where only JPEG images are accepted, another file keeps all from being uploaded", async () => {
  const report = vi.fn();
  const files = ["page.JPEG", "page.png"].map((name) => new File(["x"], name));
  const options = { isAction: true, signal: new AbortController().signal } as const;
  expect(await uploadFiles(files, { options, report }, true)).toMatchObject({
    ok: false,
    reason: expect.stringContaining("page.png isn't a JPEG image."),
  });
  expect(report).not.toHaveBeenCalled();
});

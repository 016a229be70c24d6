import { expect, test, vi } from "vitest";
import { failure, success } from "#base/result";
import { inPageOrder, SessionFiles, uploadFiles } from "./upload-files.ts";

test("the scans of a document that are chosen together become its pages in the order of their names", () => {
  const names = ["Scan.jpg", "Scan (1).jpg", "Scan (2).jpg", "Scan (10).jpg"];
  const chosen = [3, 0, 2, 1].map((index) => new File([], names[index] ?? ""));
  expect(inPageOrder(chosen).map(({ name }) => name)).toEqual(names);
});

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

test("files are uploaded once for several services, and again when the session has lost them", async () => {
  const files = new SessionFiles();
  const ids: string[] = [];
  const upload = async () => {
    ids.push(`${ids.length}.TIF`);
    return success([{ name: "scan", value: `${ids.length - 1}.TIF`, contentType: "", fileType: "" }]);
  };
  const lost = { ...failure("The file does not exist"), data: { resultItems: [{ errorCode: "ER1044" }] } };
  const run = (known: (id: string) => boolean) =>
    files.use(upload, async ([file]) => (file && known(file.value) ? success(file.value) : lost));
  expect(await run(() => true)).toMatchObject({ data: "0.TIF" });
  expect(await run(() => true)).toMatchObject({ data: "0.TIF" });
  expect(await run((id) => id !== "0.TIF")).toMatchObject({ data: "1.TIF" });
  expect(await run(() => false)).toMatchObject({ ok: false });
  expect(ids).toHaveLength(3);
});

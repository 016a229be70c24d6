import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { useNotification } from "#shell/context";
import { render } from "#shell/widgets/testing";
import { DropTarget } from "./drop-target.tsx";

test("a file that is dropped at once is taken, and text or a folder isn't", async () => {
  const upload = vi.fn();
  render(
    <DropTarget name="Claims" onFiles={upload}>
      No documents
    </DropTarget>,
  );
  await expect.element(page.getByText("No documents")).toBeVisible();
  const drop = (content: File | string) => {
    const dataTransfer = new DataTransfer();
    if (typeof content === "string") dataTransfer.setData("text/plain", content);
    else dataTransfer.items.add(content);
    const events = ["dragover", "drop"].map(
      (type) => new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }),
    );
    for (const event of events) page.getByText("No documents").element().dispatchEvent(event);
    return events.map((event) => event.defaultPrevented);
  };
  const report = new File(["report"], "report.txt");
  expect([drop("report"), drop(report)]).toEqual([
    [false, false],
    [true, true],
  ]);
  expect(upload.mock.calls).toEqual([[[report]]]);
  const folder = { isDirectory: true } as FileSystemEntry;
  vi.spyOn(DataTransferItem.prototype, "webkitGetAsEntry").mockReturnValueOnce(folder);
  drop(new File([], "Letters"));
  expect(upload).toHaveBeenCalledOnce();
  expect(useNotification.getState().current?.text).toMatch(/^Folders .* files: Letters$/);
  await expect.element(page.getByText("Upload to Claims")).not.toBeInTheDocument();
});
